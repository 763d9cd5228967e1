#pragma once

#include "core/drives/ShareDrive.h"
#include "core/drives/ShareImportRecords.h"

#include <chrono>

namespace Quillmere {

/// Somebody's share link on its way into the user's drive and, if they want, onto this computer. It lies in a file of
/// its own, so that it goes on after a restart. The share's code is no part of it.
struct ShareImport
{
    QString RequestId = QUuid::createUuid().toString(QUuid::Id128); // also the file's name
    QString Owner = "";                                             // the user's id
    QString BindingId = "";                                         // of the drive
    QString ShareId = "";
    QString ParentId = "root"; // the folder in the drive that takes the copies
    QString LocalRoot = "";    // the folder here in which `Destination` lies
    bool Download = true;
    QString JobId = "";
    QString Status = "queued";
    QString Message = "等待处理";
    std::optional<ShareJob> Cloud; // as the service told it last
    std::map<int, QString> Hashes; // by an item's index: the SHA-256 of files that have come completely
    std::set<int> Completed;       // items whose files are in place; without a hash, they are the user's alone

    RECORD(ShareImport, RequestId, Owner, BindingId, ShareId, ParentId, LocalRoot, Download, JobId, Status, Message,
           Cloud, Hashes, Completed)

    /// The local folder that the files come into.
    QString Destination(const ShareDrive& drive) const;
    /// Two imports with the same key would do the same.
    QString Key() const;

    bool IsCompleted() const { return Status == "completed"; }

    /// Saves the import in `folder`. A completed one goes without the list of its files: nobody needs that any more,
    /// and each start of the program would read it.
    void Save(const ShareDrive& drive, const QString& folder) const;
    /// Reads an import. Throws if it isn't one, or its progress doesn't fit its list. Doesn't look for its folder.
    static ShareImport Load(const ShareDrive& drive, const QString& path);
};

/// Makes the folder. Throws when it can't be written, has no room, or its disk doesn't answer.
void RequireSpace(const ShareDrive& drive, const QString& folder, qint64 bytes,
                  std::chrono::milliseconds patience = std::chrono::seconds(10));
/// Throws when the folder has no room for so many bytes and 128 MiB.
void RequireRoom(const ShareDrive& drive, const QString& folder, qint64 bytes);

}
