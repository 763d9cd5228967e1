/*
 * Takes one download at a time from the wish to the saved file, and keeps a record on disk so that
 * the next run can take it up. Start and Retry check whether it may begin and lead to Run, which
 * finds a place, runs the fitting transfer and ends in Complete, Discard or Fail. m_task holds the
 * state that the entries render, and several methods ask it again after a wait because it may have
 * moved on. Failures for want of a session or an account can lead back to Retry, which needs a
 * waiting task.
 */
#include "desktop/mainwindow/downloads/DownloadController.h"

#include "core/service/Patience.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/downloads/DocumentTransfer.h"
#include "desktop/mainwindow/downloads/DriveTransfers.h"
#include "desktop/panels/account/QuarkAccount.h"
#include "desktop/shell/LocalShell.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Window.h"

#include <QDateTime>
#include <QFileInfo>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// The notices here share one key, so that a start, a cancel or a leaving user can clear whichever
// is shown.
constexpr char NoticeKey[] = "download";
constexpr char FinishFirst[] = "请先完成或取消当前下载。";

/// Even a sleeping disk or a network drive answers within this time.
constexpr auto LongestSilence = 30s;
/// How long a download that ends waits for its disk.
constexpr auto LettingGo = 5s;

/// What is wrong with the folder that the file is written to, if anything.
QString FolderTrouble(const DownloadRecord& file)
{
    // Looks at the folder around the target, since the file itself may not exist yet.
    const QFileInfo folder(QFileInfo(file.Target).path());
    if (!folder.isDir())
        return "下载文件夹不存在，也无法创建。请检查磁盘是否已连接，或在设置中更换下载文件夹。";
    if (!folder.isWritable())
        return "下载文件夹不可写入。请检查文件夹权限，或在设置中更换下载文件夹。";
    return {};
}

/// What to tell the user of a failure. `trouble` is what is wrong with the folder.
QString ReasonFor(const std::exception_ptr& error, const DownloadRecord& file, const QString& trouble,
                  bool hasOfferedCoupons)
{
    if (file.IsFolder)
        return UserMessages::For(error, "StartQuarkDirectoryDownload") + " 已完成的文件予以保留；重试会创建新文件夹。";
    const QString reason = UserMessages::For(error, "StartDownload");
    // An exception_ptr shows its type only when it is thrown again.
    try {
        std::rethrow_exception(error);
    } catch (const Exception& failure) {
        // The folder is blamed only for a file error that has no text of its own for the user. If
        // the network fails while the folder is also missing, the network's reason stays.
        if (IsFileError(failure.Kind()) && !failure.IsForUser() && !trouble.isEmpty())
            return trouble;
        // The promise about coupons is added only when they were offered and the failure is a
        // passing one, where a retry makes sense.
        return hasOfferedCoupons && IsPassing(failure) ? reason + "重试不会重复用券。" : reason;
    } catch (const std::exception&) {
        return reason;
    }
}

}

// With `others`, the account comes from them, and so do the folder in Placed and the client in
// Documents. Without, all three come from the window's state.
DownloadController::DownloadController(MainWindowState& state, const std::optional<OtherDownloads>& others)
    : m_state(state),
      m_others(others),
      m_access(others ? others->Access : UserAccess{state.AccountClient, state.User}),
      m_recordPath(DownloadRecord::Filename(state.DataFolder)),
      m_entries(state.Frame, {.Pause = [this] { m_task.Pause(); },
                              .Cancel = [this] { Cancel(); },
                              .Retry = [this] { Retry(); },
                              .OpenFolder = [this] { Spawn(this, OpenDownloaded(true)); },
                              .OpenFile = [this] { Spawn(this, OpenDownloaded(false)); }})
{
    m_task.Changed += [this] { m_entries.Render(m_task.View()); };
    state.Work.Add({.IsRunning = [this] { return m_task.IsWanted(); }, // else its disk may keep it from ending
                    .ExitRefusal = "下载任务仍在运行，请等待完成，或暂停任务后再退出。",
                    .Show = [this](const QString&) { m_entries.OpenPanel(); }}); // notices stay in sight
    // A download from the user's drive doesn't hold up a reconnect, while a document does.
    state.Work.Add({.IsRunning = [this] { return m_task.IsRunning() && !m_task.File()->IsInDrive(); },
                    .ReconnectRefusal = FinishFirst});
    // Rows whose detail is still being fetched count as well, because m_task knows nothing of them
    // yet.
    state.Work.AddForUpdates([this] {
        return !m_preparing.isEmpty() || m_task.View().BlocksUpdate(m_task.IsRunning(), m_task.IsWaiting());
    });
    state.Frame.Closed.Add(this, [this] { End(); });
    m_access.User.Left.Add(this, [this] { LeaveUser(); });
    m_access.User.Changed.Add(this, [this] { MeetUser(); });
    // A document is taken up at once. A file from a drive stays in m_left until MeetUser can
    // compare its user with the one who signs in.
    m_left = DownloadRecord::Load(m_recordPath);
    if (m_left && !m_left->IsInDrive())
        Spawn(this, TakeUp(*std::exchange(m_left, {})));
}

