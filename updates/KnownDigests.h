#pragma once

#include "platform/FileStamp.h"

#include <QStringList>

#include <map>
#include <mutex>
#include <optional>

namespace Quillmere {

/// Digests of files. As long as a file stays as it is, it is read only once. For several threads.
class KnownDigests
{
public:
    /// The digest as 64 hexadecimal digits.
    QString Sha256(const QString& path);

    /// Reads some files at once, which is faster than one after the other. Asking for a digest then tells what failed.
    void ReadAhead(const QStringList& paths);

private:
    std::optional<QString> Find(const FileStamp& stamp);

    std::mutex m_mutex;
    std::map<FileStamp, QString> m_known;
};

}
