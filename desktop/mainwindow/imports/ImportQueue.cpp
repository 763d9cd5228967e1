/*
 * Keeps the imports into one drive and works them off one at a time. Add and Requeue write an
 * import's record on a worker, update the list and call Follow; Follow pauses a run that may not
 * go on and starts Work, which takes imports from Next until none is left. Run carries out one of
 * them, and afterwards it is finished, waits for the user or rests before another try. Listeners
 * learn of changes through Changed, Advanced and Saved.
 */
#include "desktop/mainwindow/imports/ImportQueue.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportRun.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "desktop/shell/UserMessages.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr char Operation[] = "ImportQueue";

// A folder given in the setup for this provider wins; otherwise it is the drive's own folder
// within the data folder, such as "BaiduShares".
QString FolderFor(const ImportDrive& drive, const ImportsSetup& setup, const QString& dataFolder)
{
    const auto other = setup.Folders.find(drive.Share().Provider);
    return other == setup.Folders.end() ? dataFolder + '/' + drive.Folder : other->second;
}

ImportTask Keep(const ImportDrive& drive, const ShareImport& import, const QString& folder)
{
    import.Save(drive.Share(), folder);
    return ImportTask::Of(drive, import);
}

// Opens a stopped import again: reads its record, puts status and message back to those of a new
// import and keeps the rest. Reads and writes files, so it is for workers.
ImportTask QueueAgain(const ImportDrive& drive, const QString& id, const QString& folder)
{
    ShareImport import = ShareImport::Load(drive.Share(), folder + '/' + id + ".json");
    import.Status = ShareImport().Status;
    import.Message = ShareImport().Message;
    return Keep(drive, import, folder);
}

}

ImportQueue::ImportQueue(MainWindowState& state, const ImportDrive& drive, const ImportsSetup& setup)
    : m_state(state), m_drive(drive), m_clock(*setup.Time), m_folder(FolderFor(drive, setup, state.DataFolder))
{
    state.User.Left.Add(this, [this] { Follow(); });
    state.User.Changed.Add(this, [this] { Follow(); });
    state.Work.Add({.IsRunning = [this] { return m_current.has_value(); }});
}

template <class Value>
const Value& ImportQueue::Setting(Value AppSettings::* setting) const
{
    return m_state.Settings.*setting;
}

Task<> ImportQueue::Load()
{
    StoredImports stored = co_await OnWorker(this, &ReadImports, std::cref(m_drive), m_folder);
    m_tasks = {stored.Tasks.begin(), stored.Tasks.end()};
    // Next gives nothing before this is set, so no import starts while the list is incomplete.
    m_isLoaded = true;
    if (stored.HasUnreadable)
        m_state.NotifyFailure("部分分享任务记录无法读取，原有记录已保留。");
    Follow();
}

bool ImportQueue::IsConfigured() const
{
    const std::optional<AccountUser>& user = m_state.User.User();
    return user && Setting(m_drive.Owner) == user->Id && !Setting(m_drive.Binding).isEmpty();
}

bool ImportQueue::IsOn() const
{
    return IsConfigured() && Setting(m_drive.IsOn);
}

bool ImportQueue::CanContinue(const ImportTask& task) const
{
    // IsOn comes first: it is false without a user, so the user can be read after it. The binding
    // has to match as well, since an import made for an earlier drive must not go into the present
    // one.
    return IsOn() && task.Owner == m_state.User.User()->Id && task.BindingId == Setting(m_drive.Binding);
}

// The pointers lead into `m_tasks` and mustn't be kept beyond a change of the list.
std::vector<const ImportTask*> ImportQueue::Mine() const
{
    std::vector<const ImportTask*> mine;
    const std::optional<AccountUser>& user = m_state.User.User();
    for (const ImportTask& task : m_tasks) {
        if (user && task.Owner == user->Id)
            mine.push_back(&task);
    }
    return mine;
}

// Needs a signed-in user. The folders and the download setting are copied, so changing them later
// affects new imports only.
ShareImport ImportQueue::ImportOf(const ShareDiscovery& link) const
{
    return {.Owner = m_state.User.User()->Id,
            .BindingId = Setting(m_drive.Binding),
            .ShareId = link.ShareId,
            .ParentId = Setting(m_drive.Parent),
            .LocalRoot = Setting(m_drive.Local),
            .Download = Setting(m_drive.Downloads)};
}

