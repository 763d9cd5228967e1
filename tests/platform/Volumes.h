#pragma once

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

namespace Quillmere {

/// Two small disks that only this process sees, where the system lets it have them.
class Volumes : public testing::Test
{
protected:
    void SetUp() override
    {
        static const bool isPossible = (::unshare(CLONE_NEWNS) == 0 || BecomeOwnAdministrator()) &&
                                       ::mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
        if (!isPossible || !Mount(First, "64m") || !Mount(Second, "16m"))
            GTEST_SKIP() << "No disks can be made here";
    }

    void TearDown() override
    {
        for (const QString& disk : {First, Second})
            ::umount2(QFile::encodeName(disk), MNT_DETACH);
    }

    static bool BecomeOwnAdministrator()
    {
        const QByteArray user = QByteArray::number(::getuid()), group = QByteArray::number(::getgid());
        return ::unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0 && Tell("uid_map", user + ' ' + user + " 1") &&
               Tell("setgroups", "deny") && Tell("gid_map", group + ' ' + group + " 1");
    }

    static bool Tell(const char* file, const QByteArray& text)
    {
        QFile place(QString("/proc/self/") + file);
        return place.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && place.write(text) == text.size();
    }

    static bool Mount(const QString& folder, const char* size)
    {
        QDir().mkpath(folder);
        return ::mount("none", QFile::encodeName(folder), "tmpfs", 0, QByteArray("size=") + size) == 0;
    }

    const QTemporaryDir m_folder;
    const QString First = QDir(m_folder.path()).canonicalPath() + "/first";
    const QString Second = QDir(m_folder.path()).canonicalPath() + "/second";
};

}