void DownloadController::MeetUser()
{
    const std::optional<AccountUser>& user = m_access.User.User();
    if (!user)
        return;
    // Emptied before use, so that a later change of the user doesn't take up the same record
    // twice. A record of another user is deleted along with its partial data.
    if (const auto left = std::exchange(m_left, {})) {
        if (left->User == user->Id)
            Spawn(this, TakeUp(*left));
        else
            Forget(*left);
    }
    // Set by Fail when a drive download lost its session. Retry goes on only if the task still
    // waits.
    if (m_awaitsUser && m_access.User.IsSignedIn())
        Retry();
}

void DownloadController::LeaveUser()
{
    m_state.Notices.Clear(NoticeKey);
    // The status is reset only while it still shows the text from here, so a newer message of
    // another part stays.
    if (!m_told.isEmpty() && m_state.Status.Get() == m_told)
        m_state.TellConnected();
    // A file from the drive belongs to the user who leaves, so it is cancelled whether it runs or
    // waits. Other downloads aren't cancelled.
    if ((m_task.IsRunning() || m_task.IsWaiting()) && m_task.File()->IsInDrive())
        Cancel();
    else
        m_task.ForgetFailure();
}

/// Ends the download. What was cancelled is deleted, if its disk answers.
void DownloadController::End()
{
    // Holds copies, because a worker runs this while the window is closing.
    const auto forget = [file = m_task.File(), path = m_recordPath] {
        file->Forget();
        QFile::remove(path);
    };
    // A download that merely runs or waits is not deleted: its record stays on disk, and the next
    // start loads it.
    if (m_task.IsCanceling())
        Spawn(this, OnWorker(this, forget));
    EndTasks(this);
}

/// Deletes what is left of a download. The place of its record is free at once, for the next one.
void DownloadController::Forget(const DownloadRecord& left)
{
    QFile::remove(m_recordPath);
    Spawn(this, [=, this]() -> Task<> { co_await OnWorker(this, &DownloadRecord::Forget, left); });
}

/// Takes up a download of the last run once its disk has answered, unless the user has begun another by then, or has
/// left and it comes from their drive.
Task<> DownloadController::TakeUp(DownloadRecord left)
{
    // A default stop token is never requested, so a document is taken up no matter who leaves
    // meanwhile.
    const std::stop_token hasLeft = left.IsInDrive() ? m_access.User.Stop() : std::stop_token();
    // Both questions touch the disk, so they are asked on a worker and not in the window's thread.
    const auto [isComplete, bytes] =
        co_await OnWorker(this, [=] { return std::pair(left.IsComplete(), left.DownloadedBytes()); });
    if (m_task.File() || hasLeft.stop_requested())
        co_return;
    m_task.Restore(left, isComplete, bytes);
    if (!isComplete)
        co_return;
    // The last run ended after the file was complete but before its record was removed, so the
    // cleaning up and the Saved event are made good here.
    Forget(left);
    Saved.Guarded(NoticeKey, left);
}

void DownloadController::DownloadRow(const DocumentSummary& document)
{
    // An id stays in m_preparing until FetchRow ends, so a second click on the row meanwhile does
    // nothing.
    if (!document.IsAvailable || !m_state.DownloadEnabled || m_preparing.contains(document.Id))
        return;
    m_preparing.insert(document.Id);
    Preparing(document.Id, true);
    Spawn(this, FetchRow(document.Id));
}

