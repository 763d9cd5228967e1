/*
 * Turns requests for share links into calls through the shared `RequestFrame`, and judges whether
 * a link that came back can be used. The two lookups of reusable links go through `IfOffered`, so
 * a service without that feature looks like one that has nothing to reuse. The calls that make a
 * link or ask for its status catch no errors.
 */
#include "core/baidu/Shares.h"

#include "base/Text.h"
#include "core/baidu/PersonalShareRecords.h"
#include "core/service/HttpsAddress.h"

#include <QRegularExpression>

namespace Quillmere {

namespace {

const NullReply InvalidShare{"INVALID_RESPONSE", "无效的分享结果"};

/// Looks something up. Finds nothing when the service doesn't offer that.
template <class LookUp>
auto IfOffered(LookUp lookUp) -> decltype(lookUp())
{
    try {
        return lookUp();
    } catch (const LibraryException& error) {
        // 404 means that the service lacks the path, 405 that it knows the path but not this
        // method. Both give an empty result of the lookup's own type. Other errors go on to the
        // caller, so that a failed lookup isn't taken for a missing link.
        if (error.Code == "HTTP_404" || error.Code == "HTTP_405")
            return {};
        throw;
    }
}

}

std::optional<DocumentShare> Shares::GetReusableDocumentShare(const QUuid& documentId, const QUuid& versionId,
                                                              const QString& session, std::stop_token stop) const
{
    const QString path = "api/v1/documents/" + GuidText(documentId) + "/share?version_id=" + GuidText(versionId);
    return IfOffered([&] { return m_frame.AuthRequest<ReusableDocumentShare>("GET", path, session, stop).Share; });
}

DocumentShare Shares::ShareDocument(const QUuid& documentId, const QUuid& versionId, const QString& session,
                                    std::optional<QUuid> requestId, bool allowCoupon, std::stop_token stop) const
{
    // If the call throws, an id made here is lost with it. A caller that means to try again has to
    // choose the id itself and pass it from the start.
    const DocumentShareRequest request{
        .VersionId = versionId, .RequestId = requestId ? *requestId : QUuid::createUuid(), .AllowCoupon = allowCoupon};
    return m_frame.Post<DocumentShare>("api/v1/documents/" + GuidText(documentId) + "/share", session, request,
                                       InvalidShare, stop);
}

List<PersonalBaiduShareResult> Shares::GetReusablePersonalBaiduShares(const QString& session,
                                                                      const List<PersonalBaiduShareCommand>& items,
                                                                      std::stop_token stop) const
{
    return IfOffered([&] {
        return m_frame
            .CouponPost<ReusablePersonalShares>(session, "me/drive/shares/reusable",
                                                ReusablePersonalSharesRequest{items}, stop)
            .Items;
    });
}

PersonalBaiduShareResult Shares::CreatePersonalBaiduShare(const QString& session,
                                                          const PersonalBaiduShareCommand& command,
                                                          std::stop_token stop) const
{
    return m_frame.Post<PersonalBaiduShareResult>("api/v1/me/drive/shares", session, command, InvalidShare, stop);
}

PersonalBaiduShareResult Shares::PersonalBaiduShareStatus(const QString& session, const QUuid& requestId,
                                                          std::stop_token stop) const
{
    return m_frame.AuthRequest<PersonalBaiduShareResult>("GET", "api/v1/me/drive/shares/" + GuidText(requestId),
                                                         session, stop);
}

bool IsUsable(const DocumentShare& share, const QString& host, const DateTime& now)
{
    // `\z` matches only at the very end, whereas `$` would let a final line break through: "a1b2"
    // passes, "A1B2" and "a1b2\n" don't.
    static const QRegularExpression code("^[0-9a-z]{4}\\z");
    // A fragment leads nowhere else, but users get it to read as well.
    const std::optional<QUrl> address = ReadHttpsAddress(RequestedAddress(QString(share.ShareUrl).replace('#', '/')));
    // The host must match as a whole, so a subdomain fails. A link that expires exactly at `now`
    // is already unusable.
    return address && address->host() == host && code.match(share.ExtractionCode).hasMatch() && share.ExpiresAt > now;
}

}
