/*
 * Leads the user through switching the imports into one drive on and off. Toggle switches at once
 * where the queue is configured; otherwise SetUp goes step by step through signing in, connecting
 * the drive and choosing a folder, and each step comes back to SetUp or ChooseFolder when it is
 * done. Whatever changes the settings ends in Follow, which lets the queue and the link
 * recognition act on them.
 */
#include "desktop/mainwindow/imports/DriveImports.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportFolderDialog.h"
#include "desktop/mainwindow/imports/ImportTasksWindow.h"
#include "desktop/mainwindow/imports/LinkRecognition.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "desktop/panels/account/QuarkAccount.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

DriveImports::DriveImports(MainWindowState& state, ImportQueue& queue, LinkRecognition& links)
    : m_state(state), m_queue(queue), m_links(links)
{
    state.User.Left.Add(this, [this] {
        // Has to come before Close: the dialog's Closed handler would otherwise bring the tasks
        // window back for a user who has left.
        m_returnsToTasks = false;
        if (m_folder)
            m_folder->Close();
    });
    state.SettingsWanted.Add(this, [this](SettingsTab) {
        if (m_tasks)
            m_tasks->hide(); // it would cover them
    });
    queue.TasksWanted += [this] { ShowTasks(); };
}

void DriveImports::ShowTasks()
{
    if (!m_tasks || m_tasks->IsClosed())
        m_tasks = new ImportTasksWindow(m_state, m_queue, m_links, [this] { Toggle(); });
    else
        m_tasks->ShowNewest();
    m_tasks->Show();
}

void DriveImports::Toggle()
{
    if (m_queue.IsConfigured())
        return Spawn(this, Switch(!m_queue.IsOn()));
    // Remembered so that closing the folder dialog brings the tasks window back to where the user
    // began.
    m_returnsToTasks = m_tasks && m_tasks->isVisible();
    if (m_returnsToTasks)
        m_tasks->hide();
    SetUp(false);
}

Task<> DriveImports::Switch(bool isOn)
{
    const ImportDrive& drive = m_queue.Drive();
    try {
        // A local folder that can't be used throws here, before the settings change, so the
        // imports stay off.
        if (isOn && m_state.Settings.*drive.Downloads)
            co_await OnWorker(this, &AppSettings::ValidateDownloadDirectory, m_state.Settings.*drive.Local);
        m_state.ChangeSettings([&](AppSettings& settings) {
            // Switching on also turns on the recognition of links, without which nothing would
            // come in. Switching off leaves that alone, since the other drive shares the setting.
            settings.*drive.IsOn = isOn;
            if (isOn)
                settings.ShareClipboardRecognition = true;
        });
    } catch (const std::exception&) {
        TellSettingsFailure(m_state, std::current_exception());
    }
    if (!isOn && m_folder)
        m_folder->Close();
    Follow();
}

void DriveImports::Follow()
{
    m_queue.Follow();
    m_links.HandOn();
}

void DriveImports::ChooseFolder(bool switchesOn)
{
    if (!m_state.User.IsSignedIn())
        return m_state.User.AskToSignIn(Account::Wish::ShareSetup, [=, this] { ChooseFolder(switchesOn); });
    if (!m_folder || m_folder->IsClosed()) {
        m_folder = new ImportFolderDialog(m_state, m_queue.Drive(), switchesOn);
        m_folder->Chosen.Add(this, [=, this] {
            Follow();
            if (switchesOn)
                m_links.ReadAgain();
        });
        m_folder->Closed.Add(this, [this] {
            // The exchange clears the flag, so the tasks window returns once for each time it was
            // hidden.
            if (std::exchange(m_returnsToTasks, false))
                PostAfterLayout(this, [this] { ShowTasks(); }); // until then the main window gets the keyboard
        });
    }
    m_folder->Show();
}

void DriveImports::SetUp(bool hasAsked)
{
    if (!m_state.User.IsSignedIn())
        return m_state.User.AskToSignIn(Account::Wish::ShareSetup, [=, this] { SetUp(hasAsked); });
    // Further clicks while the drive is being asked start no second check.
    if (!m_isSettingUp)
        Spawn(this, SetUpDrive(hasAsked));
}

Task<> DriveImports::SetUpDrive(bool hasAsked)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const QString token = m_state.User.Token();
    std::optional<bool> isConnected;
    // Kept for after the handler: a coroutine can't await within a catch block, and the flag below
    // has to be reset on failure too.
    std::exception_ptr failure;
    m_isSettingUp = true;
    try {
        isConnected = co_await OnWorker(this, m_queue.Drive().IsConnected, m_state.AccountClient, token, mine.Stop());
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // Reset before anything below calls SetUp again, which would otherwise do nothing.
    m_isSettingUp = false;
    if (!mine)
        co_return;
    // When the session was refused, SetUp starts over by asking the user to sign in, and
    // `hasAsked` goes along.
    if (failure && m_state.User.EndIfRefused(failure, token))
        SetUp(hasAsked);
    else if (failure)
        m_state.NotifyFailure(UserMessages::For(failure, "DriveImports"));
    else if (*isConnected)
        ChooseFolder(true);
    else if (hasAsked)
        m_state.Notify(m_queue.Drive().Name + QString("网盘尚未连接，请连接后再配置保存位置。"));
    else
        co_await Connect();
}

// Lets the user connect the drive, then has SetUp look again whether it is connected. Passing true
// there ends the circle: a drive that is still missing gets a notice instead of a second request.
Task<> DriveImports::Connect()
{
    if (&m_queue.Drive() == &ImportDrive::Baidu)
        co_return m_state.User.AskForBaidu(Account::Wish::ShareSetup, [this] { SetUp(true); });
    const StillMine mine(this, {m_state.User.Stop()});
    co_await For(this,
                 BindQuark(&m_state.Frame, {.Client = m_state.AccountClient,
                                            .User = m_state.User,
                                            .Writes = m_state.Writes,
                                            .Notify = [this](const QString& text) { m_state.NotifyFailure(text); }}));
    if (mine)
        SetUp(true);
}

}
