/*
 * Fills the tabs of the settings and shows them over the workspace. The constructor registers one
 * filling function for each tab. Open puts a new panel into m_place, unless a running activity
 * forbids it, and Close takes it out again. Both raise Changed, as does the sidebar setting, so
 * that a listener can adjust the window.
 */
#include "desktop/mainwindow/settings/SettingsPage.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/Workspaces.h"
#include "desktop/mainwindow/settings/DownloadSettings.h"
#include "desktop/mainwindow/settings/GeneralSettings.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "ui/WorkspaceVisuals.h"

#include <QCoreApplication>
#include <QFile>

namespace Quillmere {

using enum SettingsTab;

namespace {

void FillPrivacy(StackPanel& content)
{
    SettingsPanel::AddSection(
        content, "运行状态与错误诊断",
        {"Tarvane运行期间会定期向服务端发送在线状态信息。发生符合诊断条件的软件异常时，会自动发送脱敏诊断信息，"
         "用于排查问题。",
         "在线状态信息包含随机生成的客户端编号和软件版本，每 60 秒发送一次。Tarvane最小化到系统托盘后，仍会继续发送。",
         "错误诊断只在符合条件的软件异常发生后发送，包含功能模块、异常类型、错误码和程序方法调用位置。"
         "不发送文件内容、文件名、搜索关键词、登录凭据或本地文件路径。正常启动不会生成错误诊断记录。"});
    SettingsPanel::AddSection(content, "本机数据与账户信息",
                              {"启动页面、窗口偏好、下载位置和分享链接处理规则保存在本机。\n"
                               "网盘授权凭据由Tarvane账户安全机制加密管理。"});
    SettingsPanel::AddSection(content, "本地文件访问范围",
                              {"本地搜索仅索引你主动添加的文件夹。索引和文件夹设置保存在本机。"});
}

/// Lets the user read the licences, which the build puts beside the program.
void AddLicences(MainWindowState& state, StackPanel& content)
{
    const QString file = QCoreApplication::applicationDirPath() + "/THIRD-PARTY-NOTICES.txt";
    // Without the file there is neither a button nor an empty section.
    if (!QFile::exists(file))
        return;
    // Catches its own failures, because it is a task: SettingsAction would see only what is thrown
    // before the action returns.
    const auto open = [=, &state]() -> Task<> {
        try {
            co_await LocalShell::Open(&state.Frame, file);
        } catch (const std::exception&) {
            TellSettingsFailure(state, std::current_exception());
        }
    };
    // The task belongs to the window's frame and not to the page's content, which Close takes
    // away.
    Button* button = SettingsPanel::MakeButton("查看第三方组件许可", [=, &state] { Spawn(&state.Frame, open); });
    button->Set({.MinWidth = 144, .H = Align::Left});
    SettingsPanel::AddSection(content, "第三方组件许可")->Add(button);
}

}

// The registered functions keep `this` and a reference to the state, so both must live for as long
// as the tabs can be filled.
SettingsPage::SettingsPage(MainWindowState& state, const Workspaces& workspaces)
    : m_state(state), m_workspaces(workspaces)
{
    state.SettingsTabs.Add(General, [this](StackPanel& content) { FillGeneral(content); });
    state.SettingsTabs.Add(Downloads, [&](StackPanel& content) {
        SettingsPanel::AddSection(content, "默认下载位置")->Add(new DownloadSettings(state));
    });
    state.SettingsTabs.Add(Privacy, FillPrivacy);
    state.SettingsTabs.Add(About, [&](StackPanel& content) { AddLicences(state, content); });
}

void SettingsPage::Open(std::optional<SettingsTab> wanted)
{
    // The first activity that objects gives the text of the refusal, and an open page stays as it
    // is.
    if (const Activity* activity = m_state.Work.RefusingSettings())
        return m_state.Notify(activity->SettingsRefusal);
    auto* panel = new SettingsPanel(m_state.SettingsTabs, [this] { Close(); });
    // The tab is chosen before the panel is put in place, so the user doesn't see another one
    // first. Without a wanted tab it is General.
    panel->ShowTab(wanted.value_or(General));
    m_place->SetContent(panel);
    m_place->Show(true);
    // The focus moves only when a tab was asked for, and only once the panel is in place and
    // shown.
    if (wanted)
        panel->FocusTab();
    Changed();
}

void SettingsPage::Close()
{
    // Makes a second call harmless: Changed is raised only when an open page really closes.
    if (!IsOpen())
        return;
    m_place->Show(false);
    m_place->SetContent(nullptr);
    Changed();
}

void SettingsPage::HandleKey(KeyPress& key)
{
    // Only Escape without modifiers is marked as handled here.
    if (!key.Is({}, Qt::Key_Escape))
        return;
    Close();
    key.Handled = true;
}

void SettingsPage::FillGeneral(StackPanel& content)
{
    StackPanel* body = SettingsPanel::AddSection(content, "启动设置");
    // The choice of a start page appears only when there is a workspace for local files. The name
    // must match the one under which the workspace is registered. The sidebar setting is shown in
    // either case.
    if (m_workspaces.Has("本地文件")) {
        body->Add(SettingsPanel::Label("选择Tarvane启动时默认打开的页面。（下次启动生效）"));
        body->Add(new StartPageSetting(m_state));
    }
    body->Add(WorkspaceVisuals::SettingRow("侧边栏", "窗口较窄时会自动收起。勾选后，窗口空间允许时默认展开侧边栏。",
                                           new SidebarSetting(m_state, [this] { Changed(); })));
}

}
