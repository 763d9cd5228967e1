/*
 * Builds the rows with which the user changes, resets or opens the download folder. Each button
 * starts its action through Run, which locks the buttons and reports failures. Actions that touch
 * a folder send that work through Ask, which runs it on a worker and gives up after
 * LongestSilence. Only an answer that came in time reaches the settings and the label.
 */
#include "desktop/mainwindow/settings/DownloadSettings.h"

#include "base/Files.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "desktop/panels/SettingsPanel.h"
#include "platform/desktop/FileManager.h"
#include "ui/Prompts.h"
#include "ui/WorkspaceVisuals.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// Even a sleeping disk or a network drive answers within this time.
constexpr auto LongestSilence = 30s;

}

// Add is called while the members are being initialised. That works because the VStack base is
// complete by then, and it makes the folder's label the first child.
DownloadSettings::DownloadSettings(MainWindowState& state)
    : VStack(12), m_state(state), m_folder(Add(SettingsPanel::Label(state.Settings.DownloadDirectory)))
{
    Add(Row("下载位置", "选择新下载任务保存到电脑的位置。", "更改位置", [this] { return PickAnother(); }));
    Add(Row("恢复默认位置", "使用系统下载目录中的“Tarvane”文件夹。", "恢复默认",
            [this] { return Save(AppSettings::DefaultDownloadDirectory()); }));
    Add(Row("当前下载文件夹", "在文件管理器中打开当前下载位置。", "打开文件夹", [this] { return OpenFolder(); }));
    Add(SettingsPanel::Label("更改下载位置仅对新任务生效。正在下载、已暂停或等待重试的任务仍使用原来的保存位置。"
                             "已下载文件不会移动或删除。"));
}

Element* DownloadSettings::Row(const QString& title, const QString& description, const QString& buttonText,
                               std::function<Task<>()> action)
{
    Button* button = SettingsPanel::MakeButton(buttonText, [=, this] { Spawn(this, Run(action)); });
    button->Set({.MinWidth = 104});
    m_buttons.push_back(button);
    return WorkspaceVisuals::SettingRow(title, description, button);
}

// Takes the action by value, so that the coroutine holds its own copy for as long as the task
// runs.
Task<> DownloadSettings::Run(std::function<Task<>()> action)
{
    EnableButtons(false);
    try {
        // A failure is caught here and not passed on, so that the buttons are enabled again below.
        co_await action();
    } catch (const std::exception&) {
        TellSettingsFailure(m_state, std::current_exception());
    }
    EnableButtons(true);
}

void DownloadSettings::EnableButtons(bool on)
{
    for (Button* button : m_buttons)
        button->Enable(on);
}

Task<> DownloadSettings::PickAnother()
{
    const QString folder = co_await For(this, PickFolder(&m_state.Frame, "选择下载文件夹"));
    // An empty path means that no folder was picked, and the setting stays as it is.
    if (!folder.isEmpty())
        co_await Save(folder);
}

Task<> DownloadSettings::Save(QString folder)
{
    // The check comes before any change. When it throws or times out, both the setting and the
    // label keep the old folder. What gets stored is the path that the check returned.
    const QString usable = co_await Ask(folder, &AppSettings::ValidateDownloadDirectory);
    m_state.ChangeSettings([&](AppSettings& settings) { settings.DownloadDirectory = usable; });
    m_folder->SetText(usable);
}

Task<> DownloadSettings::OpenFolder()
{
    // Ask wants a question that answers with a text, so this hands back the folder it has just
    // made.
    const auto make = [](const QString& folder) {
        MakeFolder(folder);
        return folder;
    };
    // The inner wait comes first: the folder is made within the time limit, and only then does a
    // worker open it.
    co_await OnWorker(this, &OpenFile, co_await Ask(m_state.Settings.DownloadDirectory, make));
}

Task<QString> DownloadSettings::Ask(QString folder, std::function<QString(const QString&)> question)
{
    // The result is empty when the 30 seconds run out before the worker has answered. That becomes
    // a TimeOut error, which Run shows to the user.
    const auto answer = co_await UntilStop(this, StopAfter(this, LongestSilence), OnWorker(this, question, folder));
    if (!answer)
        throw Exception(ErrorKind::TimeOut, folder);
    co_return *answer;
}

}
