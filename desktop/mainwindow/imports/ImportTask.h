#pragma once

#include <QString>

#include <stop_token>
#include <vector>

namespace Quillmere {

struct ImportDrive;
struct ShareImport;

/// An import of a share link as windows show it: without the list of its files, which can be long.
struct ImportTask
{
    QString Id; // of the `ShareImport`
    QString Owner;
    QString BindingId;
    QString Key;
    QString Status;
    QString Message;
    QString Title;
    QString DriveFolder;         // the one that it fills; empty as long as there is none
    QString LocalFolder;         // the same here; empty when the files only go into the drive
    bool HasLocalFolder = false; // its download has begun
    bool TakesPasscode = false;  // the service hasn't accepted one yet
    bool LacksPasscode = false;  // it wants one, or another

    static ImportTask Of(const ImportDrive& drive, const ShareImport& import);

    /// Whether it is at work, or was when the connection was lost, the session expired or the program ended.
    bool IsUnderWay() const;
    /// Whether only the user can set it going again.
    bool NeedsUser() const { return Status == "attention"; }
    bool IsStopped() const { return NeedsUser() || Status == "paused"; }
    /// Whether its turn comes by itself.
    bool IsOpen() const { return IsUnderWay() || Status == "queued" || Status == "paused"; }

    bool operator==(const ImportTask&) const = default;
};

/// What earlier runs of the program have left.
struct StoredImports
{
    std::vector<ImportTask> Tasks; // at most 1,000 completed ones; that which was saved last stands at the end
    bool HasUnreadable = false;
};

/// Reads the imports of earlier runs, and shortens old records of completed ones. Blocks, for workers.
StoredImports ReadImports(const ImportDrive& drive, const QString& folder, std::stop_token stop);

}
