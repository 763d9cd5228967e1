#pragma once

#include "base/Records.h"
#include "platform/FileTransfers.h"

#include <atomic>
#include <functional>
#include <mutex>

namespace Quillmere {

/// What is noted about a file or folder of the user's.
struct LocalFileMetadata
{
    QString Path = "";
    QString Tags = "";
    QString Notes = "";
    std::optional<DateTime> LastOpenedUtc; // through the program
    std::optional<QUuid> DocumentId;       // of the library, if the file was downloaded there
    std::optional<QUuid> VersionId;
    QString Sha256;

    RECORD(LocalFileMetadata, Path, Tags, Notes, LastOpenedUtc, DocumentId, VersionId, Sha256)
};

/// The content of "library.json".
struct LocalLibraryData
{
    int Schema = 1;
    List<QString> Roots = List<QString>::Empty();
    List<LocalFileMetadata> Files = List<LocalFileMetadata>::Empty();

    RECORD(LocalLibraryData, Schema, Roots, Files)
};

/// The folders that the user added to the program, called roots, and what is noted about the files in them. Work on
/// the user's files goes through here, so that it stays within the roots and the notes go with the files.
///
/// For any thread but the UI's: every call may wait for a disk. Several programs can share the record. Failures carry
/// messages for the user.
class LocalLibraryStore
{
public:
    /// What the user is told of a folder that isn't there.
    static constexpr char FolderIsMissing[] = "文件夹不存在或已移动，或所在磁盘暂时不可用。";

    /// Reads the record in `folder`. One that is damaged, or of a newer program, is refused and stays as it is.
    explicit LocalLibraryStore(const QString& folder);

    /// The roots, none of which lies in another.
    List<QString> Roots() const { return Current().Roots; }
    bool IsRoot(const QString& path) const;
    /// Whether the path is a root, or lies in one.
    bool Contains(const QString& path) const;
    /// Adds a root. Roots in the folder become part of it. Nothing changes for a folder that lies in a root.
    void AddRoot(const QString& folder);
    /// Takes a root off the list. The files stay, and so do the notes on them.
    void RemoveRoot(const QString& folder);

    List<LocalFileMetadata> TrackedFiles() const { return Current().Files; }
    /// The notes on a file; nothing but its path if there are none.
    LocalFileMetadata Metadata(const QString& path) const;
    /// Changes the notes on a file. `change` gets them as they are at that moment, and sets only what it means to.
    void Update(const QString& path, const std::function<void(LocalFileMetadata&)>& change);
    /// Notes which document a downloaded file is. The file's folder becomes a root, unless it lies in one.
    void TrackDownload(const QString& path, const QUuid& documentId, const QUuid& versionId, const QString& sha256);

    /// Moves within the roots. Nothing is replaced. A folder can't change to another disk this way.
    void Move(const QString& source, const QString& target, const std::stop_token& stop);
    /// Returns the new path.
    QString Rename(const QString& path, const QString& name);
    /// Returns its path.
    QString NewFolder(const QString& parent, const QString& name);
    /// Does the same as `TransferFiles`, and gives the sources' notes to the targets. A kill during a move leaves them
    /// in both places.
    void Transfer(const std::vector<LocalTransfer>& items, FileProgress& progress, const std::stop_token& stop);

    // These throw unless the path lies in a root, exists and leads over no link.
    void ValidateEntry(const QString& path) const;
    void ValidateFile(const QString& path) const;
    void ValidateDirectory(const QString& path) const;

private:
    /// Reads the record anew if another program seems to have changed it, or to be sure.
    LocalLibraryData Current(bool surely = false) const;
    /// Changes the record, and saves it if `change` returns true.
    void Change(const std::function<bool(LocalLibraryData&)>& change);

    /// Runs `work`, and lets the notes on the items go with them, however far it gets. Notes on files that had their
    /// new names before are dropped.
    void KeepNotes(const std::vector<LocalTransfer>& items, FileProgress& progress, const std::function<void()>& work);
    void DropWrongNotes(const std::vector<LocalTransfer>& items, int arrived,
                        const std::vector<LocalFileMetadata>& copies) noexcept;

    const QString m_path;
    std::atomic<bool> m_hasWritten = false;
    mutable std::mutex m_mutex;
    mutable LocalLibraryData m_data; // as last read
    mutable std::pair<qint64, qint64> m_version;
};

}
