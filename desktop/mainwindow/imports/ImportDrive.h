#pragma once

#include "core/drives/ShareDrive.h"
#include "desktop/shell/AppSettings.h"
#include "desktop/views/cloud/CloudDrive.h"

namespace Quillmere {

/// What differs between imports of share links into the user's two drives.
struct ImportDrive
{
    static const ImportDrive Baidu;
    static const ImportDrive Quark;

    using Client = CloudDrive::Client;

    const char* Name; // as in "百度网盘"
    const ShareDrive& (*Share)();
    const char* Folder;     // of the imports' records, within the program's data folder
    const char* ErrorCodes; // how the codes of errors with imports begin
    bool KnowsBlocked;      // the service says so when the drive lets it in no longer

    // What the user has set.
    bool AppSettings::* IsOn;        // shares are saved by themselves
    bool AppSettings::* Downloads;   // and come to this computer
    QString AppSettings::* Owner;    // who has set it, by id
    QString AppSettings::* Binding;  // of the drive for which it was set; empty: not at all
    QString AppSettings::* Account;  // the user's name in the drive; null where nobody knows it
    QString AppSettings::* Parent;   // the folder in the drive, by id
    QString AppSettings::* Location; // the same as people read it
    QString AppSettings::* Local;    // the folder on this computer

    // These block, for workers.

    /// Whether the user has a drive.
    bool (*IsConnected)(const Client& client, const QString& session, std::stop_token stop);
    CloudAnswer (*ReadFolders)(const Client& client, const QString& session, const CloudPart& part,
                               std::stop_token stop);
};

}
