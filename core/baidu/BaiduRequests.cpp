/*
 * Builds service calls for the Baidu drive and brings their answers into the shared types. Both
 * listings pass through `InBaidu`, so whoever gets a file from them can tell which drive it
 * belongs to. Commands go out as personal posts that answer with an upload task.
 */
#include "core/baidu/BaiduRequests.h"

#include "base/Text.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/drives/FolderTree.h"
#include "core/quark/FileRecords.h"

namespace Quillmere {

namespace {

List<CloudFile> InBaidu(const List<CloudFile>& items)
{
    std::vector<CloudFile> files(items.begin(), items.end());
    for (CloudFile& file : files)
        file.Provider = "baidu";
    return files;
}

}

CloudPage BaiduRequests::CloudFiles(const QString& session, const QString& folder, const QString& text, int offset,
                                    std::stop_token stop) const
{
    // Folder and text are escaped, since a `&` or `#` in them would otherwise end the parameter.
    const QString path = "api/v1/me/drive/files?folder=" + EscapeData(folder) + "&q=" + EscapeData(text) +
                         "&offset=" + QString::number(offset);
    CloudPage page = m_frame.AuthRequest<CloudPage>("GET", path, session, stop);
    page.Items = InBaidu(page.Items);
    return page;
}

FolderPage BaiduRequests::BaiduFiles(const QString& session, const QString& folder, int page,
                                     std::stop_token stop) const
{
    const QString path =
        "api/v1/me/cloud/baidu/share-files?parent_id=" + EscapeData(folder) + "&page=" + QString::number(page);
    // This listing counts pages, not offsets, and comes in the form of a `QuarkPage`, which is
    // converted before the provider is overwritten.
    FolderPage found = ToFolderPage(m_frame.AuthRequest<QuarkPage>("GET", path, session, stop));
    found.Items = InBaidu(found.Items);
    return found;
}

PersonalUploadTask BaiduRequests::ManageBaidu(const QString& session, const PersonalManageCommand& command,
                                              std::stop_token stop) const
{
    return m_frame.PersonalPost<PersonalUploadTask>(session, "manage", command, stop);
}

QString BaiduRequests::PrepareBaiduUploadRoot(const QString& session, std::stop_token stop) const
{
    const auto task = m_frame.PersonalPost<PersonalUploadTask>(session, "upload/root", PersonalFinishCommand(), stop);
    // The status alone isn't enough: without a valid id there is no folder to upload to, so both
    // are required.
    if (task.Status != "completed" || !ParseGuid(task.DocumentId))
        throw LibraryException("UPLOAD_ROOT_UNAVAILABLE", "上传目录未确认");
    return task.DocumentId;
}

}