Task<> DownloadController::FetchRow(QUuid id)
{
    try {
        const DocumentDetail document = co_await OnWorker(this, &LibraryClient::Detail, m_state.Client, id);
        Download(document);
    } catch (const std::exception&) {
        m_state.Notices.Show({.Text = UserMessages::For(std::current_exception(), "DownloadRow"),
                              .Kind = NotificationKind::Error,
                              .Key = NoticeKey});
    }
    // Reached after success and failure alike, else the row could never be asked for again.
    m_preparing.remove(id);
    Preparing(id, false);
}

void DownloadController::Download(const DocumentDetail& document)
{
    // Has to be asked first, since the primary version is dereferenced below.
    if (document.Versions.IsEmpty())
        m_state.Notify("该资料暂时没有可下载的文件。");
    else
        Start(DownloadRecord::Of(document.Id, *document.PrimaryVersion()), document);
}

void DownloadController::DownloadFromDrive(const CloudFile& file)
{
    // Without a known user nothing starts: the record carries the user's id, by which MeetUser
    // later tells whose it is.
    if (const std::optional<AccountUser>& user = m_access.User.User())
        Start(DownloadRecord::Of(file, user->Id), {});
}

void DownloadController::Start(const DownloadRecord& wanted, const std::optional<DocumentDetail>& document)
{
    // RefuseAnother comes first, so that nobody is asked to sign in for a download that another
    // one keeps out. CanStart keeps the whole call to repeat it after the sign-in.
    if (RefuseAnother(wanted) || !CanStart(wanted, [=, this] { Start(wanted, document); }))
        return;
    try {
        // Placed is worked out before Run begins, so a name that can't be used is reported here
        // while the present task is still untouched.
        Spawn(this, Run(Placed(wanted), document));
    } catch (const LibraryException&) { // a folder's name
        m_state.NotifyFailure(UserMessages::For(std::current_exception(), "StartDownload"));
    }
}

bool DownloadController::RefuseAnother(const DownloadRecord& wanted)
{
    const bool isOpen = m_task.IsRunning() || m_task.IsWaiting();
    // The same file passes. If it is running, CanStart merely opens the panel; if it is waiting,
    // the start continues it.
    if (!isOpen || m_task.File()->IsSameFile(wanted))
        return false;
    m_entries.OpenPanel();
    m_state.Notices.Show({.Text = wanted.IsFolder      ? "请先完成或取消当前下载任务。"
                                  : m_task.IsRunning() ? FinishFirst
                                                       : "请先继续或取消当前下载任务。",
                          .Kind = NotificationKind::Warning,
                          .Key = NoticeKey}); // goes with the next download's start
    return true;
}

bool DownloadController::CanStart(const DownloadRecord& wanted, std::function<void()> again)
{
    // The order decides what the user hears: with the service off and nobody signed in, a document
    // gets the message and no sign-in. The service's switch doesn't bind files from the drive, nor
    // a controller with `others`.
    if (m_task.IsRunning())
        m_entries.OpenPanel();
    else if (!m_state.DownloadEnabled && !m_others && !wanted.IsInDrive())
        m_state.Notify("下载服务暂不可用");
    else if (!m_access.User.IsSignedIn())
        m_access.User.AskToSignIn(Account::Wish::Download, std::move(again));
    else
        return true;
    return false;
}

void DownloadController::Retry()
{
    // The sign-in repeats Retry and not a fixed record, so the task is asked again whether it
    // still waits. No document is passed, and DocumentTransfer then fetches the detail anew.
    if (m_task.IsWaiting() && CanStart(*m_task.File(), [this] { Retry(); }))
        Spawn(this, Run(Placed(*m_task.File()), {}));
}

DownloadRecord DownloadController::Placed(const DownloadRecord& wanted) const
{
    const QString folder = m_others ? m_others->Folder() : m_state.Settings.DownloadDirectory;
    // Worked out for every start, so a retry follows a download folder that was changed in the
    // settings.
    return wanted.In(folder, QDateTime::currentDateTime());
}

std::shared_ptr<LibraryClient> DownloadController::Documents() const
{
    return m_others ? m_access.Client : m_state.Client;
}

