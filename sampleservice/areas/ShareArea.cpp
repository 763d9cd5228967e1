/*
 * Hands out links to documents of the catalogue and manages the links that users contribute. Both
 * halves keep their records in the account: Links and Imports are keyed by request id, so a
 * repeated request finds its earlier result, while Contributions are keyed by an id of their own.
 * A document link can take a while to become ready, and until then FindLink passes over it and
 * MakeLink answers that the result is uncertain. Imported rows are sorted into inserted, duplicate
 * and invalid, and Shares lists the inserted ones along with the public links.
 */
#include "base/Text.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Links.h"
#include "sampleservice/Pages.h"
#include "sampleservice/Times.h"

#include <QUrl>

namespace Quillmere::Sample {

namespace {

constexpr int PageSize = 30;

bool IsReady(const DocumentLink& link, const DateTime& now)
{
    return link.ReadyAt <= UnixSeconds(now) && link.ExpiresAt > now;
}

Answer FindLink(Call& call)
{
    // Text that is no valid id becomes a null one. Without a ready link for the version the answer
    // is an empty record and not an error.
    const QUuid version(call.Query("version_id"));
    for (const auto& [requestId, link] : call.User().Links) {
        if (link.Version == version && IsReady(link, call.Now))
            return Json(ReusableDocumentShare{link});
    }
    return Json(ReusableDocumentShare());
}

/// One link for each request id. Another request makes another link, also to the same document.
Answer MakeLink(Call& call)
{
    const auto request = call.Body<DocumentShareRequest>();
    const DocumentDetail& document = NamedVersion(call, request.VersionId);
    // Refused before the request id is entered, so it isn't used up.
    if (document.DownloadAccess == "coupon")
        throw Refusal{409, "SHARE_NOT_AVAILABLE", "券下载资料不能生成外部分享链接。"};
    Account& user = call.User();
    const auto [entry, isNew] = user.Links.try_emplace(GuidText(request.RequestId));
    DocumentLink& link = entry->second;
    if (isNew) {
        ChargeLink(call, user, request.AllowCoupon, document.Title);
        // Recognised by its address, which works only while NamedVersion returns a reference into
        // the catalogue and not to a copy. Its link becomes ready 30 seconds later; repeating the
        // same request then delivers it without another charge.
        const bool isSlow = &document == &call.Catalogue.Documents()[40];
        link = {AddLink(call, "", document.Id), request.VersionId, UnixSeconds(call.Now) + (isSlow ? 30 : 0)};
    }
    // Can only fail for a repeated id, since a new link has just been given this version.
    if (link.Version != request.VersionId)
        throw Refusal{409, "SHARE_REQUEST_MISMATCH", "请求编号已用于其他资料"};
    if (link.ExpiresAt <= call.Now)
        throw Refusal{410, "SHARE_EXPIRED", "分享已过期，请重新获取"};
    return IsReady(link, call.Now) ? Json<DocumentShare>(link)
                                   : ErrorAnswer({409, "SHARE_UNCERTAIN", "分享结果尚未确认，请稍后再试"});
}

Answer Shares(Call& call)
{
    const bool isMine = call.Query("mine") == "true";
    std::vector<UserShareItem> all;
    // Asking for one's own links always needs a user. The general list includes them too if the
    // request has credentials.
    if (isMine || !call.Credential().isEmpty()) { // guests see what is public
        for (const auto& [id, share] : call.User().Contributions)
            all.push_back(share);
    }
    if (!isMine)
        std::ranges::move(PublicLinks(call), std::back_inserter(all));

    const QString text = call.Query("q"), provider = call.Query("provider"), availability = call.Query("availability");
    // Filters the user's own and the public links alike, before the page is cut, so the total
    // counts the matches. An empty filter lets everything pass.
    std::erase_if(all, [&](const UserShareItem& share) {
        return !(share.Name + " " + share.Number).contains(text, Qt::CaseInsensitive) ||
               (!provider.isEmpty() && share.Provider != provider) ||
               (!availability.isEmpty() && share.Availability != availability);
    });
    const int page = call.Page();
    return Json(UserSharePage{PageOf(all, page, PageSize), int(all.size()), page, PageSize});
}

// Needs a user, but neither looks up the reported link nor stores the report.
Answer Report(Call& call)
{
    call.User();
    return Json(UserShareReportResult{"received"});
}

/// The drive to which a link leads; empty when it is neither.
QString ProviderOf(const Call& call, const QString& link)
{
    const QString host = QUrl(link).host();
    return host == call.Settings.BaiduShareHost ? "baidu" : host == call.Settings.QuarkShareHost ? "quark" : "";
}

// Each row raises exactly one of the three counts. Being known goes first, so a known link without
// a code is a duplicate and not invalid.
void AddRow(const Call& call, Account& user, const UserShareInput& row, UserShareImportResult& result)
{
    const QString provider = row.Code.isNull() ? "" : ProviderOf(call, row.Link); // without a code, it is empty
    // Links are compared letter by letter, and only with the user's own. Rows already added count
    // as well, so a link that stands twice in one import is inserted once and counted once as a
    // duplicate.
    const bool isKnown = std::ranges::any_of(
        user.Contributions, [&](const auto& contribution) { return contribution.second.Link == row.Link; });
    int& count = isKnown ? result.Duplicate : provider.isEmpty() ? result.Invalid : result.Inserted;
    count++;
    if (isKnown || provider.isEmpty())
        return;
    const QString id = GuidText(QUuid::createUuid());
    user.Contributions[id] = {.Id = id,
                              .Name = row.Name,
                              .Number = row.Number,
                              .Provider = provider,
                              .Link = row.Link,
                              .Code = row.Code,
                              .Sharer = user.Username,
                              .SharedOn = DayText(call.Now),
                              .ReviewStatus = "auto_pending",
                              .Availability = "unchecked",
                              .IsMine = true};
}

Answer Import(Call& call)
{
    Account& user = call.User();
    const auto import = call.Body<UserShareImport>();
    const auto [entry, isNew] = user.Imports.try_emplace(GuidText(import.RequestId));
    UserShareImportResult& result = entry->second;
    // The rows are read only the first time. A repeated request id gets the stored counts, even if
    // it brings other rows.
    if (isNew) {
        result.BatchId = entry->first;
        result.Total = int(import.Rows.size());
        for (const UserShareInput& row : import.Rows)
            AddRow(call, user, row, result);
    }
    return Json(result);
}

}

Routes ShareRoutes()
{
    return {{"GET", "documents/*/share", FindLink},
            {"POST", "documents/*/share", MakeLink},
            {"GET", "user-shares", Shares},
            {"POST", "user-shares/imports", Import},
            {"POST", "user-shares/*/reports", Report}};
}

}
