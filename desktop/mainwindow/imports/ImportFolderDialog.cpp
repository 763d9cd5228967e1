/*
 * Lets the user walk through the folders of their drive and stores the one they confirm. The
 * reader fetches the drive's context along with the folders on a worker, and the context tells for
 * which binding the choice holds. Each change of the folders leads to Render, which decides
 * whether confirming is possible. Confirm then writes everything in one change of the settings and
 * raises Chosen.
 */
#include "desktop/mainwindow/imports/ImportFolderDialog.h"

#include "core/LibraryClient.h"
#include "core/drives/ShareImportRecords.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/ScrollViewer.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

// Needs a signed-in user, whose id is read without a check. MakeReader runs while the members are
// being initialised and uses the session and the context, so these have to stay declared before
// `m_folders`.
ImportFolderDialog::ImportFolderDialog(MainWindowState& state, const ImportDrive& drive, bool switchesOn)
    : Window({.Title = "选择" + QString(drive.Name) + "网盘保存位置",
              .Size = {580, 620},
              .MinSize = {480, 520},
              .Owner = &state.Frame}),
      m_state(state),
      m_drive(drive),
      m_switchesOn(switchesOn),
      m_session(state.User.Session()),
      m_user(state.User.User()->Id),
      m_context(std::make_shared<ShareContext>()),
      m_folders(MakeReader(), state.User.Stop()),
      m_status(WorkspaceVisuals::Text("正在读取…")),
      m_confirm(DialogFrame::Action(switchesOn ? "保存并开启" : "保存到此目录", "primary",
                                    [this] { Spawn(this, Confirm()); }))
{
    m_folders.Changed += [this] { Render(); };
    m_folders.Failed += [this](const std::exception_ptr& failure) { TellFailure(failure); };
    m_confirm->Set({.MinWidth = 136});
    Button* cancel = DialogFrame::Action("取消", "secondary", [this] { Close(); });
    SetContent(DialogFrame::FilledContent(m_drive.Name + QString("网盘保存位置"),
                                          "进入目标文件夹，再确认将分享保存到此目录。", MakeBody(), m_status,
                                          {cancel, m_confirm}));
    DialogFrame::ConfirmationKeys(*this, cancel);
    m_folders.Open({{"root", "我的网盘"}});
}

/// Makes the function that reads the folders. It also reads the context, so that another try mends a failure of either.
DriveFolders::Reader ImportFolderDialog::MakeReader() const
{
    // Captures copies and the shared context instead of `this`, so a read that is still running on
    // a worker doesn't depend on the dialog.
    return [client = m_state.AccountClient, session = m_session, &drive = m_drive,
            context = m_context](const CloudPart& part, std::stop_token stop) {
        // The binding stays empty until a context has been read, so a failed read is tried again
        // with the next folder, and a successful one isn't repeated.
        if (context->BindingId.isEmpty())
            *context = client->ImportsInto(drive.Share().Provider).Context(session(), stop);
        return drive.ReadFolders(client, session(), part, stop);
    };
}

Element* ImportFolderDialog::MakeBody()
{
    auto* place = new Columns("auto,*", {.Spacing = 8}, {m_folders.Up, m_folders.Place});
    auto* folders =
        new Border({.Border = Colors::Border, .Radius = 8, .Padding = 4}, new ScrollViewer(m_folders.MakeRows()));
    return new Rows("auto,*,auto", {.RowSpacing = 8}, {WorkspaceVisuals::Toolbar(place), folders, m_folders.More});
}

void ImportFolderDialog::Render()
{
    // Without a binding the choice would be stored as not configured, so an open folder alone
    // isn't enough.
    m_confirm->Enable(m_folders.IsReady() && !m_isConfirming && !m_context->BindingId.isEmpty());
    m_status->SetText(m_folders.IsReady() ? "每个分享会在当前目录下建立独立文件夹。" : "正在读取…");
}

void ImportFolderDialog::TellFailure(const std::exception_ptr& failure)
{
    m_status->SetText(UserMessages::For(failure, "ImportFolderDialog"));
    Announce(this, m_status->Text());
    m_state.User.EndIfRefused(failure, m_session.Last());
}

Task<> ImportFolderDialog::Confirm()
{
    // While this is set, Render keeps the button disabled, so a choice can't be confirmed twice.
    m_isConfirming = true;
    m_folders.Enable(false);
    try {
        const AppSettings& settings = m_state.Settings;
        // The local folder matters only if imports start now and download too; otherwise it isn't
        // checked here.
        if (m_switchesOn && settings.*m_drive.Downloads)
            co_await OnWorker(this, &AppSettings::ValidateDownloadDirectory, settings.*m_drive.Local);
        m_state.ChangeSettings([this](AppSettings& changed) { Keep(changed); });
        Close();
        Chosen();
    } catch (const std::exception&) {
        TellSettingsFailure(m_state, std::current_exception());
        // The dialog is still open after a failure, so the user can try again or choose another
        // folder.
        m_isConfirming = false;
        m_folders.Enable(true);
    }
}

// Writes the owner and the binding together with the folder, as ImportQueue::IsConfigured wants
// both. Without `switchesOn`, IsOn keeps its value, so moving the folder neither starts nor stops
// the imports.
void ImportFolderDialog::Keep(AppSettings& settings) const
{
    if (m_switchesOn)
        settings.*m_drive.IsOn = true;
    if (m_switchesOn)
        settings.ShareClipboardRecognition = true;
    if (m_drive.Account)
        settings.*m_drive.Account = m_context->AccountName;
    // The user for whom the dialog was opened, whose session also read the folders.
    settings.*m_drive.Owner = m_user;
    settings.*m_drive.Binding = m_context->BindingId;
    settings.*m_drive.Parent = m_folders.Folder();
    settings.*m_drive.Location = m_folders.PathText();
}

}