Task<> DownloadController::Run(DownloadRecord file, std::optional<DocumentDetail> document)
{
    // A waiting task keeps its old record for now, because FindPlace must know where the earlier
    // part lies.
    const DownloadRecord former = m_task.IsWaiting() ? *m_task.File() : file;
    m_task.Begin(former); // until its new place is known
    m_awaitsUser = false;
    m_state.Notices.Clear(NoticeKey);
    if (!file.IsInDrive())
        m_state.TellConnected();
    // Remembered before the waits, since Fail compares it with whoever is signed in by then.
    const QString user = m_access.User.User()->Id;
    // Made after Begin: a transfer takes the task's stop token and the present session as it is
    // built.
    const std::shared_ptr<DownloadTransfer> transfer = TransferOf(std::move(document));
    std::exception_ptr failure;
    try {
        // Must finish before the transfer runs, which reads its target from the task.
        co_await FindPlace(file);
        // The task holds the transfer, which may be left behind.
        const auto run = [](std::shared_ptr<DownloadTransfer> kept) -> Task<> { co_await kept->Run(); };
        co_await WithGrace(this, m_task.Stop(), LongestSilence, run(transfer));
    } catch (const std::exception&) {
        // A catch block can't contain co_await, so the failure is carried out to the steps below.
        failure = std::current_exception();
    }
    // Comes before the branches because it also measures the bytes on disk, by which TellLimit
    // decides whether to keep the record. A cancelled download is deleted anyway and needs no
    // look.
    const QString trouble = failure && !m_task.IsCanceling() ? co_await LookAtRest() : QString();
    if (!failure) {
        // Its complaint is ignored here: a leftover doesn't spoil a file that is complete.
        co_await CleanUp();
        Complete(*transfer);
    } else if (m_task.IsCanceling()) {
        co_await Discard();
    } else {
        Fail(failure, trouble, *transfer, user);
    }
}

Task<> DownloadController::FindPlace(DownloadRecord wanted)
{
    const DownloadRecord former = *m_task.File();
    co_await OnWorker(this, &DownloadRecord::Keep, former, m_recordPath); // whatever becomes of the search
    // Ends with the task's stop or after 30 seconds, whichever comes first.
    const StillMine isAwaited(this, {m_task.Stop(), StopAfter(this, LongestSilence)});
    const auto found = co_await UntilStop(this, isAwaited.Stop(),
                                          OnWorker(this, &DownloadRecord::GoOnFrom, wanted, former, isAwaited.Stop()));
    // Tells the two apart: a stopped task leaves here, and what goes on with nothing found has run
    // out of time.
    ThrowIfCancelled(m_task.Stop());
    // In the same folder, the silent disk is the one still wanted, so this fails. If the earlier
    // part was in E:/a and the file is now wanted in D:/b, the download goes on in D:/b without
    // that part.
    if (!found && QFileInfo(wanted.Target).path() == QFileInfo(former.Target).path())
        throw Exception::ForUser(ErrorKind::Io, "保存位置没有响应，请检查磁盘是否已连接后重试。");
    const DownloadRecord place = found.value_or(wanted); // the user has turned away from a disk that is gone
    // Written before the task takes the place, so that no data lands where the next run couldn't
    // find it.
    if (place != former)
        co_await OnWorker(this, &DownloadRecord::Keep, place, m_recordPath);
    m_task.Place(place);
    Begun.Guarded(NoticeKey, place);
}

Task<QString> DownloadController::LookAtRest()
{
    // Holds a copy of the record, since the worker may still be at it after the wait has ended.
    const auto look = [file = *m_task.File()] { return std::pair(file.DownloadedBytes(), FolderTrouble(file)); };
    const auto rest = co_await UntilStop(this, StopAfter(this, LettingGo), OnWorker(this, look));
    // A disk that is silent for five seconds leaves the last measure as it is and names no
    // trouble.
    if (!rest)
        co_return {};
    m_task.Measure(rest->first);
    co_return rest->second;
}

