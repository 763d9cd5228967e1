#pragma once

#include <QFile>

#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

namespace Quillmere {

/// Lets this process mount what only it sees. False where the system doesn't allow that. To be called before other
/// threads start.
class OwnMounts
{
public:
    static bool ArePossible()
    {
        static const bool arePossible = (::unshare(CLONE_NEWNS) == 0 || BecomeOwnAdministrator()) &&
                                        ::mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
        return arePossible;
    }

private:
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
};

}
