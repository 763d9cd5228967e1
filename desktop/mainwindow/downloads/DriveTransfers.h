#pragma once

#include "core/drives/FolderProgress.h"
#include "desktop/mainwindow/downloads/DownloadTransfer.h"
#include "desktop/shell/UserAccess.h"
#include "desktop/shell/UserSession.h"

namespace Quillmere {

/// What both transfers from the user's drives need.
class DriveTransfer : public DownloadTransfer
{
public:
    DriveTransfer(QObject* owner, const UserAccess& access, DownloadTask& task);

    QString Session() const override { return m_session.Last(); }

protected:
    QObject* const m_owner;
    const std::shared_ptr<LibraryClient> m_client;
    DownloadTask& m_task;
    const UserSession m_session;
    const StillMine m_isWanted;
};

/// Fetches a file from one of the user's drives.
class DriveFileTransfer : public DriveTransfer
{
public:
    using DriveTransfer::DriveTransfer;

    Task<> Run() override;
};

/// Fetches a folder of the Quark drive with all that it holds.
class DriveFolderTransfer : public DriveTransfer
{
public:
    using DriveTransfer::DriveTransfer;

    Task<> Run() override;
    Outcome Result() const override;

private:
    FolderProgress m_result;
};

}
