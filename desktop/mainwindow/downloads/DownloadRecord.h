#pragma once

#include "base/Records.h"

class QDateTime;

namespace Quillmere {

struct FileVersion;

/// A document's file on its way to the disk. It is kept in "download.json" until it is complete or cancelled, so that
/// the download outlives the program.
struct DownloadRecord
{
    QUuid Document;
    QUuid Version;
    QString Target; // where the file will be; until then it grows in a partial one beside it
    QString Name;   // as the library has it
    qint64 Size = 0;
    QString Sha256;

    RECORD(DownloadRecord, Document, Version, Target, Name, Size, Sha256)

    /// With a name of its own in the folder.
    static DownloadRecord New(const QUuid& document, const FileVersion& version, const QString& folder,
                              const QDateTime& now);

    /// In the program's data folder.
    static QString Filename(const QString& dataFolder) { return dataFolder + "/download.json"; }
    /// Nothing when there is none, or none that can be read.
    static std::optional<DownloadRecord> Load(const QString& path);

    /// Takes over what there is of the same file under its former name. When that fails, the download begins anew.
    void GoOnFrom(const DownloadRecord& former) const;
    /// When that fails, the download just doesn't outlive the program.
    void Keep(const QString& path) const;
    /// Also deletes what there is of the file.
    void Forget(const QString& path) const;

    /// Another file may have taken the name meanwhile.
    bool IsComplete() const;
    QString PartialPath() const { return Target + ".part"; }
    qint64 DownloadedBytes() const;
};

}
