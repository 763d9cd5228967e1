#include "core/quark/QuarkDrive.h"

#include "base/Text.h"

namespace Quillmere {

namespace {

const QString Drive = "api/v1/me/cloud/quark/";

/// Of Unix time in seconds or, from 2001 on, in milliseconds.
DateTime TimeOf(qint64 updatedAt)
{
    const qint64 known = std::max<qint64>(updatedAt, 0);
    const std::chrono::milliseconds time(known > 1'000'000'000'000 ? known : known * 1000);
    constexpr auto latest = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::nanoseconds::max());
    return DateTime::FromUnixTime(std::min(time, latest));
}

}

QuarkAccount QuarkDrive::GetQuarkAccount(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkAccount>("GET", Drive + "account", session, stop);
}

AccountStorage QuarkDrive::GetQuarkStorage(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<AccountStorage>("GET", Drive + "storage", session, stop);
}

QuarkAuthorization QuarkDrive::StartQuarkAuthorization(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkAuthorization>("POST", Drive + "auth/start?qr=true", session, stop);
}

QuarkAuthorization QuarkDrive::PollQuarkAuthorization(const QString& session, const QString& flowId,
                                                      std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkAuthorization>("GET", Drive + "auth/status?flow_id=" + EscapeData(flowId), session,
                                                   stop);
}

QuarkAuthorization QuarkDrive::QuarkCancel(const QString& session, const QString& flowId, std::stop_token stop) const
{
    return m_frame.QuarkPost<QuarkAuthorization>(session, "auth/cancel", QuarkCommand{.FlowId = flowId}, stop);
}

QuarkAccount QuarkDrive::QuarkUnbind(const QString& session, std::stop_token stop) const
{
    return m_frame.QuarkPost<QuarkAccount>(session, "unbind", QuarkCommand{.Confirmed = true}, stop);
}

QuarkPage QuarkDrive::QuarkFiles(const QString& session, const QuarkFolderPart& part, std::stop_token stop) const
{
    const QString path = "files?parent_id=" + EscapeData(part.Folder) + "&q=" + EscapeData(part.Text) +
                         "&page=" + QString::number(part.Page) + "&cursor=" + EscapeData(part.Cursor);
    return m_frame.AuthRequest<QuarkPage>("GET", Drive + path, session, stop);
}

QuarkTask QuarkDrive::QuarkWrite(const QString& session, const QString& operation, const QuarkCommand& command,
                                 std::stop_token stop) const
{
    if (operation != "folders" && operation != "rename")
        throw Exception(ErrorKind::Argument, "Unsupported operation");
    return m_frame.QuarkPost<QuarkTask>(session, operation, command, stop);
}

QuarkTaskPage QuarkDrive::QuarkTasks(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkTaskPage>("GET", Drive + "tasks", session, stop);
}

QuarkTask QuarkDrive::GetQuarkTask(const QString& session, const QString& taskId, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkTask>("GET", Drive + "tasks/" + PathPart(taskId), session, stop);
}

QuarkTask QuarkDrive::QuarkTaskByRequest(const QString& session, const QString& requestId, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkTask>("GET", Drive + "tasks/by-request/" + PathPart(requestId), session, stop);
}

CloudFile ToCloudFile(const QuarkEntry& entry)
{
    return {.Id = entry.Id,
            .VersionId = entry.Id,
            .Name = entry.Name,
            .IsDirectory = entry.IsDirectory,
            .SizeBytes = entry.SizeBytes,
            .ModifiedAt = entry.UpdatedAt ? TimeOf(*entry.UpdatedAt) : DateTime(),
            .Provider = "quark"};
}

FolderPage ToFolderPage(const QuarkPage& page)
{
    std::vector<CloudFile> files;
    for (const QuarkEntry& entry : page.Items)
        files.push_back(ToCloudFile(entry));
    return {std::move(files), page.HasMore, page.Cursor};
}

}