std::shared_ptr<DownloadTransfer> DownloadController::TransferOf(std::optional<DocumentDetail> document)
{
    const DownloadRecord& file = *m_task.File();
    // Asked before the drive, or a folder there would get the transfer for a single file.
    if (file.IsFolder)
        return std::make_shared<DriveFolderTransfer>(this, m_access, m_task);
    if (file.IsInDrive())
        return std::make_shared<DriveFileTransfer>(this, m_access, m_task);
    return std::make_shared<DocumentTransfer>(
        this, m_task,
        DocumentTransfer::Context{.Frame = m_state.Frame,
                                  .Access = m_access,
                                  .Documents = Documents(),
                                  .BuyCoupons = [this, wanted = m_task.Stop()] { return BuyCoupons(wanted); }},
        std::move(document));
}

void DownloadController::Complete(const DownloadTransfer& transfer)
{
    const DownloadTransfer::Outcome result = transfer.Result();
    m_task.Complete(result.Detail);
    // m_told lets LeaveUser recognise this text in the status line later.
    m_state.Status = m_told = result.Status;
    const DownloadRecord file = *m_task.File();
    if (!file.IsFolder)
        Saved.Guarded(NoticeKey, file);
    Spawn(this, TellComplete(file));
}

/// Says that the download is complete, but not in place of a notice that the user may not have read yet.
Task<> DownloadController::TellComplete(DownloadRecord file)
{
    // Asked before the notice is shown and handed to it as its guard. The stop token is taken now,
    // so a user who leaves during the wait is noticed.
    const auto isLast = [=, this, left = m_access.User.Stop()] {
        return !left.stop_requested() && m_task.View().CanOpen && m_task.File() == file;
    };
    // Asked again after each change, since one notice may have given way to another.
    while (m_state.Notices.IsShown())
        co_await Happened(this, this, m_state.Notices.Changed);
    if (isLast() && !m_entries.IsSeen())
        m_state.Notices.Show({.Text = "下载完成",
                              .Kind = NotificationKind::Success,
                              .Key = NoticeKey,
                              .Action = [this] { Spawn(this, OpenDownloaded(true)); },
                              .ActionText = "打开文件夹",
                              .Guard = isLast});
}

void DownloadController::Fail(const std::exception_ptr& error, const QString& trouble, const DownloadTransfer& transfer,
                              const QString& user)
{
    // The user's cancel has gone to Discard already, so a Cancelled that arrives here is another
    // stop. It interrupts the task without a failure or a notice.
    try {
        std::rethrow_exception(error);
    } catch (const LibraryException& refusal) {
        if (IsPublicDownloadLimit(refusal.Code))
            return TellLimit(refusal);
    } catch (const Exception& exception) {
        if (exception.Kind() == ErrorKind::Cancelled)
            return m_task.Interrupt();
    } catch (const std::exception&) {
    }
    const QString reason = ReasonFor(error, *m_task.File(), trouble, transfer.HasOfferedCoupons());
    m_state.Status = m_told = reason;
    // Comes before the ways out below, since Retry does nothing unless the task is waiting.
    m_task.Fail(reason, true);
    Account& account = m_access.User;
    if (NeedsBaidu(error))
        return account.AskForBaidu(Account::Wish::Download, [this] { Retry(); });
    if (NeedsQuark(error))
        return Spawn(this, AskForQuark());
    // Judged by the session that the transfer used, which may not be the present one. After a
    // refusal, Retry asks for a sign-in through CanStart if nobody is signed in; with another user
    // signed in, it isn't called here.
    if (!account.EndIfRefused(error, transfer.Session()))
        return TellFailure(reason);
    m_awaitsUser = m_task.File()->IsInDrive(); // whenever that is
    // With a newer session of the same user it goes on by itself, but not at another's expense.
    if (!account.IsSignedIn() || account.User()->Id == user)
        Retry();
}

Task<> DownloadController::AskForQuark()
{
    // Turns false when the user leaves while the question is open, so the download isn't retried
    // for the next one.
    const StillMine mine(this, {m_access.User.Stop()});
    const QuarkServices services{.Client = m_access.Client,
                                 .User = m_access.User,
                                 .Writes = m_state.Writes,
                                 .Notify = [this](const QString& text) { m_state.NotifyFailure(text); }};
    if (co_await For(this, RequireQuark(&m_state.Frame, services)) && mine)
        Retry();
}

