/*
 * Builds two groups of settings: one switches the recognition of links on the clipboard, the other
 * governs how shares are saved into a drive and whether they also come to this computer. The
 * controls hold no truth of their own: an action changes the saved settings, and `Render` then
 * shows these again. The actions that can fail or take time are coroutines passed through `Run`,
 * which also puts the controls back after a failure.
 */
#include "desktop/mainwindow/imports/ImportSettings.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/DriveImports.h"
#include "desktop/mainwindow/imports/LinkRecognition.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "ui/CheckBox.h"
#include "ui/ComboBox.h"
#include "ui/OneClickButton.h"
#include "ui/Prompts.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

TextBlock* MakeValue()
{
    return WorkspaceVisuals::Note("", {.Visible = true});
}

template <class Kind = Button>
Button* MakeButton(const QString& text, std::function<void()> click)
{
    Button* button = SettingsPanel::MakeButton<Kind>(text, std::move(click));
    button->Set({.MinWidth = 104, .V = Center});
    return button;
}

Element* MakeRow(const QString& label, TextBlock* value, Button* button)
{
    return new Columns("*,auto", {.Spacing = 12}, {new VStack(4, {WorkspaceVisuals::Text(label), value}), button});
}

}

RecognitionSettings::RecognitionSettings(MainWindowState& state, LinkRecognition& links)
    : VStack(12),
      m_state(state),
      m_links(links),
      m_isOn(Add(new CheckBox("自动识别剪贴板中的分享链接"))),
      m_status(Add(SettingsPanel::Label("")))
{
    m_isOn->setObjectName("shareRecognition");
    Render();
    m_isOn->CheckedChanged += [this] {
        // `Render` sets the box as well. It then agrees with the settings, and nothing is saved.
        if (m_isOn->IsChecked() != m_state.Settings.ShareRecognitionEnabled())
            SettingsAction(m_state, [this] { m_commit.Run([this] { Save(); }, [this] { Render(); }); });
    };
    links.Changed.Add(this, [this] { Render(); });
}

void RecognitionSettings::Save()
{
    m_state.ChangeSettings(
        [isOn = m_isOn->IsChecked()](AppSettings& settings) { settings.ShareClipboardRecognition = isOn; });
    // Comes after the change, so that the recognition follows the new setting.
    m_links.Follow();
}

void RecognitionSettings::Render()
{
    m_isOn->Check(m_state.Settings.ShareRecognitionEnabled());
    m_status->SetText(m_links.Status());
}

// Members are initialised in the order of their declaration, so `m_place` and `m_folder` must stay
// declared before the rows that take them.
ImportSettings::ImportSettings(MainWindowState& state, DriveImports& imports)
    : VStack(12),
      m_state(state),
      m_imports(imports),
      m_isOn(MakeValue()),
      m_toggle(MakeButton<OneClickButton>("", [&] { imports.Toggle(); })),
      m_place(MakeValue()),
      m_placeRow(MakeRow("网盘保存位置", m_place, MakeButton("更改目录", [&] { imports.ChooseFolder(false); }))),
      m_mode(new ComboBox({"保存到网盘", "保存并下载到电脑"}, {.Height = 30, .MinWidth = 156})),
      m_folder(MakeValue()),
      m_folderRow(MakeRow("下载到电脑", m_folder, MakeButton("选择文件夹", [this] {
                              Spawn(this, Run([this] { return ChooseLocalFolder(); }));
                          })))
{
    m_toggle->Enable(state.May.Import);
    Add(MakeRow("自动保存到网盘", m_isOn, m_toggle));
    Add(m_placeRow);
    TextBlock* mode = WorkspaceVisuals::Text("处理方式");
    mode->Set({.V = Center});
    Add(new Columns("*,auto", {.Spacing = 8},
                    {new HStack(10, {mode, m_mode}), MakeButton("查看任务", [&] { imports.ShowTasks(); })}));
    Add(m_folderRow);
    Render();
    // Connected after the first `Render`, whose selection therefore doesn't start `ChangeMode`.
    m_mode->SelectionChanged += [this] { Spawn(this, Run([this] { return ChangeMode(); })); };
    imports.Queue().Changed.Add(this, [this] { Render(); });
}

void ImportSettings::Render()
{
    const ImportQueue& queue = m_imports.Queue();
    const ImportDrive& drive = queue.Drive();
    const AppSettings& settings = m_state.Settings;
    m_isOn->SetText(queue.IsOn() ? "已开启" : "未开启");
    m_toggle->SetText(!queue.IsConfigured() ? "配置并开启" : queue.IsOn() ? "关闭" : "开启");
    m_place->SetText(settings.*drive.Location);
    m_placeRow->Show(queue.IsConfigured());
    // False selects entry 0, the drive alone; true selects entry 1, the drive and this computer.
    // The order of the entries must match this.
    m_mode->Select(settings.*drive.Downloads);
    m_folder->SetText(settings.*drive.Local);
    m_folderRow->Show(settings.*drive.Downloads || m_wantsFolder);
}

// Takes the action by value: it then lives in the coroutine's frame, and what the lambda has
// captured outlasts each wait.
Task<> ImportSettings::Run(std::function<Task<>()> action)
{
    try {
        co_await action();
    } catch (const std::exception&) {
        TellSettingsFailure(m_state, std::current_exception());
    }
    Render();
}

Task<> ImportSettings::ChangeMode()
{
    const ImportDrive& drive = m_imports.Queue().Drive();
    const bool downloads = m_mode->SelectedIndex() == 1;
    if (downloads == m_state.Settings.*drive.Downloads)
        co_return;
    // Set before the folder is checked. If that check throws, `Render` puts the mode back to entry
    // 0 but leaves the folder's row visible, so that the user can choose another folder.
    m_wantsFolder = downloads;
    m_folderRow->Show(downloads);
    if (downloads)
        co_await OnWorker(this, &AppSettings::ValidateDownloadDirectory, m_state.Settings.*drive.Local);
    m_state.ChangeSettings([&](AppSettings& settings) { settings.*drive.Downloads = downloads; });
}

Task<> ImportSettings::ChooseLocalFolder()
{
    const QString folder = co_await For(this, PickFolder(&m_state.Frame, "选择下载文件夹"));
    // The user has chosen nothing, so the settings stay as they are.
    if (folder.isEmpty())
        co_return;
    const QString usable = co_await OnWorker(this, &AppSettings::ValidateDownloadDirectory, folder);
    const ImportDrive& drive = m_imports.Queue().Drive();
    m_state.ChangeSettings([&](AppSettings& settings) {
        // Stores the path that the check has returned, not the one picked.
        settings.*drive.Local = usable;
        // With downloads off and `m_wantsFolder` set, this completes the switch that failed
        // before. With downloads on, it leaves them on whatever the flag says.
        settings.*drive.Downloads |= m_wantsFolder; // the last folder may have kept the user from it
    });
}

}
