#pragma once

#include "platform/FileStamp.h"

#include <map>

namespace Quillmere {

/// Digests of files. As long as a file stays as it is, it is read only once.
class FileDigests
{
public:
    /// 64 hexadecimal digits.
    QString Sha256(const QString& path);

private:
    std::map<FileStamp, QString> m_known;
};

}
