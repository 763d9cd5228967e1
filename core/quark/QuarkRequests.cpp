#include "core/quark/QuarkRequests.h"

#include "base/Text.h"
#include "core/drives/FolderTree.h"
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/TaskRecords.h"
#include "core/service/AccountRecords.h"

namespace Quillmere {

namespace {

const QString Root = "api/v1/me/cloud/quark/";

}

QuarkAccount QuarkRequests::GetQuarkAccount(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkAccount>("GET", Root + "account", session, stop);
}

AccountStorage QuarkRequests::GetQuarkStorage(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<AccountStorage>("GET", Root + "storage", session, stop);
}

QuarkAuthorization QuarkRequests::StartQuarkAuthorization(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkAuthorization>("POST", Root + "auth/start?qr=true", session, stop);
}

QuarkAuthorization QuarkRequests::PollQuarkAuthorization(const QString& session, const QString& flowId,
                                                         std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkAuthorization>("GET", Root + "auth/status?flow_id=" + EscapeData(flowId), session,
                                                   stop);
}

QuarkAuthorization QuarkRequests::QuarkCancel(const QString& session, const QString& flowId, std::stop_token stop) const
{
    return m_frame.QuarkPost<QuarkAuthorization>(session, "auth/cancel", QuarkCommand{.FlowId = flowId}, stop);
}

QuarkAccount QuarkRequests::QuarkUnbind(const QString& session, std::stop_token stop) const
{
    return m_frame.QuarkPost<QuarkAccount>(session, "unbind", QuarkCommand{.Confirmed = true}, stop);
}

QuarkPage QuarkRequests::QuarkFiles(const QString& session, const FolderPart& part, std::stop_token stop) const
{
    const QString path = "files?parent_id=" + EscapeData(part.Folder) + "&q=" + EscapeData(part.Text) +
                         "&page=" + QString::number(part.Page) + "&cursor=" + EscapeData(part.Cursor);
    return m_frame.AuthRequest<QuarkPage>("GET", Root + path, session, stop);
}

QuarkTask QuarkRequests::QuarkWrite(const QString& session, const QString& operation, const QuarkCommand& command,
                                    std::stop_token stop) const
{
    if (operation != "folders" && operation != "rename")
        throw Exception(ErrorKind::Argument, "Unsupported operation");
    return m_frame.QuarkPost<QuarkTask>(session, operation, command, stop);
}

QuarkTaskPage QuarkRequests::QuarkTasks(const QString& session, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkTaskPage>("GET", Root + "tasks", session, stop);
}

QuarkTask QuarkRequests::GetQuarkTask(const QString& session, const QString& taskId, std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkTask>("GET", Root + "tasks/" + PathPart(taskId), session, stop);
}

QuarkTask QuarkRequests::QuarkTaskByRequest(const QString& session, const QString& requestId,
                                            std::stop_token stop) const
{
    return m_frame.AuthRequest<QuarkTask>("GET", Root + "tasks/by-request/" + PathPart(requestId), session, stop);
}

}
