/*
 * Carries out the commands of the cloud drives' menus. `Run` finds the handler for a command; the
 * handler either raises an event for another part of the program, moves the browser, or opens a
 * dialog. Changes go through a `RemoteWriteOptions` that holds the write itself, the key under
 * which it is remembered and the renewal of the list afterwards. What such a dialog needs is
 * copied when it opens, so browsing on meanwhile doesn't redirect the write.
 */
#include "desktop/views/cloud/CloudActions.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "desktop/panels/RemoteWriteDialog.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/FilePresentation.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/views/cloud/CloudContext.h"
#include "desktop/views/cloud/QuarkTaskDialog.h"
#include "ui/TextInput.h"

namespace Quillmere {

CloudActions::CloudActions(const CloudContext& context, CloudBrowser& browser) : m_context(context), m_browser(browser)
{
    browser.AuthorizationWanted += [this] { Authorize(); };
}

Window* CloudActions::Frame() const
{
    return &m_context.View.Frame;
}

// A command that only raises an event is offered while somebody listens to it. Uploads to Quark
// need no listener, because `m_uploads` does them here.
bool CloudActions::IsOffered(CloudCommand command) const
{
    switch (command) {
    case CloudCommand::Download: return DownloadRequested.IsHeard();
    case CloudCommand::Share: return SharingRequested.IsHeard();
    case CloudCommand::ShareTasks: return ShareTasksRequested.IsHeard();
    case CloudCommand::Transfer: return TransferRequested.IsHeard();
    case CloudCommand::TransferTasks: return TransferTasksRequested.IsHeard();
    case CloudCommand::Submit: return SubmissionRequested.IsHeard();
    case CloudCommand::Upload: return &m_browser.Drive() == &CloudDrive::Quark || UploadRequested.IsHeard();
    default: return true;
    }
}

// Looks the command up in three tables: for the first chosen file, for all chosen files, and for
// the drive as a whole. A command for one file does nothing when the choice is empty, since it is
// in neither of the other tables.
void CloudActions::Run(CloudCommand command, const CloudChoice& choice)
{
    static const std::map<CloudCommand, void (CloudActions::*)(const CloudFile&)> forOne = {
        {CloudCommand::Open, &CloudActions::Open},     {CloudCommand::Download, &CloudActions::Download},
        {CloudCommand::Rename, &CloudActions::Rename}, {CloudCommand::Move, &CloudActions::Move},
        {CloudCommand::Copy, &CloudActions::Copy},     {CloudCommand::Delete, &CloudActions::Delete},
        {CloudCommand::Search, &CloudActions::Search}, {CloudCommand::Transfer, &CloudActions::Transfer},
    };
    static const std::map<CloudCommand, Event<const std::vector<CloudFile>&> CloudActions::*> forAll = {
        {CloudCommand::Share, &CloudActions::SharingRequested},
        {CloudCommand::Submit, &CloudActions::SubmissionRequested},
    };
    static const std::map<CloudCommand, void (CloudActions::*)()> forDrive = {
        {CloudCommand::Refresh, &CloudActions::Refresh},
        {CloudCommand::Upload, &CloudActions::Upload},
        {CloudCommand::NewFolder, &CloudActions::NewFolder},
        {CloudCommand::ShareTasks, &CloudActions::ShowShareTasks},
        {CloudCommand::TransferTasks, &CloudActions::ShowTransferTasks},
        {CloudCommand::Account, &CloudActions::ShowAccount},
        {CloudCommand::Tasks, &CloudActions::ShowTasks},
        {CloudCommand::CancelUpload, &CloudActions::CancelUpload},
    };
    // A place is user, drive and folder. If the menu was opened in folder A and the browser is in
    // B by now, the command is dropped.
    if (choice.Place != m_browser.Place()) // while the menu was open
        return;
    if (const auto one = forOne.find(command); one != forOne.end() && !choice.IsEmpty())
        (this->*one->second)(choice.First());
    else if (const auto all = forAll.find(command); all != forAll.end())
        (this->*all->second)(choice.Files);
    else if (const auto drive = forDrive.find(command); drive != forDrive.end())
        (this->*drive->second)();
}

void CloudActions::Open(const CloudFile& file)
{
    if (file.IsDirectory)
        m_browser.Open(file);
    else
        DownloadRequested(file);
}

// `Delete` replaces the confirm text, and `EnterName` adds the name field. The notifier comes from
// `Quark()` for either drive, as it merely passes texts to the browser.
RemoteWriteOptions CloudActions::Question(const CloudDrive& drive, const QString& title, const QString& description)
{
    return {.Title = title,
            .Description = description,
            .ConfirmText = "确认",
            .User = m_context.User,
            .After = [renew = RenewalOf(drive)]() -> Task<> {
                renew();
                co_return;
            },
            .Notify = Quark().Notify};
}

// The drive is compared when the function runs, not when it is made. If the user renames a file on
// one drive and switches to the other before the write ends, nothing is read; `SelectDrive` reads
// the first one again on return. The function keeps a reference, so the drive must outlive it.
std::function<void()> CloudActions::RenewalOf(const CloudDrive& drive)
{
    return [this, &drive] {
        if (&m_browser.Drive() == &drive)
            m_browser.Renew();
    };
}

void CloudActions::EnterName(const std::optional<CloudFile>& file)
{
    // Place, id and session are taken once, before the dialog opens, and the lambdas below copy
    // them.
    const CloudPlace place = m_browser.Place();
    const CloudDrive& drive = *place.Drive;
    const CloudDrive::NameDialog& texts = file ? drive.Renaming : drive.NewFolder;
    const auto change = file ? drive.Rename : drive.MakeFolder;
    const QUuid id = file ? file->Id : QUuid();
    // A rename is aimed at the file, a new folder at the folder in which it will lie.
    const QString target = file ? GuidText(id) : place.Folder;
    const UserSession session = m_context.User.Session();

    RemoteWriteOptions question = Question(drive, texts.Title, texts.Description);
    question.NameField = new TextBox({.Height = 34, .Placeholder = texts.Placeholder});
    question.NameField->SetText(file ? file->Name : "");
    question.Write = [=, client = m_context.Client](const QString& name, const QString& requestId) {
        return ToItsEnd(change, client, session,
                        CloudChange{.File = id, .Folder = place.Folder, .Name = name, .RequestId = requestId});
    };
    // Asked with the name typed, because making "a" and making "b" in the same folder are two
    // different writes.
    question.KeyFor = [=](const QString& name) {
        return RemoteWriteKey::NameEdit(place.User, place.Drive->Provider, !id.isNull(), target, name);
    };
    if (drive.Verify)
        question.Verify = [=, client = m_context.Client](const QString& requestId) {
            // Goes through the pointer in `place`: capturing the reference `drive` with `=` would
            // copy the whole drive object.
            return ToItsEnd(place.Drive->Verify, client, session, requestId);
        };
    DialogFrame::Remote(Frame(), m_context.Writes, std::move(question));
}

void CloudActions::Delete(const CloudFile& file)
{
    const UserSession session = m_context.User.Session();
    RemoteWriteOptions question =
        Question(CloudDrive::Baidu, "删除百度网盘项目",
                 "目标：" + file.Name + "。" +
                     (file.IsDirectory ? "文件夹及其中全部内容将被删除。" : "此项目将从当前目录删除。") +
                     "恢复能力以网盘回收站规则为准，请谨慎确认。");
    question.ConfirmText = "确认删除";
    question.IsDangerous = true;
    question.Write = [=, client = m_context.Client, id = GuidText(file.Id)](const QString&, const QString& requestId) {
        return ToItsEnd(&ManageBaidu, client, session,
                        PersonalManageCommand{.RequestId = requestId, .DocumentId = id, .Operation = "delete"},
                        QString("操作成功：已删除。"));
    };
    // No name is typed here, so user and file alone tell one deletion from another.
    question.KeyFor = [user = m_browser.Place().User, id = GuidText(file.Id)](const QString&) -> RemoteWriteKey {
        return {.User = user, .Provider = "baidu", .Operation = "delete", .Target = id, .Name = ""};
    };
    DialogFrame::Remote(Frame(), m_context.Writes, std::move(question));
}

void CloudActions::ChooseDestination(const CloudFile& file, BaiduDestinationDialog::Action action)
{
    // Every destination dialog gets the same `m_requests`. A write whose end stayed unknown thus
    // keeps its id when the dialog is closed and opened again.
    auto* dialog = new BaiduDestinationDialog(m_context, file, action, m_requests, RenewalOf(CloudDrive::Baidu));
    Spawn(this, dialog->ShowModal());
}

// For a folder it goes inside, so that the user can search there; for a file it searches by its
// name. The name is cut because `CloudBrowser::Renew` doesn't read for a text longer than
// `LongestSearch`.
void CloudActions::Search(const CloudFile& file)
{
    if (file.IsDirectory)
        m_browser.Open(file);
    else
        m_browser.SearchFor(Truncated(FileNameParts::From(file.Name, false).Name, CloudBrowser::LongestSearch));
    SearchRequested();
}

Task<> CloudActions::ChooseUploads()
{
    // Target and way are noted before the file picker opens, so the files go to the folder from
    // which the user asked.
    const CloudPlace place = m_browser.Place();
    const bool isQuark = place.Drive == &CloudDrive::Quark;
    const std::vector<CloudLocation> way = m_browser.WayForUploads();
    const QStringList paths = co_await For(this, PickFiles(Frame(), isQuark ? "上传到夸克网盘" : "上传到百度网盘"));
    // Only a change of user stops the upload; another folder or drive shown by now doesn't matter.
    if (paths.isEmpty() || place.User != m_browser.Place().User)
        co_return;
    if (isQuark)
        m_uploads.Start(paths, place.Folder);
    else
        UploadRequested(paths, way);
}

void CloudActions::ShowTasks()
{
    Spawn(this, (new QuarkTaskDialog(m_context))->ShowModal());
}

void CloudActions::Authorize()
{
    if (&m_browser.Drive() == &CloudDrive::Quark)
        Spawn(this, BindQuark(Frame(), Quark()));
    else
        m_context.User.BaiduWanted();
}

QuarkServices CloudActions::Quark()
{
    return {.Client = m_context.Client,
            .User = m_context.User,
            .Writes = m_context.Writes,
            .Notify = [this](const QString& text) { m_browser.Tell(text, NotificationKind::Warning); }};
}

}
