#pragma once

#include "core/service/AccountRecords.h"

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

    /// Nothing when there is none that can be read.
    std::optional<KeptLogin> Load() const;
    void Save(const KeptLogin& login) const;
    void Clear() const;

private:
    const QString m_file;
};

}
