#include "platform/Mounts.h"

#include "base/Errors.h"

#include <QByteArrayList>
#include <QFile>

#include <cerrno>

namespace Quillmere {

namespace {

/// Undoes the system's escapes: it writes blanks, line breaks and backslashes as octal numbers, a blank as "\040".
std::string Unescaped(const QByteArray& text)
{
    std::string result;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool isEscaped = text[i] == '\\' && i + 3 < text.size();
        result += isEscaped ? char(text.mid(i + 1, 3).toInt(nullptr, 8)) : text[i];
        i += isEscaped ? 3 : 0;
    }
    return result;
}

/// Whether the files may lie on another machine. Whatever a program provides may, except "fuseblk", which is a disk.
bool IsRemote(const QByteArray& type)
{
    static const QByteArrayList remote{"9p",  "afs",  "autofs", "ceph",  "cifs",  "coda",    "fuse",
                                       "nfs", "nfs4", "smb3",   "smbfs", "ncpfs", "virtiofs"};
    return remote.contains(type) || type.startsWith("fuse.");
}

}

std::vector<Mount> Mounts()
{
    QFile table("/proc/self/mountinfo");
    if (!table.open(QIODevice::ReadOnly))
        ThrowSystemError(errno, table.fileName());
    std::vector<Mount> mounts;
    // 36 35 98:0 /mnt1 /mnt2 rw,noatime master:1 - ext3 /dev/root rw
    for (const QByteArray& line : table.readAll().split('\n')) {
        const QByteArrayList fields = line.split(' ');
        const qsizetype end = fields.indexOf("-");
        if (end > 4 && end + 1 < fields.size())
            mounts.push_back({Unescaped(fields[4]), fields[0].toInt(), IsRemote(fields[end + 1])});
    }
    return mounts;
}

}
