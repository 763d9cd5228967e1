#pragma once

#include "core/baidu/PersonalUploadRecords.h"
#include "core/service/CloudFiles.h"
#include "core/service/CurrentSession.h"
#include "desktop/shell/RemoteWrites.h"

namespace Quillmere {

class LibraryClient;

struct CloudAnswer;

/// What is asked for of a folder, or of what a search in it finds. Each drive has its own way to name the next part.
struct CloudPart
{
    QString Folder; // empty: the one of the Baidu drive that the program may write to
    QString Text;
    int Offset = 0; // items before
    int Page = 1;
    QString Cursor = "";

    /// The part after this one.
    CloudPart Following(const CloudAnswer& answer) const;
};

struct CloudAnswer
{
    CloudPage Page;
    QString Folder = "";   // its id, where the drive tells it
    QString Cursor = "";   // of the next part
    QString Nickname = ""; // the user's name in the drive, with the first part where the drive tells it
};

/// A change to the drive.
struct CloudChange
{
    QUuid File;     // none for a new folder
    QString Folder; // that the user saw
    QString Name;
    QString RequestId;
};

/// What differs between the user's two drives. The functions block, for workers.
struct CloudDrive
{
    static const CloudDrive Baidu;
    static const CloudDrive Quark;

    struct NameDialog
    {
        const char* Title;
        const char* Description;
        const char* Placeholder;
    };
    using Client = std::shared_ptr<LibraryClient>;

    const char* Provider; // as in `CloudFile`
    const char* Name;
    const char* SignInTitle; // while nobody is signed in

    // When the service wants the drive to be authorised anew.
    bool (*IsRefusal)(const std::exception_ptr& failure);
    const char* RefusalTitle;
    const char* RefusalAction;

    const char* WriteScope; // says where the program may write; empty: everywhere

    /// Whether the drive's pages tell where their folder lies.
    bool TellsParents;
    CloudAnswer (*Read)(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop);
    /// The same without the user's name.
    CloudAnswer (*ReadFiles)(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop);

    NameDialog Renaming;
    NameDialog NewFolder;
    RemoteWriteResult (*Rename)(const Client& client, const CurrentSession& session, const CloudChange& change);
    RemoteWriteResult (*MakeFolder)(const Client& client, const CurrentSession& session, const CloudChange& change);
    /// How a change ended. Null where the drive can't tell.
    DialogStatus (*Verify)(const Client& client, const CurrentSession& session, const QString& requestId);
};

/// Changes something in the Baidu drive. `done` is what the user is told when that has worked.
RemoteWriteResult ManageBaidu(const CloudDrive::Client& client, const CurrentSession& session,
                              const PersonalManageCommand& command, const QString& done);

/// How the user reads the status of a task of the Quark drive.
QString QuarkState(const QString& status);

}