// Returns whether the link brought anything new. For a known import, only a passcode can do that.
Task<bool> ImportQueue::Add(ShareDiscovery link)
{
    const ShareImport import = ImportOf(link);
    const auto known = std::ranges::find(m_tasks, import.Key(), &ImportTask::Key);
    if (known != m_tasks.end()) {
        if (!known->TakesPasscode || link.Passcode.isEmpty())
            co_return false;
        // An example: an open import holds no passcode and a link brings "ab12", so that is stored
        // and the answer is true. The same link again finds "ab12" already there and the answer is
        // false.
        if (!known->LacksPasscode || !known->IsStopped()) // it goes with the newest, be it at work already
            co_return known->IsOpen() && std::exchange(m_passcodes[known->Id], link.Passcode) != link.Passcode;
        co_await Requeue(known->Id, link.Passcode);
        co_return true;
    }
    // The record is written before the import enters the list, so a failed write leaves nothing in
    // the queue.
    const ImportTask task = co_await OnWorker(this, &Keep, std::cref(m_drive), import, m_folder);
    m_passcodes[task.Id] = link.Passcode;
    m_tasks.push_back(task);
    Follow();
    co_return true;
}

void ImportQueue::Continue(const QString& id, const QString& passcode)
{
    Spawn(this, [=, this]() -> Task<> {
        try {
            co_await Requeue(id, passcode);
        } catch (const std::exception&) {
            m_state.NotifyFailure(UserMessages::For(std::current_exception(), Operation));
        }
    });
}

