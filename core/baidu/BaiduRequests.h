#pragma once

#include "core/service/RequestFrame.h"

namespace Quillmere {

struct CloudPage;
struct FolderPage;
struct PersonalManageCommand;
struct PersonalUploadTask;

/// The user's own Baidu drive: looking into it, and changes to what is there. Folders are GUIDs, or "root".
class BaiduRequests
{
public:
    explicit BaiduRequests(const RequestFrame& frame) : m_frame(frame) {}

    /// What the folder holds, or what a search for `text` in it finds, after the first `offset` items.
    CloudPage CloudFiles(const QString& session, const QString& folder, const QString& text, int offset,
                         std::stop_token stop) const;
    /// What a folder holds, for users who look for a place to save a share link's files. Pages count from 1.
    FolderPage BaiduFiles(const QString& session, const QString& folder, int page, std::stop_token stop) const;

    /// Makes a change. "completed" says that it is done, "rejected" that it isn't. With any other status, the user must
    /// look into the drive before trying again.
    PersonalUploadTask ManageBaidu(const QString& session, const PersonalManageCommand& command,
                                   std::stop_token stop) const;

    /// Returns the folder that the program uploads into. The service makes it where it is missing.
    QString PrepareBaiduUploadRoot(const QString& session, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
