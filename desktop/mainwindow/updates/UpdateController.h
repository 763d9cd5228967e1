#pragma once

#include "base/Deployment.h"
#include "desktop/shell/UpdateBootstrap.h"
#include "ui/Tasks.h"

namespace Quillmere {

class HttpClient;
class UpdateClient;
struct InstallationState;
struct MainWindowState;

/// Whose releases the program takes, and over which connection. Without a key there are none.
struct UpdateSource
{
    Quillmere::Deployment Deployment = {};
    std::shared_ptr<HttpClient> Http = {}; // as `UpdateClient` wants it
};

/// Keeps an installed program up to date: finds a new release, downloads it, and lets the launcher install it once
/// nothing is at work in the main window. A program that isn't installed, or has no publisher, is left as it is.
class UpdateController : public QObject
{
public:
    /// `exit` ends the program.
    UpdateController(MainWindowState& state, const Launch& launch, const UpdateSource& source,
                     std::function<void()> exit);

    /// Finds, downloads and installs an update by itself. After one that failed, the user decides when to try again.
    void Start();

    // What the user can do. Each does nothing while another step is under way.
    void CheckForUpdate();
    void DownloadUpdate();
    void InstallUpdate();

    /// Whether the publisher offers a newer version.
    Task<bool> IsOffered();

    bool CanUpdate() const { return m_client && !m_launch.Root.isEmpty(); }
    bool HasPublisher() const { return m_client != nullptr; }

    /// How far the update is, for the user.
    const QString& Status() const { return m_status; }
    bool IsFound() const { return !m_foundUpdate.isEmpty() && !IsStaged(); }
    bool IsStaged() const { return !m_stagedUpdate.isEmpty(); }
    bool IsIdle() const { return m_step == Step::None; }
    bool CanInstall() const { return IsIdle() || m_step == Step::Waiting; }
    Event<> Changed;

private:
    enum class Step { None, Checking, Downloading, Waiting, Installing };

    Task<> Find(bool installs);
    Task<QString> FindNewer();
    Task<bool> IsConfirmedSoon();
    Task<InstallationState> LoadState();
    Task<> Fetch(bool installs);
    Task<> InstallUpdateWhenIdle();
    void HandOver();

    void TellRefusal();
    void Tell(const QString& status);
    void Enter(Step step, const QString& status);

    MainWindowState& m_state;
    const Launch m_launch;
    const Deployment m_deployment;
    const std::shared_ptr<const UpdateClient> m_client; // null without a publisher
    const std::function<void()> m_exit;

    Step m_step = Step::None;
    QString m_status = "尚未检查更新。";
    QByteArray m_foundUpdate; // the signed text of a newer release
    QString m_stagedUpdate;   // the id by which the launcher installs it
};

}
