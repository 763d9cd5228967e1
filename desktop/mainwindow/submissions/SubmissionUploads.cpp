/*
 * Keeps one user's submission queue and sends its slow work to worker threads, each of which
 * shares ownership of the queue. Open has to succeed first, since the other methods use m_queue
 * without a check. A run goes from Start through Run to Submit, and ends either in the Ended event
 * or, if the session was refused, in a continuation kept in m_goOn. Changes come back from the
 * workers through the function of MakeTeller, which gathers them into the Changed event.
 */
#include "desktop/mainwindow/submissions/SubmissionUploads.h"

#include "base/ErrorSink.h"
#include "core/pipelines/submissions/SubmissionFormats.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "ui/Prompts.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// How long changes wait to be told together: each part of each file is one.
constexpr auto BetweenChanges = 50ms;
/// How long to wait for the end of the former user's work, and for the disk that new files lie on.
constexpr auto LongestWait = 2s;

/// Reports a failure, and returns what to tell the user. Does neither without one, or when the run was paused.
QString TroubleOf(const std::exception_ptr& failure)
{
    if (!failure || IsOfKind(failure, ErrorKind::Cancelled))
        return "";
    ReportError(failure, "Submissions", false);
    return "投稿队列未能启动，请检查本机目录权限和网络后重试。";
}

}

Task<QStringList> PickFilesToSubmit(Window* owner, QString title)
{
    QStringList patterns;
    for (const QString& extension : SubmissionFormats::Extensions())
        patterns << "*." + extension << "*." + extension.toUpper();
    // An extension without letters is the same in upper case, and would be listed twice.
    patterns.removeDuplicates();
    return PickFiles(owner, std::move(title), "支持的资料 (" + patterns.join(' ') + ")");
}

SubmissionUploads::SubmissionUploads(MainWindowState& state, const QString& folder) : m_state(state), m_folder(folder)
{
    // The continuation belongs to the user who leaves. If it were kept, it would start a run for
    // whoever signs in next.
    state.User.Left.Add(this, [this] {
        m_goOn = nullptr;
        Pause();
    });
    state.User.Changed.Add(this, [this] {
        // The member is emptied before the call, so that the continuation runs once and Run can
        // clear m_goOn without destroying the function that is being called.
        if (m_goOn && m_state.User.IsSignedIn())
            std::exchange(m_goOn, nullptr)();
    });
    state.Frame.Closed.Add(this, [this] { EndTasks(this); });
}

Task<bool> SubmissionUploads::Open()
{
    const QString user = m_state.User.User()->Id;
    if (user == m_user)
        co_return true;
    // Workers hold it as well. If its user came back meanwhile, another queue would write over the same file.
    const auto isAtWork = [this] { return m_queue.use_count() > 1; };
    // At most 40 waits of 50 ms make up the 2 seconds. A use count of 1 means that this object is
    // the last owner; with no queue yet it is 0, and nothing waits.
    for (auto waited = 0ms; isAtWork() && waited < LongestWait; waited += BetweenChanges)
        co_await Delay(this, BetweenChanges);
    if (isAtWork())
        co_return false;
    const QString cache = m_state.Settings.TransferCache();
    m_queue = co_await OnWorker(this, [=, folder = m_folder, changed = MakeTeller()] {
        return std::make_shared<SubmissionQueue>(user, folder, cache, changed);
    });
    // Set only once the new queue is there. If reading throws, the old id stays, and the next call
    // for this user tries again instead of returning early.
    m_user = user;
    co_return true;
}

/// Makes the function by which the queue's threads tell changes. What changes shortly afterwards is told with them.
std::function<void()> SubmissionUploads::MakeTeller()
{
    // Shared, because the queue's threads and the waiting task both use the flag. The first change
    // sets it and starts the wait; others find it set and do nothing. Changes at 0, 10 and 40 ms
    // thus give one event at about 50 ms. It is cleared before Changed fires, so that a change
    // made during the event starts a wait of its own.
    const auto isDue = std::make_shared<std::atomic<bool>>(false);
    const auto tell = [=, this]() -> Task<> {
        co_await Delay(this, BetweenChanges);
        *isDue = false;
        Changed();
    };
    return [isDue, wait = ToUiThread(this, [=, this] { Spawn(this, tell); })] {
        if (!isDue->exchange(true))
            wait();
    };
}