void DownloadController::TellFailure(const QString& reason)
{
    // An open panel shows the failure already. The notice offers a retry, so its guard asks
    // whether the task still waits.
    if (!m_entries.IsPanelOpen())
        m_state.Notices.Show({.Text = "下载失败 · " + reason,
                              .Kind = NotificationKind::Error,
                              .Key = NoticeKey,
                              .Action = [this] { Retry(); },
                              .ActionText = m_task.View().RetryText(),
                              .Guard = [this] { return m_task.IsWaiting(); }});
}

void DownloadController::TellLimit(const LibraryException& refusal)
{
    const DownloadRecord& file = *m_task.File();
    // Run has had the bytes measured just before. With 0 there is nothing to go on from, so the
    // record is deleted; with any, it stays for a later retry.
    const bool hasBegun = m_task.View().Bytes > 0;
    if (!hasBegun)
        Forget(file); // it would keep others out after the next start
    m_task.Fail(refusal.Message(), hasBegun);
    m_state.Status = m_told = "今日公共资料下载额度已用完";
    Notification notice{.Text = refusal.Message(),
                        .Kind = NotificationKind::Error,
                        .Key = NoticeKey,
                        .Action = [] {},
                        .ActionText = "知道了",
                        .Guard = [left = m_access.User.Stop()] { return !left.stop_requested(); }};
    // Members keep the button that merely acknowledges. Others are offered a submission or a
    // membership instead.
    if (refusal.Code != "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT") {
        notice.Action = [this] { SubmissionsWanted(); };
        notice.ActionText = "去投稿";
        notice.SecondaryAction = [this] { MembershipWanted(); };
        notice.SecondaryText = "查看会员权益";
    }
    m_state.Notices.Show(notice);
}

void DownloadController::Cancel()
{
    // No Run is under way for a waiting task, so CancelWaiting has to discard it. A running one is
    // only told to stop, and its own Run then ends in Discard.
    if (m_task.IsWaiting())
        return Spawn(this, CancelWaiting());
    m_state.Notices.Clear(NoticeKey);
    m_task.Cancel();
}

Task<> DownloadController::CancelWaiting()
{
    // Asked again, because the task may have changed between the spawn and this point.
    if (!m_task.IsWaiting())
        co_return;
    m_state.Notices.Clear(NoticeKey);
    m_task.Cancel();
    co_await Discard();
}

Task<> DownloadController::Discard()
{
    // Interrupt comes after the cleaning up, so the task still counts as cancelling meanwhile and
    // End can delete the rest if the window closes.
    const QString trouble = co_await CleanUp();
    // For a folder, the word that its finished files stay takes the place of any trouble.
    m_task.Interrupt(m_task.File()->IsFolder ? "下载已取消；已完成的文件予以保留。" : trouble);
}

Task<QString> DownloadController::CleanUp()
{
    const auto remove = [file = *m_task.File()] {
        file.Forget();
        // A value is returned so that the result can tell success from an empty one, which means
        // that the time ran out.
        return true;
    };
    try {
        if (co_await UntilStop(this, StopAfter(this, LettingGo), OnWorker(this, remove))) {
            // The record goes last. If the deletion fails or takes more than five seconds, it
            // stays and the next start can find the leftovers.
            QFile::remove(m_recordPath);
            co_return {};
        }
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::AccessDenied)
            co_return "临时文件未能清理，请检查目录权限";
    }
    co_return "临时文件未能清理，可稍后重试";
}

Task<> DownloadController::OpenDownloaded(bool inFolder)
{
    if (m_others)
        co_return m_others->Open();
    // Copied, since another download may have taken over the task by the end of the waits.
    const DownloadRecord file = *m_task.File();
    const QString path = file.Target;
    QString failure;
    try {
        if (!co_await OnWorker(this, [=] { return QFileInfo::exists(path); }))
            failure = "文件或文件夹已移动或删除，请在下载文件夹中确认。";
        else
            co_await (inFolder ? LocalShell::Reveal(&m_state.Frame, path) : LocalShell::Open(&m_state.Frame, path));
    } catch (const Exception&) {
        failure = "暂时无法打开文件，请检查文件位置和打开权限。";
    }
    // Told after success too, with an empty text. Opened then fires for a file that was opened
    // itself, but not for a folder or for a file shown in its folder.
    m_task.Complain(failure);
    if (!failure.isEmpty())
        m_entries.OpenPanel();
    else if (!inFolder && !file.IsFolder)
        Opened.Guarded(NoticeKey, path);
}

}