Task<> ImportQueue::Requeue(QString id, QString passcode)
{
    // Stored before the check for a second click, so that a newer passcode counts even if that
    // click does nothing else.
    if (!passcode.isEmpty())
        m_passcodes[id] = passcode;
    if (!m_beingSaved.insert(id).second) // a second click: the import may be under way before its record is written
        co_return;
    std::exception_ptr failure;
    try {
        Take(co_await OnWorker(this, &QueueAgain, std::cref(m_drive), id, m_folder));
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // Done on failure too, or the import could never be continued again; and before Follow, as
    // Next skips whatever is being saved.
    m_beingSaved.erase(id);
    if (failure)
        std::rethrow_exception(failure);
    Follow();
}

// Can be called at any time: Work returns at once if it is already running, and a run is paused
// only if its import may no longer go on.
void ImportQueue::Follow()
{
    if (m_current && !CanContinue(*m_current))
        m_pause.request_stop();
    Spawn(this, Work());
    Changed();
}

void ImportQueue::Tell(const QString& text, NotificationKind kind)
{
    m_state.Notices.Show({.Text = text, .Kind = kind, .Action = [this] { TasksWanted(); }, .ActionText = "查看任务"});
}

// The first import in the order of the list that may run now. Null if there is none, before
// loading, and without a signed-in user.
const ImportTask* ImportQueue::Next() const
{
    const auto next = std::ranges::find_if(m_tasks, [this](const ImportTask& task) {
        return task.IsOpen() && CanContinue(task) && !m_beingSaved.contains(task.Id) && !m_resting.contains(task.Id);
    });
    return m_isLoaded && m_state.User.IsSignedIn() && next != m_tasks.end() ? &*next : nullptr;
}

Task<> ImportQueue::Work()
{
    if (std::exchange(m_isWorking, true))
        co_return;
    bool goesOn = true;
    // Next is asked anew after each run, since the list, the settings and the user may have
    // changed meanwhile.
    for (const ImportTask* next = Next(); next && goesOn; next = Next())
        goesOn = co_await Run(*next);
    m_isWorking = false;
}

// Takes the task by value, because the list may change while the worker is busy. Returns whether
// Work should go on with the next import.
Task<bool> ImportQueue::Run(ImportTask task)
{
    m_current = task;
    // A stop source can't be taken back once it was asked to stop, so each run gets a fresh one.
    m_pause = {};
    const StillMine mine(this, {m_pause.get_token()});
    const UserSession session = m_state.User.Session();
    const QString passcode = m_passcodes.try_emplace(task.Id, "").first->second; // not null: it is sent
    const std::shared_ptr<ImportRun> run = MakeRun(task, session);
    co_await OnWorker(this, &ImportRun::Run, run, mine.Stop());
    // Reset before the result is taken: progress still on its way from the worker is then dropped
    // and can't overwrite the final state.
    m_current.reset();
    Take(run->Task());
    // The run may have started with "" while Add stored "ab12" in the meantime. Then the import is
    // queued again without troubling the user; the empty argument leaves the stored passcode as it
    // is.
    if (run->Task().NeedsUser() && run->Task().LacksPasscode && m_passcodes[task.Id] != passcode) {
        Continue(task.Id, {}); // the right one may have come too late
        co_return true;
    }
    if (run->HasInspected())
        m_passcodes.erase(task.Id);
    // A run to be repeated keeps its entry in `m_tries`, so its patience carries over. Otherwise
    // the entry goes, and continuing the import later starts with a new one.
    if (run->NextTry())
        Spawn(this, Rest(task.Id, *run->NextTry()));
    else
        m_tries.erase(task.Id);
    co_return Conclude(*run, session.Last());
}

/// Lets an import rest between two tries. One worker waits for all of them: without a network, there may be hundreds.
Task<> ImportQueue::Rest(QString id, std::chrono::milliseconds pause)
{
    // Asked before the import is entered, so only the call that finds the list empty does the
    // waiting. The others enter their time and return.
    const bool isFirst = m_resting.empty();
    m_resting[id] = m_clock.Uptime() + pause;
    while (isFirst && !m_resting.empty()) {
        co_await OnWorker(this, &Clock::Wait, &m_clock, 1s);
        // Looks about once a second, so a pause of 2500 ms ends at about the third look.
        std::erase_if(m_resting, [now = m_clock.Uptime()](const auto& rest) { return rest.second <= now; });
        Spawn(this, Work());
    }
}

std::shared_ptr<ImportRun> ImportQueue::MakeRun(const ImportTask& task, const CurrentSession& session)
{
    std::shared_ptr<Patience>& tries = m_tries[task.Id];
    if (!tries)
        tries = std::make_shared<Patience>(m_state.Patience);
    return std::make_shared<ImportRun>(
        ImportRun::Setup{.Drive = m_drive,
                         .Client = m_state.AccountClient,
                         .Session = session,
                         .Folder = m_folder,
                         .Passcode = m_passcodes[task.Id],
                         .Pause = m_pause.get_token(),
                         .Tries = tries,
                         .Changed = ToUiThread(this,
                                               [this, id = task.Id](const ImportTask& now) {
                                                   if (m_current && m_current->Id == id)
                                                       Take(now);
                                               }),
                         .Time = m_clock},
        task);
}

// Tells the user how a run ended. A paused run and one that will be tried again pass silently.
bool ImportQueue::Conclude(const ImportRun& run, const QString& session)
{
    const std::exception_ptr& failure = run.Failure();
    const ImportTask& task = run.Task();
    if (!failure) {
        m_state.Notices.Show({.Text = task.Message, .Kind = NotificationKind::Success});
        Saved();
    } else if (task.NeedsUser()) {
        Tell(task.Message, NotificationKind::Error);
        // CanContinue makes sure that the import belongs to the binding now set; an older import
        // mustn't switch off a drive that was set up since.
        if (RefusalCode(failure) == m_drive.ErrorCodes + QString("BINDING_CHANGED") && CanContinue(task))
            SwitchOff();
    } else if (!m_pause.stop_requested() && !run.NextTry()) {
        // False ends the loop in Work, which could otherwise pick the same import again at once.
        return m_state.User.EndIfRefused(failure, session); // otherwise the client has been closed
    }
    return true;
}

/// Switches the imports off: the user has another drive now, and nobody knows where they want to have shares there.
void ImportQueue::SwitchOff()
{
    SettingsAction(m_state, [this] {
        m_state.ChangeSettings([this](AppSettings& settings) {
            settings.*m_drive.IsOn = false;
            // With an empty binding the queue counts as not configured, so DriveImports::Toggle
            // leads through the setup again instead of just switching on.
            settings.*m_drive.Binding = "";
        });
    });
    Changed();
}

// Replaces the task with the same id. An unknown id or an unchanged task raises no events.
void ImportQueue::Take(const ImportTask& task)
{
    const auto known = std::ranges::find(m_tasks, task.Id, &ImportTask::Id);
    if (known == m_tasks.end() || *known == task)
        return;
    *known = task;
    Changed();
    Advanced(task);
}

}
