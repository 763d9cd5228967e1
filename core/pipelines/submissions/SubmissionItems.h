#pragma once

#include "core/pipelines/submissions/SubmissionQueueItem.h"

#include <atomic>
#include <functional>
#include <mutex>

namespace Quillmere {

using SubmissionList = std::vector<SubmissionQueueItem>;

/// The items of a submission queue, in memory and in its file. Safe to use from any thread. Who looks at them never
/// waits for the disk.
class SubmissionItems
{
public:
    static constexpr size_t Most = 100;

    /// Reads the file. A damaged one is moved aside. `changed` is called after each change, on the thread that made it.
    SubmissionItems(const QString& path, std::function<void()> changed);

    SubmissionList All() const;

    /// Works on the items while nobody else does, and saves them when `change` returns true.
    void Change(const std::function<bool(SubmissionList& items)>& change);
    /// Changes one in memory alone: how far it is needn't be known after a restart. One that has gone is left out.
    void Show(const QUuid& id, const std::function<void(SubmissionQueueItem& item)>& change);

    /// The file isn't what the items are.
    bool PersistenceFailed() const { return m_persistenceFailed; }

private:
    SubmissionList Load();
    void MoveAside();
    void Save(const SubmissionList& items);

    const QString m_path;
    const std::function<void()> m_changed;
    std::atomic<bool> m_persistenceFailed = false;
    bool m_isLocked = false; // the file could be neither read nor moved aside, and nobody may write over it

    std::mutex m_saving; // taken first: who changes the items also saves them
    mutable std::mutex m_mutex;
    SubmissionList m_items;
};

/// Null when it has gone.
SubmissionQueueItem* FindItem(SubmissionList& items, const QUuid& id);

}
