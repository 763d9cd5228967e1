#pragma once

#include "core/pipelines/submissions/SubmissionRun.h"

namespace Quillmere {

/// One user's list of files for the library: at most 100, kept in a file, so that a restart finds it as it was. Safe to
/// use from any thread. What changes the list waits for the disk; looking at it doesn't.
class SubmissionQueue
{
public:
    /// `folder` has a file for each user. `cacheFolder` is where drive files pass through. `changed` is called after
    /// each change, on the thread that made it.
    SubmissionQueue(const QString& userId, const QString& folder, const QString& cacheFolder,
                    std::function<void()> changed, const Clock& clock = SystemClock);

    /// Changes the folder that drive files pass through. What waits is fetched there; its copies in the last folder go.
    /// Not to be called during a run.
    void UseCache(const QString& cacheFolder);

    /// Copies of the items.
    std::vector<SubmissionQueueItem> Items() const { return m_items.All(); }
    bool IsRunning() const { return m_isRunning; }
    /// Whether the file differs from the list, because it couldn't be read or saved.
    bool PersistenceFailed() const { return m_items.PersistenceFailed(); }

    // Both return what the user is told. What can't be submitted, or is in the list already, is left out; when finished
    // files stand in the way, that is said.

    QString Add(const QStringList& paths, const QString& title = {}, const QString& documentNo = {});
    /// Refused during a run.
    QString AddCloud(const std::vector<CloudFile>& files);

    /// Cancels an item. What the service has of it stays there.
    void Cancel(const QUuid& id);
    void RemoveFinished();

    /// The ids of the submissions whose files the service has: it is asked for their statuses.
    std::vector<QUuid> TrackedSubmissionIds() const;
    void ApplyServerStatuses(const List<SubmissionStatusSnapshot>& snapshots);

    /// Submits what waits, was paused or has failed; each item tells what became of it. Returns at once when another
    /// run is under way. Throws `Cancelled` when the run was paused, and the service's refusal when the user has to
    /// sign in again: what was under way is paused then, too.
    void Run(const DocumentSubmissions& library, const SubmissionOrder& order, std::stop_token stop);

private:
    using IsKnown = bool (*)(const SubmissionQueueItem& known, const SubmissionQueueItem& added);
    struct Addition
    {
        int Count = 0;
        QString Obstacle; // that the user can remove
    };
    /// Adds the items that aren't in the list yet, as far as there is room.
    Addition Add(std::vector<SubmissionQueueItem> items, IsKnown isKnown);
    std::vector<SubmissionQueueItem> Select(const SubmissionOrder& order);

    const QString m_userKey;
    std::atomic<std::shared_ptr<const UserSubmissionCache>> m_cache;
    const Clock& m_clock;
    SubmissionItems m_items;
    SubmissionRun::Stops m_cancellations;
    std::atomic<bool> m_isRunning = false;
};

}
