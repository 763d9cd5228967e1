#include "desktop/mainwindow/downloads/DownloadController.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/downloads/DocumentTransfer.h"
#include "desktop/shell/LocalShell.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Window.h"

#include <QDateTime>
#include <QFileInfo>

namespace Quillmere {

namespace {

constexpr char NoticeKey[] = "download";
constexpr char FinishFirst[] = "请先完成或取消当前下载。";

/// What is wrong with the folder that the file is written to, if anything.
QString FolderTrouble(const DownloadRecord& file)
{
    const QFileInfo folder(QFileInfo(file.Target).path());
    if (!folder.isDir())
        return "下载文件夹不存在，也无法创建。请检查磁盘是否已连接，或在设置中更换下载文件夹。";
    if (!folder.isWritable())
        return "下载文件夹不可写入。请检查文件夹权限，或在设置中更换下载文件夹。";
    return {};
}

QString ReasonFor(const std::exception_ptr& error, const DownloadRecord& file)
{
    const QString reason = UserMessages::For(error, "StartDownload");
    try {
        std::rethrow_exception(error);
    } catch (const Exception& failure) {
        const QString trouble = IsFileError(failure.Kind()) && !failure.IsForUser() ? FolderTrouble(file) : "";
        return trouble.isEmpty() ? reason : trouble;
    } catch (const std::exception&) {
        return reason;
    }
}

}

DownloadController::DownloadController(MainWindowState& state)
    : m_state(state),
      m_recordPath(DownloadRecord::Filename(state.DataFolder)),
      m_entries(state.Frame, {.Pause = [this] { m_task.Pause(); },
                              .Cancel = [this] { Cancel(); },
                              .Retry = [this] { Retry(); },
                              .OpenFolder = [this] { Spawn(this, OpenDownloaded(true)); },
                              .OpenFile = [this] { Spawn(this, OpenDownloaded(false)); }})
{
    m_task.Changed += [this] { m_entries.Render(m_task.View()); };
    state.Work.Add({.IsRunning = [this] { return m_task.IsRunning(); },
                    .ExitRefusal = "下载任务仍在运行，请等待完成，或暂停任务后再退出。",
                    .ReconnectRefusal = FinishFirst,
                    .Show = [this] { m_entries.OpenPanel(); }});
    state.Work.AddForUpdates([this] { return m_task.View().BlocksUpdate(m_task.IsRunning(), m_task.IsWaiting()); });
    state.Frame.Closed.Add(this, [this] { EndTasks(this); });
    if (const auto left = DownloadRecord::Load(m_recordPath))
        TakeUp(*left);
}

void DownloadController::TakeUp(const DownloadRecord& left)
{
    m_task.Restore(left);
    if (!m_task.IsWaiting()) // it was complete
        Spawn(this, [=, this]() -> Task<> {
            co_await CleanUp();
            Saved.Guarded(NoticeKey, left);
        });
}

void DownloadController::DownloadRow(const DocumentSummary& document)
{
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
        if (document.Versions.IsEmpty())
            m_state.Notify("该资料暂时没有可下载的文件。");
        else
            Start(document);
    } catch (const std::exception&) {
        m_state.Notices.Show({.Text = UserMessages::For(std::current_exception(), "DownloadRow"),
                              .Kind = NotificationKind::Error,
                              .Key = NoticeKey});
    }
    m_preparing.remove(id);
    Preparing(id, false);
}

bool DownloadController::CanStart(std::function<void()> again)
{
    if (m_task.IsRunning())
        m_entries.OpenPanel();
    else if (!m_state.DownloadEnabled)
        m_state.Notify("下载服务暂不可用");
    else if (!m_state.User.IsSignedIn())
        m_state.User.AskToSignIn(Account::Wish::Download, std::move(again));
    else
        return true;
    return false;
}

void DownloadController::Start(const DocumentDetail& document)
{
    const FileVersion& version = *document.PrimaryVersion();
    if (!RefuseAnother(version.Id) && CanStart([=, this] { Start(document); }))
        Spawn(this, Run(FileFor(document.Id, version), document));
}

bool DownloadController::RefuseAnother(const QUuid& version)
{
    const bool isOpen = m_task.IsRunning() || m_task.IsWaiting();
    if (!isOpen || m_task.File()->Version == version)
        return false;
    m_entries.OpenPanel();
    m_state.Notify(m_task.IsRunning() ? FinishFirst : "请先继续或取消当前下载任务。");
    return true;
}

void DownloadController::Retry()
{
    if (!CanStart([this] { Retry(); }) || !m_task.IsWaiting())
        return;
    const DownloadRecord& left = *m_task.File();
    const FileVersion version{.Id = left.Version, .Filename = left.Name, .SizeBytes = left.Size, .Sha256 = left.Sha256};
    Spawn(this, Run(FileFor(left.Document, version), {}));
}

