/*
 * Finds or makes a share link to one version of a document, with a pending command as the memory
 * between attempts. `FindDocumentLink` looks for a usable link and otherwise hands out a command,
 * which the caller passes to `MakeDocumentLink`. That one records the command, looks once more and
 * only then asks for a new link. A command is settled when a valid link is at hand or a refusal
 * proves that none was made.
 */
#include "core/baidu/DocumentLinks.h"

#include "base/Text.h"
#include "core/baidu/DocumentShareRecords.h"

namespace Quillmere {

namespace {

QString SubjectOf(const LinkedFile& file)
{
    // Both ids are in the subject, so a new version of a document gets a command of its own.
    return "share:" + GuidText(file.DocumentId) + ":" + GuidText(file.VersionId);
}

}

std::variant<DocumentShare, PendingCommand> DocumentLinks::FindDocumentLink(const PendingCommands& commands,
                                                                            const QString& user, const LinkedFile& file,
                                                                            const QString& session,
                                                                            std::stop_token stop) const
{
    // An open command is taken up again with its request id. A new one isn't stored yet;
    // `MakeDocumentLink` does that.
    const PendingCommand command =
        commands.Find(user, SubjectOf(file))
            .value_or(PendingCommand{.User = user, .Subject = SubjectOf(file), .RequestId = QUuid::createUuid()});
    if (const auto link = FindMade(commands, command, file, session, stop))
        return *link;
    return command;
}

std::optional<DocumentShare> DocumentLinks::FindMade(const PendingCommands& commands, const PendingCommand& command,
                                                     const LinkedFile& file, const QString& session,
                                                     std::stop_token stop) const
{
    const auto share = m_shares.GetReusableDocumentShare(file.DocumentId, file.VersionId, session, stop);
    if (!share)
        return {};
    // Checked before the command is settled: an invalid link throws and leaves the command open.
    const DocumentShare link = Checked(*share);
    commands.Settle(command);
    return link;
}

DocumentShare DocumentLinks::MakeDocumentLink(const PendingCommands& commands, const PendingCommand& command,
                                              const LinkedFile& file, const QString& session, bool allowsCoupon,
                                              std::stop_token stop) const
{
    // The command has to be recorded before the request goes out, or a crash in between would lose
    // the request id. When it can be neither kept nor renewed, nothing is sent.
    if (!commands.Keep(command) && !commands.Renew(command))
        throw LibraryException("SHARE_UNCERTAIN", "另一个程序正在创建这个分享链接");
    // Another program may have made it while the user was asked.
    if (const auto link = FindMade(commands, command, file, session, stop))
        return *link;
    try {
        const DocumentShare link = Checked(
            m_shares.ShareDocument(file.DocumentId, file.VersionId, session, command.RequestId, allowsCoupon, stop));
        commands.Settle(command);
        return link;
    } catch (const LibraryException& refusal) {
        // Other failures, such as an invalid link from `Checked`, leave the command open, so the
        // next attempt repeats the same request id.
        if (IsLinkRefused(refusal.Code))
            commands.Settle(command);
        throw;
    }
}

DocumentShare DocumentLinks::Checked(const DocumentShare& share) const
{
    if (!IsUsable(share, m_deployment.BaiduShareHost, m_clock.Now()))
        throw LibraryException("INVALID_RESPONSE", "分享结果无效");
    return share;
}

bool IsLinkRefused(const QString& code)
{
    static const QStringList refusals = {"RATE_LIMITED",           "SHARE_EXPIRED",
                                         "SHARE_REJECTED",         "SHARE_UNAVAILABLE",
                                         "SHARE_FILE_CHANGED",     "SHARE_RATE_LIMITED",
                                         "SHARE_NOT_AVAILABLE",    "BAIDU_REAUTH_REQUIRED",
                                         "SHARE_PREFLIGHT_FAILED", "COUPON_OPERATION_RELEASED"};
    return refusals.contains(code);
}

}
