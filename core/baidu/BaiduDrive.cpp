#include "core/baidu/BaiduDrive.h"

#include "base/Text.h"

namespace Quillmere {

CloudPage BaiduDrive::CloudFiles(const QString& session, const QString& folder, const QString& text, int offset,
                                 std::stop_token stop) const
{
    const QString path = "api/v1/me/drive/files?folder=" + EscapeData(folder) + "&q=" + EscapeData(text) +
                         "&offset=" + QString::number(offset);
    CloudPage page = m_frame.AuthRequest<CloudPage>("GET", path, session, stop);
    std::vector<CloudFile> files(page.Items.begin(), page.Items.end());
    for (CloudFile& file : files)
        file.Provider = "baidu";
    page.Items = std::move(files);
    return page;
}

QuarkPage BaiduDrive::BaiduFiles(const QString& session, const QString& folder, int page, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkPage>(
        "GET", "api/v1/me/cloud/baidu/share-files?parent_id=" + EscapeData(folder) + "&page=" + QString::number(page),
        session, stop);
}

PersonalUploadTask BaiduDrive::ManageBaidu(const QString& session, const PersonalManageCommand& command,
                                           std::stop_token stop) const
{
    return m_frame.PersonalPost<PersonalUploadTask>(session, "manage", command, stop);
}

QString BaiduDrive::PrepareBaiduUploadRoot(const QString& session, std::stop_token stop) const
{
    const auto task = m_frame.PersonalPost<PersonalUploadTask>(session, "upload/root", PersonalFinishCommand(), stop);
    if (task.Status != "completed" || !ParseGuid(task.DocumentId))
        throw LibraryException("UPLOAD_ROOT_UNAVAILABLE", "上传目录未确认");
    return task.DocumentId;
}

}
