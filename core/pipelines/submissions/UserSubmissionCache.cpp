/*
 * Gives each drive file a path of its own, built from the user's key, the provider, the file's id
 * and its name. The other methods compare an item's path with that one, so `CleanupCloud` leaves a
 * file alone that lies anywhere else.
 */
#include "core/pipelines/submissions/UserSubmissionCache.h"

#include "core/pipelines/submissions/SubmissionCache.h"
#include "platform/Folders.h"

namespace Quillmere {

UserSubmissionCache::UserSubmissionCache(const QString& cacheFolder, const QString& userKey)
    : m_root(cacheFolder + "/.Tarvane投稿缓存"), m_folder(m_root + "/" + userKey)
{
}

QString UserSubmissionCache::CloudPath(const CloudFile& file) const
{
    return m_folder + "/" + file.Provider + "-" + file.Id.toString(QUuid::Id128) + "/" + CachedName(file.Name);
}

bool UserSubmissionCache::Accepts(const SubmissionQueueItem& item) const
{
    return item.CloudSource && CanSubmitCloudFile(*item.CloudSource) &&
           IsSamePath(item.Path, CloudPath(*item.CloudSource));
}

std::vector<QString> UserSubmissionCache::TakeOver(std::vector<SubmissionQueueItem>& items) const
{
    std::vector<QString> copies;
    for (SubmissionQueueItem& item : items) {
        if (!item.CloudSource || item.IsFinished() || IsSamePath(item.Path, CloudPath(*item.CloudSource)))
            continue;
        const QString before = std::exchange(item.Path, CloudPath(*item.CloudSource));
        // Compares the part from the cache folder's own name on. With the root under "D:/new", a
        // copy under "D:/old" is listed if the rest of its path is the same; other earlier paths
        // are replaced but not listed.
        if (before.endsWith(item.Path.sliced(m_root.lastIndexOf('/'))))
            copies.push_back(before);
    }
    return copies;
}

void UserSubmissionCache::CleanupCloud(const SubmissionQueueItem& item) const
{
    if (Accepts(item))
        DeleteCloudSubmissionPayload(item.Path);
}

}
