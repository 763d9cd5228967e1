#pragma once

#include "core/service/AccountRecords.h"

#include <memory>
#include <mutex>

namespace Quillmere {

/// Who was signed in last.
struct KeptLogin
{
    QString Token; // empty when the session has expired
    std::optional<AccountUser> User;

    RECORD(KeptLogin, Secret(Token), User)
};

/// Keeps the session of the signed-in user for the desktop program's next start, readable for this user on this machine
/// alone. The console client has one of its own.
class LoginSession
{
public:
    explicit LoginSession(const QString& dataFolder) : m_file(dataFolder + "/session.dat") {}

    /// The login that was kept last; that of an earlier run is read from the disk. Nothing when there is none, or none
    /// that can be read.
    std::optional<KeptLogin> Load() const;
    /// Keeps a login, or nothing after a sign-out. It counts at once, and `Write` writes it to the disk.
    void Keep(const std::optional<KeptLogin>& login) const;
    /// Writes the login to the disk. For a worker, as that may be slow. One call waits for the other, and what was kept
    /// last stays: no sign-out is overtaken by the save before it.
    void Write() const;

private:
    struct Newest
    {
        std::mutex Writing;
        std::mutex Mutex;                              // for `Login`
        std::optional<std::optional<KeptLogin>> Login; // of this run
    };

    std::optional<KeptLogin> Read() const;

    const QString m_file;
    const std::shared_ptr<Newest> m_newest = std::make_shared<Newest>(); // also for the workers
};

}
