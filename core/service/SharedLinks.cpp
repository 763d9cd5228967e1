#include "core/service/SharedLinks.h"

#include "base/Text.h"
#include "core/service/UserShareRecords.h"

namespace Quillmere {

UserSharePage SharedLinks::UserShares(const QString& session, const UserShareQuery& query, std::stop_token stop) const
{
    const QString path = QString("api/v1/user-shares?mine=") + (query.IsMine ? "true" : "false") +
                         "&q=" + EscapeData(query.Text) + "&provider=" + query.Provider +
                         "&availability=" + query.Availability + "&page=" + QString::number(query.Page);
    const std::optional<QString> ifAny = session.isEmpty() ? std::nullopt : std::optional(session);
    return m_frame.AuthRequest<UserSharePage>("GET", path, ifAny, stop);
}

UserShareReportResult SharedLinks::ReportUserShare(const QString& session, const QString& shareId,
                                                   std::stop_token stop) const
{
    m_frame.ValidateEndpoint();
    const std::optional<QUuid> id = ParseGuid(shareId);
    if (!id)
        throw LibraryException("INVALID_ID", "分享编号无效");
    return m_frame.Post<UserShareReportResult>("api/v1/user-shares/" + GuidText(*id) + "/reports", session,
                                               UserShareReport{.Reason = "expired"},
                                               {"INVALID_RESPONSE", "举报结果无效"}, stop);
}

UserShareImportResult SharedLinks::SubmitUserShares(const QString& session, const UserShareImport& import,
                                                    std::stop_token stop) const
{
    return m_frame.Post<UserShareImportResult>("api/v1/user-shares/imports", session, import,
                                               {"INVALID_RESPONSE", "分享提交结果无效"}, stop);
}

}
