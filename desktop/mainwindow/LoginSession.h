#pragma once

#include <QString>

namespace Quillmere {

/// Keeps the session of the signed-in user for the desktop program's next start, readable for this user on this machine
/// alone. The console client has one of its own.
class LoginSession
{
public:
    explicit LoginSession(const QString& dataFolder) : m_file(dataFolder + "/session.dat") {}

    /// Null when there is none that can be read.
    QString Load() const;
    void Save(const QString& token) const;
    void Clear() const;

private:
    const QString m_file;
};

}
