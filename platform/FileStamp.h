#pragma once

#include <QString>

#include <compare>

namespace Quillmere {

/// What tells one file from all others, and its content from any that it had before. Its name has no part in it.
struct FileStamp
{
    quint64 Device = 0;
    quint64 Inode = 0;
    qint64 Size = 0;
    qint64 Written = 0; // ns since 1970
    qint64 Changed = 0; // likewise; no program can set this time

    /// Whatever isn't a file is `ErrorKind::Io`, a link too.
    static FileStamp Of(const QString& path);

    friend auto operator<=>(const FileStamp&, const FileStamp&) = default;
};

}
