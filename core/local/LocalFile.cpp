/*
 * Turns what the disk says about a path into a `LocalFile`, and lists a folder as such records.
 * `ReadFolder` passes each readable name to `ReadEntry`, which takes folders itself and leaves the
 * rest to `ReadFile`, so lists and single lookups follow the same rules.
 */
#include "core/local/LocalFile.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "core/local/FileNames.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <filesystem>

namespace Quillmere {

namespace {

LocalFile EntryOf(const QFileInfo& info)
{
    const std::chrono::milliseconds modified(info.lastModified().toMSecsSinceEpoch());
    return {info.filePath(), info.isDir() ? 0 : info.size(), DateTime::FromUnixTime(modified), info.isDir()};
}

}

QString LocalFile::Name() const
{
    return Path.sliced(Path.lastIndexOf('/') + 1);
}

QString LocalFile::Folder() const
{
    return QFileInfo(Path).path();
}

QString LocalFile::Extension() const
{
    return IsDirectory ? QString() : Quillmere::Extension(Path).mid(1).toUpper();
}

QString LocalFile::Kind() const
{
    return KindOf(Path, IsDirectory);
}

std::optional<LocalFile> LocalFile::ReadFile(const QString& path)
{
    const QFileInfo info(path);
    // `isFile` follows links, so a link to a file would pass without the first test.
    const bool isListed = !info.isSymLink() && info.isFile() && !path.endsWith(".part", Qt::CaseInsensitive);
    return isListed ? std::optional(EntryOf(info)) : std::nullopt;
}

std::optional<LocalFile> LocalFile::ReadEntry(const QString& path)
{
    const QFileInfo info(path);
    if (info.isHidden())
        return {};
    // A link to a folder falls through to `ReadFile`, which refuses it.
    return info.isDir() && !info.isSymLink() ? EntryOf(info) : ReadFile(path);
}

FolderContent ReadFolder(const QString& path, const std::stop_token& stop)
{
    FolderContent content;
    std::error_code error;
    // Qt's own lists leave out names that are no text.
    std::filesystem::directory_iterator entry(QFile::encodeName(path).toStdString(), error);
    // A failed `increment` also ends the loop, hence the look at `error` behind it: a listing that
    // broke off must not pass for a whole one.
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        ThrowIfCancelled(stop);
        const QByteArray name = QByteArray::fromStdString(entry->path());
        const QString text = QFile::decodeName(name);
        // A name that changes on its way to text and back could not be opened again by that text,
        // so it is only counted.
        if (QFile::encodeName(text) != name)
            content.UnreadableNames++;
        else if (const std::optional<LocalFile> file = LocalFile::ReadEntry(text))
            content.Entries.push_back(*file);
    }
    if (error)
        ThrowSystemError(error.value(), path);
    return content;
}

}
