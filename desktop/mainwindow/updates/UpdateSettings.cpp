/*
 * Builds the settings section that shows the running version and leads the user through an update.
 * The entry function adds the fixed texts, then either one sentence saying why updating isn't
 * possible or a set of live controls. These controls keep no update state: a click goes to the
 * controller, whose `Changed` event makes them read status and flags again.
 */
#include "desktop/mainwindow/updates/UpdateSettings.h"

#include "base/Version.h"
#include "desktop/mainwindow/updates/UpdateController.h"
#include "desktop/panels/SettingsPanel.h"

namespace Quillmere {

namespace {

/// What the settings offer for a program that can be updated.
class UpdateControls : public VStack
{
public:
    explicit UpdateControls(UpdateController& updates);

private:
    void Refresh();

    const UpdateController& m_updates;
    TextBlock* const m_status = Add(SettingsPanel::Label({}));
    Button* const m_check;
    Button* const m_download;
    Button* const m_install;
};

// The status label is added by its member initialiser, so it stands above the buttons. The click
// handlers refer to the controller itself, which must outlive them.
UpdateControls::UpdateControls(UpdateController& updates)
    : VStack(12),
      m_updates(updates),
      m_check(SettingsPanel::MakeButton("检查更新", [&] { updates.CheckForUpdate(); })),
      m_download(SettingsPanel::MakeButton("下载更新", [&] { updates.DownloadUpdate(); })),
      m_install(SettingsPanel::MakeButton("重启并更新", [&] { updates.InstallUpdate(); }))
{
    Add(new HStack(8, {m_check, m_download, m_install}));
    Add(SettingsPanel::Label("每次启动自动检查并下载新版，通过签名校验后自动重启完成更新。"
                             "有文件操作、传输任务或打开的操作窗口时，会等待完成或关闭后再重启。"));
    m_download->SetSuccessor(m_install);
    updates.Changed.Add(this, [this] { Refresh(); });
    Refresh();
}

void UpdateControls::Refresh()
{
    m_status->SetText(m_updates.Status());
    m_check->Enable(m_updates.IsIdle());
    m_download->Enable(m_updates.IsIdle());
    // `IsFound` turns false once the update is staged, so downloading and installing are never
    // offered together.
    m_download->Show(m_updates.IsFound());
    // Stays enabled in the `Waiting` step, when the other two buttons are disabled.
    m_install->Enable(m_updates.CanInstall());
    m_install->Show(m_updates.IsStaged());
}

Element* WhatCanBeDone(UpdateController& updates)
{
    // Asked first, because `CanUpdate` is false without a publisher too and would lead to the
    // wrong explanation.
    if (!updates.HasPublisher())
        return SettingsPanel::Label("当前版本暂不支持在线更新。请通过Tarvane官方发布渠道获取最新版本。");
    if (!updates.CanUpdate())
        return SettingsPanel::Label(
            "当前为独立运行版本。首次安装支持在线更新的完整版本后，请通过Tarvane启动器启动软件。");
    return new UpdateControls(updates);
}

}

void AddUpdateSettings(StackPanel& content, UpdateController& updates)
{
    StackPanel* body =
        SettingsPanel::AddSection(content, "版本与软件更新",
                                  {"Tarvane", "版本：" + QString(ReleaseVersion),
                                   "Tarvane是一款集行业资料检索、网盘文件管理和本地文件快速检索于一体的桌面工具。"});
    body->Add(SettingsPanel::Label("软件更新"))->Set({.Weight = 700});
    body->Add(WhatCanBeDone(updates));
}

}
