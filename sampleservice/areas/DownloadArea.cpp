/*
 * Prices and grants downloads of library documents. PriceOf alone decides what a download costs,
 * and both handlers use it, so a quote and the ticket that follows agree as long as the account
 * and the day stay the same. Only the ticket goes on to Charge, which takes a coupon or counts
 * against the day's quota and then marks the document as obtained.
 */
#include "core/service/DownloadTickets.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/FileServers.h"

namespace Quillmere::Sample {

namespace {

struct Price
{
    int Coupons = 0;
    QString Funding;
    QString EventType = ""; // of the coupon's movement
    QString Reason = "";
};

// The order of the checks matters. A document already obtained is free, even one that needs a
// coupon or when the quota is used up. One that needs a coupon comes before the quota, so it never
// uses up a free download.
Price PriceOf(const Call& call, const DocumentDetail& document, const Account& user)
{
    if (user.Obtained.contains(document.Id))
        return {0, "obtained"};
    if (document.DownloadAccess == "coupon")
        return {1, "coupon", "document_unlock", "该资料的实施日期晚于今天，首次下载需要 1 张Tarvane券。"};
    if (DownloadsLeft(user, call.Now) == 0)
        return {1, "coupon", "download_overage", "今日免费下载额度已用完，继续下载需要 1 张Tarvane券。"};
    return {0, "daily_quota"};
}

/// Counts a first download, or takes its coupon.
void Charge(const Call& call, Account& user, const DocumentDetail& document)
{
    const Price price = PriceOf(call, document, user);
    // Both refusals come before any change. With a price of 1 and a balance of 0, the user is
    // first asked to confirm, and only a request with allow_overage=true learns that the coupons
    // don't suffice.
    if (price.Coupons > 0 && call.Query("allow_overage") != "true")
        throw Refusal{409, "COUPON_CONFIRM_REQUIRED", price.Reason};
    if (price.Coupons > AvailableBalance(user))
        throw Refusal{409, "COUPON_INSUFFICIENT", "Tarvane券不足，请先获取"};
    if (price.Coupons > 0)
        MoveCoupons(user, -price.Coupons, price.EventType, document.Title, call.Now);
    // Adds 1 or 0: a download paid by coupon, or obtained before, doesn't count for the day.
    user.DownloadsToday += price.Funding == "daily_quota";
    user.Obtained.insert(document.Id);
}

Answer Ticket(Call& call)
{
    Account& user = call.User();
    const DocumentDetail& document = NamedVersion(call, QUuid(call.Query("version_id")));
    // Comes before the answer is put together, so the remaining downloads in it already include
    // this one.
    Charge(call, user, document);
    const FileVersion& version = document.Versions[0];
    return Json(DownloadTicket{.DocumentId = document.Id,
                               .VersionId = version.Id,
                               .DownloadUrl = DocumentAddress(call, version.Id),
                               .Filename = version.Filename,
                               .SizeBytes = version.SizeBytes,
                               .Sha256 = version.Sha256,
                               .IssuedAt = call.Now,
                               .DailyDownloadRemaining = DownloadsLeft(user, call.Now),
                               .DailyDownloadLimit = DownloadLimit(user, call.Now)});
}

Answer Quote(Call& call)
{
    const Account& user = call.User();
    const DocumentDetail& document = NamedVersion(call, QUuid(call.Query("version_id")));
    const Price price = PriceOf(call, document, user);
    // CanDownload looks only at the balance. A download that costs a coupon still needs the user's
    // consent when the ticket is requested.
    return Json(DownloadQuote{.DocumentId = document.Id,
                              .VersionId = document.Versions[0].Id,
                              .Funding = price.Funding,
                              .CouponCost = price.Coupons,
                              .CouponBalance = AvailableBalance(user),
                              .DailyDownloadRemaining = DownloadsLeft(user, call.Now),
                              .DailyDownloadLimit = DownloadLimit(user, call.Now),
                              .CanDownload = price.Coupons <= AvailableBalance(user)});
}

}

Routes DownloadRoutes()
{
    return {{"POST", "documents/*/download-ticket", Ticket}, {"GET", "documents/*/download-quote", Quote}};
}

}
