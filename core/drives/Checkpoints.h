#pragma once

#include "core/drives/DownloadSource.h"
#include "core/service/HashedFile.h"

#include <future>

namespace Quillmere {

/// Records beside a partial file what it holds, so that the next download can trust it. A checkpoint never covers a
/// byte that isn't on the disk. For the owner of the file's lock only.
class Checkpoints
{
public:
    Checkpoints(const DownloadSource& source, HashedFile& file);

    /// The checkpoint that the last owner has left, or nothing.
    std::optional<PartialContent> Read() const;

    /// Every 4 MiB, begins to bring the growing file to the disk, and then its checkpoint, beside the transfer. Waits
    /// when the disk falls 8 MiB behind. To be called before each block is appended.
    void KeepUp();
    /// Returns when all of the file is on the disk.
    void Flush();
    /// Keeps what has come when a download ends early. Never throws: the download has a failure to tell already.
    void SaveRest() noexcept;
    /// Records a complete file that keeps its partial name, unless it is so short that fetching it again is quicker.
    void SaveWhole() noexcept;
    void Remove() const;

    /// Marks what comes from now on as doubtful: it may not be the file, and is dropped unless it is accepted.
    void Doubt() { m_proven = Current(); }
    void Accept() { m_proven.reset(); }

private:
    bool IsWriting() const;
    void Await();
    PartialContent Current() const { return {m_file.Size(), m_file.Sha256()}; }
    QByteArray Content() const { return m_source.WriteCheckpoint(m_proven.value_or(Current())); }
    void Save(const QByteArray& content) const;

    const DownloadSource& m_source;
    HashedFile& m_file;
    const QString m_path;
    std::optional<PartialContent> m_proven; // while what follows is in doubt
    qint64 m_begun = 0;                     // so much is on its way to the disk
    /// Keeps a failure for all who wait: a disk that has lost something tells it once, and calls the next flush a
    /// success. Last, because its end waits for the writer.
    std::shared_future<void> m_writing;
};

}
