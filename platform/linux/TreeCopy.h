#pragma once

#include "platform/FileTransfers.h"
#include "platform/linux/Places.h"

#include <memory>

namespace Quillmere {

/// What was copied from where, so that exactly that can be deleted afterwards.
struct CopiedEntry
{
    QByteArray Name;
    ino_t Id = 0;
    off_t Size = 0;
    std::pair<time_t, long> Modified = {};
    bool IsFolder = false;
    std::vector<CopiedEntry> Inner = {};
};

/// Copies files, and folders with all that is in them. Links stay links, and files with holes keep these. Times,
/// permissions and what other programs have noted stay where the disk can keep them.
class TreeCopy
{
public:
    /// With `isFlushed`, the caller waits for the disk at the end: what is copied doesn't get far ahead of it then.
    TreeCopy(FileProgress& progress, std::stop_token stop, bool isFlushed)
        : m_progress(progress), m_stop(std::move(stop)), m_isFlushed(isFlushed)
    {
    }

    /// Adds up what there is to do. A pipe, socket or device is an error.
    void Measure(const Place& place);

    /// The target must be free; the caller removes what a failure leaves there.
    CopiedEntry Copy(const Place& from, const Place& to);

private:
    void CopyFile(const Place& from, const Place& to, CopiedEntry& copied);
    void CopyFolder(const Place& from, const Place& to, CopiedEntry& copied);
    static void CopyLink(const Place& from, const Place& to, const struct stat& status);
    void CopyContent(const OpenPlace& source, const OpenPlace& target);
    size_t SkipHole(const OpenPlace& source, const OpenPlace& target);
    size_t CopyBytes(const OpenPlace& source, const OpenPlace& target, size_t most);

    static constexpr size_t BufferSize = 128 * 1024;

    FileProgress& m_progress;
    const std::stop_token m_stop;
    const bool m_isFlushed;
    const std::unique_ptr<char[]> m_buffer = std::make_unique<char[]>(BufferSize);
};

/// Deletes what was copied if it is still the same. Returns the name of something that stays, or none.
QString RemoveCopied(const Place& place, const CopiedEntry& copied);

}
