#pragma once

#include "base/Deployment.h"
#include "core/baidu/Shares.h"
#include "core/local/PendingCommands.h"

#include <variant>

namespace Quillmere {

/// A file of the library to which a user wants a share link.
struct LinkedFile
{
    QUuid DocumentId;
    QUuid VersionId;
};

/// Share links to the library's documents. A link that costs a coupon is paid once, whatever becomes of its answer: the
/// command that asks for it is pending until the service has said how it ended.
class DocumentLinks
{
public:
    DocumentLinks(const Shares& shares, const Deployment& deployment, const Clock& clock)
        : m_shares(shares), m_deployment(deployment), m_clock(clock)
    {
    }

    /// The link that the user has already, or else the command that `MakeDocumentLink` needs. Its request id is that of
    /// an earlier attempt as long as nobody knows how that ended.
    std::variant<DocumentShare, PendingCommand> FindDocumentLink(const PendingCommands& commands, const QString& user,
                                                                 const LinkedFile& file, const QString& session,
                                                                 std::stop_token stop) const;

    /// Makes the link, or finds one that was made meanwhile. `allowsCoupon`: the user agreed to pay. Throws
    /// "SHARE_UNCERTAIN" also while another program makes the link.
    DocumentShare MakeDocumentLink(const PendingCommands& commands, const PendingCommand& command,
                                   const LinkedFile& file, const QString& session, bool allowsCoupon,
                                   std::stop_token stop) const;

private:
    /// The link that the user has already, if there is one. The command is settled then.
    std::optional<DocumentShare> FindMade(const PendingCommands& commands, const PendingCommand& command,
                                          const LinkedFile& file, const QString& session, std::stop_token stop) const;
    /// Returns the link. Throws unless `IsUsable` accepts it.
    DocumentShare Checked(const DocumentShare& share) const;

    const Shares& m_shares;
    const Deployment m_deployment;
    const Clock& m_clock;
};

/// Whether this refusal of a share link says that none was made. The next request then needs another id.
bool IsLinkRefused(const QString& code);

}
