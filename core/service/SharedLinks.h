#pragma once

#include "core/service/RequestFrame.h"

namespace Quillmere {

struct UserShareImport;
struct UserShareImportResult;
struct UserSharePage;
struct UserShareReportResult;

struct UserShareQuery
{
    bool IsMine = false; // the user's own only
    QString Text;
    QString Provider;     // "baidu", "quark" or empty for both
    QString Availability; // as in `UserShareItem`, or empty for all
    int Page = 1;
};

/// The public catalogue of share links that users contribute.
class SharedLinks
{
public:
    explicit SharedLinks(const RequestFrame& frame) : m_frame(frame) {}

    /// Reads a page of the catalogue. Guests have no session, and see what is public.
    UserSharePage UserShares(const QString& session, const UserShareQuery& query, std::stop_token stop) const;
    /// Tells the service that a link no longer opens.
    UserShareReportResult ReportUserShare(const QString& session, const QString& shareId, std::stop_token stop) const;
    UserShareImportResult SubmitUserShares(const QString& session, const UserShareImport& import,
                                           std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
