#pragma once

#include <QString>

#include <functional>

namespace Quillmere {

class FileLock;

/// Keeps the session of the signed-in user between runs, readable for this user on this machine alone. Failures are a
/// `CliException` with the code "SESSION_STORAGE_ERROR".
class SessionStore
{
public:
    /// `dataFolder` tells where the program keeps its data. It is asked as soon as a session is wanted, not before:
    /// most commands work without one.
    explicit SessionStore(std::function<QString()> dataFolder) : m_dataFolder(std::move(dataFolder)) {}

    /// Null when there is none.
    QString Load() const;
    void Save(const QString& session) const;
    /// Leaves a session alone that another process has stored since.
    void ClearIfCurrent(const QString& session) const;

private:
    QString Folder() const { return m_dataFolder() + "/Cli"; }
    QString File() const { return Folder() + "/session.dat"; }
    QString LockFile() const { return Folder() + "/session.lock"; }
    FileLock TakeLock() const;

    const std::function<QString()> m_dataFolder;
};

}