Task<QString> SubmissionUploads::Add(FilesToSubmit files)
{
    const auto add = [queue = m_queue, files = std::move(files)] {
        return files.InDrive.empty() ? queue->Add(files.Paths, files.Title, files.DocumentNo)
                                     : queue->AddCloud(files.InDrive);
    };
    // Gives up waiting after 2 seconds, without a value. The work itself takes no stop token and
    // holds the queue, so it can still finish after the user has been told that the disk is slow.
    const auto news = co_await UntilStop(this, StopAfter(this, LongestWait), OnWorker(this, add));
    co_return news.value_or("磁盘响应较慢，读取完成后，符合要求的文件会自动加入队列。");
}

void SubmissionUploads::Change(std::function<void(SubmissionQueue& queue)> change)
{
    // The worker's share keeps the queue alive until the change is made, and lets Open see that it
    // is still in use.
    Spawn(this, [=, this]() -> Task<> { co_await OnWorker(this, [=, queue = m_queue] { change(*queue); }); });
}

void SubmissionUploads::Cancel(const QUuid& item)
{
    Change([=](SubmissionQueue& queue) { queue.Cancel(item); });
}

void SubmissionUploads::RemoveFinished()
{
    Change(&SubmissionQueue::RemoveFinished);
}

void SubmissionUploads::Take(const List<SubmissionStatusSnapshot>& statuses)
{
    Change([=](SubmissionQueue& queue) { queue.ApplyServerStatuses(statuses); });
}

Task<> SubmissionUploads::ReadStatuses()
{
    const StillMine mine(this, {m_state.User.Stop()});
    const auto read = [queue = m_queue, client = m_state.AccountClient,
                       token = m_state.User.Token()](std::stop_token stop) {
        const std::vector<QUuid> ids = queue->TrackedSubmissionIds();
        if (!ids.empty())
            queue->ApplyServerStatuses(client->SubmissionStatuses(token, ids, stop).Items);
    };
    co_await OnWorker(this, read, mine.Stop());
}

void SubmissionUploads::Start(const std::optional<QUuid>& only)
{
    if (IsRunning || !m_state.SubmissionsEnabled)
        return;
    if (m_state.User.IsSignedIn())
        Spawn(this, Run(only));
    else
        m_state.User.AskToSignIn(Account::Wish::Upload, [=, this] { Start(only); });
}

Task<> SubmissionUploads::Run(std::optional<QUuid> only)
{
    // Both are taken before the run: by its end another user may be signed in, and the outcome
    // must be judged by the user and session that it began with.
    const std::stop_token left = m_state.User.Stop();
    const UserSession session = m_state.User.Session();
    // A continuation left from before would otherwise start a further run at the next sign-in.
    m_goOn = nullptr;
    IsRunning = true;
    std::exception_ptr failure;
    try {
        co_await Submit({.Session = session, .RightsConfirmed = true, .Only = only});
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // Has to come before what follows, as Start returns at once while this is true.
    IsRunning = false;
    if (left.stop_requested())
        co_return;
    if (failure && m_state.User.EndIfRefused(failure, session.Last()))
        GoOnWithNewSession(only);
    else
        Ended(TroubleOf(failure));
}

Task<> SubmissionUploads::Submit(SubmissionOrder order)
{
    // A stop source can't be reset once stop was requested. Without a new one, a run after a pause
    // would be stopped from the start.
    m_pause = {};
    const StillMine mine(this, {m_state.User.Stop(), m_pause.get_token()});
    order.CanContinue = [stop = mine.Stop()] { return !stop.stop_requested(); };
    const auto run = [=, queue = m_queue, client = m_state.AccountClient,
                      cache = m_state.Settings.TransferCache()](std::stop_token stop) {
        queue->UseCache(cache); // the user may have chosen another one
        queue->Run(*client, order, stop);
    };
    co_await OnWorker(this, run, mine.Stop());
}

void SubmissionUploads::GoOnWithNewSession(const std::optional<QUuid>& only)
{
    if (m_state.User.IsSignedIn()) // they were faster than the refusal
        return Start(only);
    // Set before the event, so that it is in place however soon the user signs in.
    m_goOn = [=, this] { Start(only); };
    m_state.User.SignInWanted();
}

}
