#pragma once

#include "core/service/RequestFrame.h"

namespace Quillmere {

struct AccountStorage;
struct FolderPart;
struct QuarkAccount;
struct QuarkAuthorization;
struct QuarkCommand;
struct QuarkPage;
struct QuarkTask;
struct QuarkTaskPage;

/// The Quark drive that is bound to the user's account: binding it, looking into it, and small changes.
class QuarkRequests
{
public:
    explicit QuarkRequests(const RequestFrame& frame) : m_frame(frame) {}

    QuarkAccount GetQuarkAccount(const QString& session, std::stop_token stop) const;
    AccountStorage GetQuarkStorage(const QString& session, std::stop_token stop) const;

    /// Asks for a code to scan. The service may need several tries to make one.
    QuarkAuthorization StartQuarkAuthorization(const QString& session, std::stop_token stop) const;
    QuarkAuthorization PollQuarkAuthorization(const QString& session, const QString& flowId,
                                              std::stop_token stop) const;
    /// Ends an authorisation that hasn't come to its end.
    QuarkAuthorization QuarkCancel(const QString& session, const QString& flowId, std::stop_token stop) const;
    /// Returns what the account has become.
    QuarkAccount QuarkUnbind(const QString& session, std::stop_token stop) const;

    QuarkPage QuarkFiles(const QString& session, const FolderPart& part, std::stop_token stop) const;

    /// Makes a folder when `operation` is "folders", or renames an item when it is "rename". Once sent, a command can
    /// only be sent again with the same request id; `QuarkTaskByRequest` tells how it ended.
    QuarkTask QuarkWrite(const QString& session, const QString& operation, const QuarkCommand& command,
                         std::stop_token stop) const;

    QuarkTaskPage QuarkTasks(const QString& session, std::stop_token stop) const;
    QuarkTask GetQuarkTask(const QString& session, const QString& taskId, std::stop_token stop) const;
    QuarkTask QuarkTaskByRequest(const QString& session, const QString& requestId, std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
