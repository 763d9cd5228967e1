#pragma once

#include "desktop/shell/UserSession.h"
#include "desktop/views/cloud/DriveFolders.h"

namespace Quillmere {

struct CloudContext;
class TextBox;

/// The folder in one of their drives into which the user wants to put files. They can make a new one there.
class TargetFolder : public DriveFolders
{
public:
    TargetFolder(const CloudContext& context, const UserSession& session);

    TextBox* const NewName;
    Button* const NewFolder;

    /// Begins at the end of the path. A folder without an id is the one that the program may write to.
    void EnterDrive(const CloudDrive& drive, std::vector<CloudLocation> path = {{"root", "我的网盘"}});
    /// Null before the first.
    const CloudDrive* Drive() const { return m_drive; }

    bool IsWritable() const { return m_isWritable; }
    /// Whether files can be put here now.
    bool CanReceive() const { return IsEnabled() && IsReady() && m_isWritable; }

private:
    Task<> Make();

    const std::shared_ptr<LibraryClient> m_client;
    const UserSession m_session;
    const std::stop_token m_left;
    const CloudDrive* m_drive = nullptr;
    bool m_isWritable = false;
    /// Request ids of new folders that the drive may have made or not, by the folder above and the name.
    std::map<std::pair<QString, QString>, QString> m_open;
};

}
