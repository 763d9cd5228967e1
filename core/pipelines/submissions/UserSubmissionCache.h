#pragma once

#include "core/pipelines/submissions/SubmissionQueueItem.h"

namespace Quillmere {

/// Where the drive files of one user's queue have their local copies.
class UserSubmissionCache
{
public:
    /// There must be no link on the way to `cacheFolder`.
    UserSubmissionCache(const QString& cacheFolder, const QString& userKey);

    /// The folder that all users share.
    const QString& Root() const { return m_root; }
    QString CloudPath(const CloudFile& file) const;
    /// Whether the item is a drive's file that can be submitted, with its copy where it belongs.
    bool Accepts(const SubmissionQueueItem& item) const;
    /// Gives waiting drive files their places here: the user may have chosen another folder since they were added.
    /// Returns the copies that are left in the earlier folder.
    std::vector<QString> TakeOver(std::vector<SubmissionQueueItem>& items) const;
    /// Deletes the copy, if there is one.
    void CleanupCloud(const SubmissionQueueItem& item) const;

private:
    const QString m_root;
    const QString m_folder;
};

}
