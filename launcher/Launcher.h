#pragma once

#include "updates/UpdateInstallation.h"

#include <chrono>

namespace Quillmere {

class ChildProcess;
class FileLock;
class StartProof;

/// Starts the newest version of the desktop program that works, and stays until it ends. An update never replaces the
/// launcher: whatever goes wrong here stays wrong for its users.
class Launcher
{
public:
    struct Setup
    {
        QString Root; // canonical
        const Quillmere::Deployment& Deployment;
        std::function<void(const QString& text, const QString& caption)> Show;
        /// How long a program may take to end, or to show that it works, before the user is told.
        std::chrono::milliseconds Patience = std::chrono::seconds(45);
    };

    explicit Launcher(const Setup& setup);

    /// Without arguments it starts the current version. With "--apply PROCESS START-TIME UPDATE", by which the running
    /// version hands over, it installs a release that was downloaded and starts that. Returns the program's exit code,
    /// or 0 when the program runs already.
    int Launch(const QStringList& arguments);

private:
    struct Request;

    static std::optional<Request> Parse(const QStringList& arguments);
    void AwaitRequester(const Request& request) const;
    std::optional<FileLock> TakeLock(int retries) const;

    void Recover();
    void RollBack();
    void Apply(const QString& updateId);
    void VerifyOrRollBack();
    int Run();

    int RunVersion();
    int StayWith(ChildProcess& program, StartProof& proof);
    void Confirm();
    void RecordLater();

    const Setup m_setup;
    UpdateInstallation m_installation;
    InstallationState m_state;
    bool m_isRecorded = true;  // `m_state` is on the disk
    bool m_isFallback = false; // an update was not installed, or was rolled back
};

}