DownloadRecord DownloadController::FileFor(const QUuid& document, const FileVersion& version) const
{
    return m_task.FileFor(document, version, m_state.Settings.DownloadDirectory, QDateTime::currentDateTime());
}

Task<> DownloadController::Run(DownloadRecord file, std::optional<DocumentDetail> document)
{
    const DownloadRecord former = m_task.File().value_or(file);
    m_task.Begin(file);
    m_state.Notices.Clear(NoticeKey);
    m_state.TellConnected();
    const Session session{m_state.User.Token(), m_state.User.User()->Id};
    DocumentTransfer transfer(this, m_state, m_task, [this, wanted = m_task.Stop()] { return BuyCoupons(wanted); });
    std::exception_ptr failure;
    try {
        co_await OnWorker(this, [=, path = m_recordPath] {
            file.GoOnFrom(former);
            file.Keep(path);
        });
        co_await transfer.Run(std::move(document));
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (!failure) {
        co_await CleanUp();
        Complete(transfer);
    } else if (m_task.IsCanceling()) {
        co_await Discard();
    } else {
        Fail(failure, session);
    }
}

void DownloadController::Complete(const DocumentTransfer& transfer)
{
    m_task.Complete();
    const DownloadRecord file = *m_task.File();
    const QString& left = transfer.FreeDownloadsLeft();
    m_state.Status = left.isEmpty() ? "文件已保存，可在下载任务中打开" : "文件已保存 · 今日公共资料下载剩余 " + left;
    Saved.Guarded(NoticeKey, file);
    if (m_entries.IsPanelOpen() || m_state.Notices.IsShown())
        return;
    m_state.Notices.Show({.Text = "下载完成",
                          .Kind = NotificationKind::Success,
                          .Key = NoticeKey,
                          .Action = [this] { Spawn(this, OpenDownloaded(true)); },
                          .ActionText = "打开文件夹",
                          .Guard = [=, this] { return m_task.View().CanOpen && m_task.File() == file; }});
}

void DownloadController::Fail(const std::exception_ptr& error, const Session& session)
{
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
    const QString reason = ReasonFor(error, *m_task.File());
    m_state.Status = reason;
    m_task.Fail(reason, true);
    Account& account = m_state.User;
    if (NeedsBaidu(error))
        return account.AskForBaidu(Account::Wish::Download, [this] { Retry(); });
    if (!account.EndIfRefused(error, session.Token))
        return TellFailure(reason);
    // With a newer session of the same user it goes on by itself, but not at another's expense.
    if (!account.IsSignedIn() || account.User()->Id == session.User)
        Retry();
}

void DownloadController::TellFailure(const QString& reason)
{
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
    m_task.Fail(refusal.Message(), false);
    m_state.Status = "今日公共资料下载额度已用完";
    const bool isMember = refusal.Code == "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT";
    m_state.Notices.Show({.Text = refusal.Message(),
                          .Kind = NotificationKind::Error,
                          .Key = NoticeKey,
                          .Action =
                              [=, this] {
                                  if (!isMember)
                                      MembershipWanted();
                              },
                          .ActionText = isMember ? "知道了" : "查看会员权益",
                          .Guard = [left = m_state.User.Stop()] { return !left.stop_requested(); }});
}

void DownloadController::Cancel()
{
    const bool wasWaiting = m_task.IsWaiting();
    m_state.Notices.Clear(NoticeKey);
    m_task.Cancel();
    if (wasWaiting)
        Spawn(this, Discard());
}

Task<> DownloadController::Discard()
{
    m_task.Interrupt(co_await CleanUp());
}

Task<QString> DownloadController::CleanUp()
{
    try {
        co_await OnWorker(this, &DownloadRecord::Forget, *m_task.File(), m_recordPath);
        co_return {};
    } catch (const Exception& error) {
        co_return error.Kind() == ErrorKind::AccessDenied ? "临时文件未能清理，请检查目录权限"
                                                          : "临时文件未能清理，可稍后重试";
    }
}

Task<> DownloadController::OpenDownloaded(bool inFolder)
{
    const QString path = m_task.File()->Target;
    QString failure;
    try {
        if (!co_await OnWorker(this, [=] { return QFileInfo::exists(path); }))
            failure = "文件或文件夹已移动或删除，请在下载文件夹中确认。";
        else
            co_await (inFolder ? LocalShell::Reveal(&m_state.Frame, path) : LocalShell::Open(&m_state.Frame, path));
    } catch (const Exception&) {
        failure = "暂时无法打开文件，请检查文件位置和打开权限。";
    }
    if (failure.isEmpty())
        co_return;
    m_task.Explain(failure);
    m_entries.OpenPanel();
}

}
