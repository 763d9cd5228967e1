#pragma once

#include "core/service/RequestFrame.h"

namespace Quillmere {

struct DocumentShare;
struct PersonalBaiduShareCommand;
struct PersonalBaiduShareResult;

/// Links to the library's documents and to the user's own Baidu files.
class Shares
{
public:
    explicit Shares(const RequestFrame& frame) : m_frame(frame) {}

    /// A link that the user has already, if there is one.
    std::optional<DocumentShare> GetReusableDocumentShare(const QUuid& documentId, const QUuid& versionId,
                                                          const QString& session, std::stop_token stop) const;
    /// Makes a link, which counts against the user's daily quota. To try again, pass the first attempt's request id.
    DocumentShare ShareDocument(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                std::optional<QUuid> requestId, bool allowCoupon, std::stop_token stop) const;

    /// The links to those of the files that have one already, with the request ids of their commands.
    List<PersonalBaiduShareResult> GetReusablePersonalBaiduShares(const QString& session,
                                                                  const List<PersonalBaiduShareCommand>& items,
                                                                  std::stop_token stop) const;
    /// Begins a link, or goes on with the one that has this request id.
    PersonalBaiduShareResult CreatePersonalBaiduShare(const QString& session, const PersonalBaiduShareCommand& command,
                                                      std::stop_token stop) const;
    /// Refused with "SHARE_TASK_NOT_FOUND" when no such request has reached the service.
    PersonalBaiduShareResult PersonalBaiduShareStatus(const QString& session, const QUuid& requestId,
                                                      std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

/// Whether the link leads to this host, has a code of the drive's form, and hasn't expired.
bool IsUsable(const DocumentShare& share, const QString& host, const DateTime& now);

}
