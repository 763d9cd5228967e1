#pragma once

#include <QFile>
#include <QString>

#include <fcntl.h>
#include <sys/mount.h>
#include <unistd.h>

namespace Quillmere {

/// A network drive that never answers: whoever touches its folder hangs until it is gone.
class HangingDrive
{
public:
    explicit HangingDrive(const QString& folder)
        : m_folder(QFile::encodeName(folder)), m_server(::open("/dev/fuse", O_RDWR | O_CLOEXEC))
    {
        const QByteArray options = "fd=" + QByteArray::number(m_server) + ",rootmode=40000,user_id=0,group_id=0";
        m_isMounted = ::mount("drive", m_folder, "fuse", MS_NOSUID | MS_NODEV, options.constData()) == 0;
    }
    ~HangingDrive() { End(); }
    HangingDrive(const HangingDrive&) = delete;

    /// False where a test may not mount anything.
    bool IsMounted() const { return m_isMounted; }

    /// Whoever hangs gets an error.
    void End()
    {
        if (m_isMounted)
            ::umount2(m_folder, MNT_DETACH);
        if (m_server >= 0)
            ::close(m_server);
        m_isMounted = false;
        m_server = -1;
    }

private:
    const QByteArray m_folder;
    int m_server;
    bool m_isMounted;
};

}
