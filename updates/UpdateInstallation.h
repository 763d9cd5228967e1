#pragma once

#include "base/Deployment.h"
#include "updates/KnownDigests.h"
#include "updates/UpdateManifest.h"

namespace Quillmere {

/// Which version starts. Versions go by their release's sequence.
struct InstallationState
{
    qint64 Current = 0;
    std::optional<qint64> Previous; // starts again when the current one fails
    qint64 HighestSequence = 0;     // that was ever installed; only later releases are of interest
    bool Pending = false;           // the current version has yet to show that it starts
    qint64 FailedSequence = 0;      // the last one that didn't; 0 for none

    RECORD(InstallationState, Current, Previous, HighestSequence, Pending, FailedSequence)
};

/// The desktop program as it is installed: its versions side by side, each in a folder of its own, and a record of the
/// one that starts.
///
///     Tarvane                   the launcher; no update replaces it
///     current.json              the record
///     confirmed.json            what it becomes when a new version has started well
///     versions/r12/             a version: the files that its release.signed.json names, and no others
///     staging/ID/               a release that was downloaded: package.zip and release.signed.json
///     control/TOKEN.ready       the program that was started with this token works
///     launcher.lock, cleanup.lock
///
/// What breaks a rule is `ErrorKind::InvalidData`, with a message for the user.
class UpdateInstallation
{
public:
    /// `root` is canonical.
    UpdateInstallation(const QString& root, const Deployment& deployment) : m_root(root), m_deployment(deployment) {}

    QString VersionDirectory(qint64 sequence) const;
    QString Program(qint64 sequence) const;
    QString StagingDirectory(const QString& updateId) const { return m_root + "/staging/" + updateId; }
    QString LauncherLock() const { return m_root + "/launcher.lock"; }

    InstallationState Load() const;
    /// Proves that a version is what the publisher has signed.
    UpdateManifest VerifyVersion(qint64 sequence);

    /// Removes what is no longer needed, after the version has started successfully. Returns how many folders went.
    int CleanupConfirmed(qint64 sequence, const DateTime& now);

    // What follows changes the record, or makes its next state. Only the launcher does that, while it holds its lock.

    void Save(const InstallationState& state) const;

    /// The state after going back to the previous version.
    InstallationState RolledBack(const InstallationState& state);
    /// Goes back to the previous version when the current one is pending. Other states stay.
    InstallationState Recover(const InstallationState& state);

    /// Installs a release that was downloaded. It then starts next, and has to show that it does.
    InstallationState Apply(const QString& updateId, const DateTime& now);

    /// Notes that the current version has shown that it starts. After `Apply` this works on a full disk, too: the
    /// record was written ahead and only takes its place.
    void Confirm(const InstallationState& state) const;

private:
    QString StateFile() const { return m_root + "/current.json"; }
    QString PreparedStateFile() const { return m_root + "/confirmed.json"; }

    /// What the publisher has signed for the version, or the download, in this folder.
    UpdateManifest ManifestIn(const QString& folder) const;
    void VerifyInstalled(const QString& folder, const UpdateManifest& manifest);
    void Install(const QString& staging, const QByteArray& signedText, const UpdateManifest& manifest);

    bool IsUnusedVersion(const QString& folder, const InstallationState& state) const;
    bool IsUnusedDownload(const QString& folder, const InstallationState& state, const DateTime& now) const;

    const QString m_root;
    const Deployment m_deployment;
    KnownDigests m_digests;
};

}
