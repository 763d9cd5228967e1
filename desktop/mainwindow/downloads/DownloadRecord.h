#pragma once

#include "base/Records.h"
#include "core/service/CloudFiles.h"

#include <stop_token>

class QDateTime;

namespace Quillmere {

struct FileVersion;

/// A file on its way to the disk: a document's, or one from the user's drives. It is kept in "download.json" until it
/// is complete or cancelled, so that the download outlives the program. The download of a folder doesn't: it begins
/// anew each time.
struct DownloadRecord
{
    QUuid Document; // or the drive's id of the file or folder
    QUuid Version;
    QString Target; // where the file will be; until then it grows in a partial one beside it
    QString Name;   // as the library or the drive has it
    qint64 Size = 0;
    QString Sha256;
    QString Drive = ""; // "baidu" or "quark"; empty for documents of the library
    QString User = "";  // whose drive it is, by id
    bool IsFolder = false;

    RECORD(DownloadRecord, Document, Version, Target, Name, Size, Sha256, Drive, User, IsFolder)

    // What is to be downloaded, still without a place on the disk.

    static DownloadRecord Of(const QUuid& document, const FileVersion& version);
    static DownloadRecord Of(const CloudFile& file, const QString& user);

    /// The same with a new name in the folder. Throws when the name of a drive's folder can't be one here.
    DownloadRecord In(const QString& folder, const QDateTime& now) const;

    bool IsInDrive() const { return !Drive.isEmpty(); }
    /// The file as the drive knows it.
    CloudFile InDrive() const;
    /// Whether both are the same file, wherever it is saved.
    bool IsSameFile(const DownloadRecord& other) const;
    /// Whether it can be paused, and goes on where it ended.
    bool GoesOn() const { return !IsFolder && Drive != "baidu"; }

    /// The record's path in the program's data folder.
    static QString Filename(const QString& dataFolder) { return dataFolder + "/download.json"; }
    /// Nothing when there is none, or none that can be read.
    static std::optional<DownloadRecord> Load(const QString& path);

    /// Where the download goes on with what there is of the same file: at the path of `former` or, when another file
    /// stands there, beside it under this record's name. When it can't be moved, or there is nothing and the folder is
    /// another, the download begins anew. Moves nothing once nobody waits for the answer.
    DownloadRecord GoOnFrom(const DownloadRecord& former, std::stop_token stop = {}) const;
    /// Saves the record, unless it is a folder's. When that fails, the download just doesn't outlive the program.
    void Keep(const QString& path) const;
    /// Deletes what there is of the file. Of a folder, all that is complete stays.
    void Forget() const;

    /// Whether the whole file is in its place. Its size has to fit: another one may have taken the name meanwhile.
    bool IsComplete() const;
    QString PartialPath() const;
    qint64 DownloadedBytes() const;

private:
    void TakeOver(const DownloadRecord& former) const;
    /// The partial file, and the files that describe it.
    QStringList PartialPaths() const;
};

}
