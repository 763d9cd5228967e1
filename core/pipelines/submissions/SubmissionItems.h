#pragma once

#include "core/pipelines/submissions/SubmissionQueueItem.h"

#include <atomic>
#include <functional>
#include <mutex>

namespace Quillmere {

using SubmissionList = std::vector<SubmissionQueueItem>;

/// The items of a submission queue, in memory and in its file. Safe to use from any thread. Looking at them never waits
/// for the disk.
class SubmissionItems
{
public:
    static constexpr size_t Most = 100;

    /// Reads the file. A damaged one is moved aside. `changed` is called after each change, on the thread that made it.
    SubmissionItems(const QString& path, std::function<void()> changed);

    SubmissionList All() const;

    /// Works on the items while nobody else does, and saves them when `change` returns true.
    void Change(const std::function<bool(SubmissionList& items)>& change);
    /// Changes an item in memory alone: how far it is needn't be known after a restart. One that has gone is left out.
    void Show(const QUuid& id, const std::function<void(SubmissionQueueItem& item)>& change);

    /// Whether the file differs from the items, because it couldn't be read or saved.
    bool PersistenceFailed() const { return m_persistenceFailed; }

private:
    SubmissionList Load();
    void MoveAside();
    void Save(const SubmissionList& items);

    const QString m_path;
    const std::function<void()> m_changed;
    std::atomic<bool> m_persistenceFailed = false;
    bool m_isLocked = false; // nobody may write over the file: it couldn't be read or, damaged, moved aside

    std::mutex m_saving; // taken first, by whoever changes the items and saves them
    mutable std::mutex m_mutex;
    SubmissionList m_items;
};

/// The item with this id; null when it has gone.
SubmissionQueueItem* FindItem(SubmissionList& items, const QUuid& id);

}
