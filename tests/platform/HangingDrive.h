#pragma once

#include "tests/platform/OwnMounts.h"

#include <fcntl.h>

namespace Quillmere {

/// A network drive that never answers: whoever touches its folder hangs until it is gone.
class HangingDrive
{
public:
    explicit HangingDrive(const QString& folder)
        : m_folder(QFile::encodeName(folder)),
          m_server(OwnMounts::ArePossible() ? ::open("/dev/fuse", O_RDWR | O_CLOEXEC) : -1)
    {
        const QString options = QString("fd=%1,rootmode=40000,user_id=%2,group_id=%3");
        m_isMounted = ::mount("drive", m_folder, "fuse", MS_NOSUID | MS_NODEV,
                              options.arg(m_server).arg(::getuid()).arg(::getgid()).toUtf8().constData()) == 0;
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
