#pragma once

#include <QByteArray>
#include <QString>

namespace Quillmere {

/// The longest name that most file systems allow, in bytes of UTF-8.
constexpr qsizetype LongestNameBytes = 255;

/// Reads a whole file. More than `limit` bytes are `ErrorKind::InvalidData`. What isn't a file, a pipe or device for
/// example, is refused, because reading it may never end.
QByteArray ReadFile(const QString& path, qint64 limit = 64 * 1024 * 1024);

/// Replaces the file, or makes it, so that a crash leaves either the old content or the new. The new one is on the disk
/// when this returns, before whatever is written or moved later.
void ReplaceFile(const QString& path, const QByteArray& content);

/// Makes a file, which is on the disk when this returns. A taken name is `ErrorKind::AlreadyExists`, and that file
/// stays as it is.
void MakeFile(const QString& path, const QByteArray& content, bool isProgram = false);

/// Returns when the names in the folder are on the disk. Best effort: some file systems can't flush folders.
void FlushFolder(const QString& folder);

/// Makes the folder and those above it, where they are missing.
void MakeFolder(const QString& path);
/// The same for the folder that the file lies in.
void MakeFolderOf(const QString& path);

/// The extension with its dot, such as ".pdf". Empty when the path's last name has no dot, or ends with one. Both
/// slashes separate names, because some paths come from other systems.
QString Extension(const QString& path);

/// Shortens `name` so that it fits a file system's limit together with `room` more bytes, and `units` UTF-16 units. The
/// extension stays.
QString FitFileName(const QString& name, qsizetype room = 0, qsizetype units = LongestNameBytes);

}
