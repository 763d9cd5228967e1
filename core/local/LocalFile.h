#pragma once

#include "base/Records.h"

#include <stop_token>

namespace Quillmere {

/// A file or folder on the user's own disk.
struct LocalFile
{
    QString Path;
    qint64 Size = 0; // of a file, in bytes
    DateTime ModifiedUtc;
    bool IsDirectory = false;

    QString Name() const;
    QString Folder() const;
    /// "PDF"; empty for a folder, or without one.
    QString Extension() const;
    /// For display: "文件夹", "PDF 文件" …
    QString Kind() const;

    // Both give nothing for missing files, and what lists leave out: links, devices, unfinished downloads (".part").

    /// Reads a file, also a hidden one.
    static std::optional<LocalFile> ReadFile(const QString& path);
    /// Reads a file or folder that isn't hidden.
    static std::optional<LocalFile> ReadEntry(const QString& path);

    RECORD(LocalFile, Path, Size, ModifiedUtc, IsDirectory, Computed(&LocalFile::Name), Computed(&LocalFile::Folder),
           Computed(&LocalFile::Extension), Computed(&LocalFile::Kind))
};

struct FolderContent
{
    std::vector<LocalFile> Entries; // in no order
    int UnreadableNames = 0;        // that are no text, as old archives leave them; the folder isn't empty then
};

/// What lies in the folder itself.
FolderContent ReadFolder(const QString& path, const std::stop_token& stop);

}
