#include "base/Text.h"
#include "platform/FileLock.h"
#include "updates/ReleaseTarget.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"
#include "updates/UpdateInstallation.h"

#include <QDateTime>
#include <QDir>

namespace Quillmere {

namespace {

/// Whether nothing was put into the folder for a day: nobody works on it any more.
bool IsAbandoned(const QString& folder, const DateTime& now)
{
    const auto written = std::chrono::milliseconds(QFileInfo(folder).lastModified().toMSecsSinceEpoch());
    return written < now.ToUnixTime() - std::chrono::days(1);
}

/// Whether the folder is left from an unpacking that was interrupted.
bool IsUnusedPreparation(const QString& folder, const DateTime& now)
{
    const QString name = QFileInfo(folder).fileName();
    return name.startsWith("prepare-") && IsPlainGuid(name.sliced(8)) && IsAbandoned(folder, now);
}

/// Removes the folders in `parent` that are of no use, as far as it can, and adds their number to `count`.
void RemoveFolders(const QString& parent, int& count, const std::function<bool(const QString& folder)>& isUnused)
{
    for (const QString& name : QDir(parent).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        Succeeds([&, folder = parent + '/' + name] {
            if (!isUnused(folder))
                return;
            UpdateFiles::DeleteOwnedTree(folder);
            count++;
        });
    }
}

}

int UpdateInstallation::CleanupConfirmed(qint64 sequence, const DateTime& now)
{
    int count = 0;
    Succeeds([&] {
        const FileLock lock(m_root + "/cleanup.lock");
        const InstallationState state = Load();
        if (state.Pending || state.Current != sequence)
            return;
        VerifyVersion(sequence);
        RemoveFolders(m_root + "/versions", count, [&](const QString& folder) {
            return IsUnusedVersion(folder, state) || IsUnusedPreparation(folder, now);
        });
        RemoveFolders(m_root + "/staging", count,
                      [&](const QString& folder) { return IsUnusedDownload(folder, state, now); });
    });
    return count;
}

bool UpdateInstallation::IsUnusedVersion(const QString& folder, const InstallationState& state) const
{
    const qint64 sequence = QFileInfo(folder).fileName().sliced(1).toLongLong();
    if (folder != VersionDirectory(sequence) || sequence > state.HighestSequence || sequence == state.Current ||
        sequence == state.Previous)
        return false;
    const UpdateManifest manifest = ManifestIn(folder);
    return manifest.Sequence == sequence && UpdateFiles::HoldsOnly(folder, UpdateFiles::NamesOf(manifest));
}

bool UpdateInstallation::IsUnusedDownload(const QString& folder, const InstallationState& state,
                                          const DateTime& now) const
{
    if (!IsPlainGuid(QFileInfo(folder).fileName()) ||
        !UpdateFiles::HoldsOnly(folder, {"package.zip", "package.part", ReleaseTarget::SignedText}))
        return false;
    bool isSuperseded = false;
    Succeeds([&] { isSuperseded = ManifestIn(folder).Sequence <= state.HighestSequence; });
    return isSuperseded || IsAbandoned(folder, now);
}

}
