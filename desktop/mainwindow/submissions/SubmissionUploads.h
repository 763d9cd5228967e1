#pragma once

#include "core/pipelines/submissions/SubmissionQueue.h"
#include "ui/Tasks.h"

namespace Quillmere {

struct MainWindowState;
class Window;

/// What the user hands over, from the disk or from a drive.
struct FilesToSubmit
{
    QStringList Paths = {};
    /// Title and number of the library's document that the paths belong to, if there is one.
    QString Title = {};
    QString DocumentNo = {};
    std::vector<CloudFile> InDrive = {};

    bool IsEmpty() const { return Paths.isEmpty() && InDrive.empty(); }
};

/// Lets the user pick files of the kinds that the library takes.
Task<QStringList> PickFilesToSubmit(Window* owner, QString title);

/// The signed-in user's queue of files for the library, and its run. The run needs no window. It pauses when the user
/// leaves, and goes on by itself when only their session has expired and they are back.
class SubmissionUploads : public QObject
{
public:
    /// `folder` holds the queues of all users.
    SubmissionUploads(MainWindowState& state, const QString& folder);

    /// Reads the user's queue; to be awaited before all else, by one at a time. False while that of the user before is
    /// still at work.
    Task<bool> Open();

    std::vector<SubmissionQueueItem> Items() const { return m_queue->Items(); }
    /// Whether the queue couldn't be read or saved.
    bool HasSavingFailed() const { return m_queue->PersistenceFailed(); }
    Observable<bool> IsRunning = false;
    /// Whether the queue runs, and the user has neither paused it nor left.
    bool IsWanted() const { return IsRunning && !m_pause.stop_requested(); }

    /// Adds files. Returns what the user is told. Not to be called during a run.
    Task<QString> Add(FilesToSubmit files);
    void Cancel(const QUuid& item);
    void RemoveFinished();

    /// Submits all that waits, was paused or has failed, or one such item. A user who has to sign in first is asked to.
    void Start(const std::optional<QUuid>& only = {});
    void Pause() { m_pause.request_stop(); }

    /// Asks the service what has become of the queue's submissions.
    Task<> ReadStatuses();
    void Take(const List<SubmissionStatusSnapshot>& statuses);

    /// The queue has changed. Fires at most every 50 ms, however many changes there are.
    Event<> Changed;
    /// The run is over, or paused. The text says why it couldn't begin; it is empty otherwise.
    Event<const QString&> Ended;

private:
    using Queue = std::shared_ptr<SubmissionQueue>;

    std::function<void()> MakeTeller();
    void Change(std::function<void(SubmissionQueue& queue)> change);
    Task<> Run(std::optional<QUuid> only);
    Task<> Submit(SubmissionOrder order);
    void GoOnWithNewSession(const std::optional<QUuid>& only);

    MainWindowState& m_state;
    const QString m_folder;
    QString m_user; // whose queue it is, by id
    Queue m_queue;
    std::stop_source m_pause;
    std::function<void()> m_goOn; // when the user is back
};

}
