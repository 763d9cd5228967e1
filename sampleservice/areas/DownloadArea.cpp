#include "base/Text.h"
#include "core/service/DownloadTickets.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Routes.h"

#include <QRegularExpression>

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

struct Price
{
    int Coupons = 0;
    QString Funding;
    QString EventType = ""; // of the coupon's movement
    QString Reason = "";
};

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
    if (price.Coupons > 0 && call.Query("allow_overage") != "true")
        throw Refusal{409, "COUPON_CONFIRM_REQUIRED", price.Reason};
    if (price.Coupons > AvailableBalance(user))
        throw Refusal{409, "COUPON_INSUFFICIENT", "Tarvane券不足，请先获取"};
    if (price.Coupons > 0)
        MoveCoupons(user, -price.Coupons, price.EventType, document.Title, call.Now);
    user.DownloadsToday += price.Funding == "daily_quota";
    user.Obtained.insert(document.Id);
}

QString SignedAddress(const Call& call, const QUuid& versionId)
{
    const qint64 expiry = (call.Now + 8h).ToUnixTime() / 1s;
    return QString("https://d1%1/file/%2?expires=%3&sign=%4")
        .arg(call.Settings.FileServerSuffixes.first(), GuidText(versionId))
        .arg(expiry)
        .arg(GuidText(QUuid::createUuid()));
}

Answer Ticket(Call& call)
{
    Account& user = call.User();
    const DocumentDetail& document = NamedVersion(call, QUuid(call.Query("version_id")));
    Charge(call, user, document);
    const FileVersion& version = document.Versions[0];
    return Json(DownloadTicket{.DocumentId = document.Id,
                               .VersionId = version.Id,
                               .DownloadUrl = SignedAddress(call, version.Id),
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
    return Json(DownloadQuote{.DocumentId = document.Id,
                              .VersionId = document.Versions[0].Id,
                              .Funding = price.Funding,
                              .CouponCost = price.Coupons,
                              .CouponBalance = AvailableBalance(user),
                              .DailyDownloadRemaining = DownloadsLeft(user, call.Now),
                              .DailyDownloadLimit = DownloadLimit(user, call.Now),
                              .CanDownload = price.Coupons <= AvailableBalance(user)});
}

struct Range
{
    qint64 First;
    qint64 Last; // inclusive
};

std::optional<Range> RequestedRange(const Call& call, qint64 size)
{
    static const QRegularExpression form("^bytes=(\\d+)-(\\d*)$");
    const auto match = form.match(call.Header("Range"));
    if (!match.hasMatch())
        return {};
    const Range range{match.captured(1).toLongLong(),
                      match.captured(2).isEmpty() ? size - 1 : std::min(size - 1, match.captured(2).toLongLong())};
    return range.First <= range.Last ? range : throw Refusal{416, "", ""};
}

Content Part(const Content& file, const Range& range)
{
    return {range.Last - range.First + 1,
            [file, range](qint64 offset, std::span<char> into) { file.Copy(range.First + offset, into); }};
}

}

Routes DownloadRoutes()
{
    return {{"POST", "documents/*/download-ticket", Ticket}, {"GET", "documents/*/download-quote", Quote}};
}

Answer ServeFile(Call& call)
{
    const QString id = QUrl(call.Request.Url).path().section('/', 2);
    const DocumentDetail* document = call.Catalogue.FindByVersion(QUuid(id));
    const bool isExpired = call.Query("expires").toLongLong() < call.Now.ToUnixTime() / 1s;
    // A session that came here would be one that leaks.
    const bool isForeign = call.Header("User-Agent") != call.Settings.FileServerUserAgent ||
                           !call.Header("Authorization").isNull() || !call.Header("Cookie").isNull();
    if (call.Request.Method != "GET" || !document || isExpired || isForeign)
        throw Refusal{403, "", ""};

    const Content file = call.Catalogue.File(*document);
    Answer answer{.Headers = {{"Content-Type", "application/pdf"}, {"Accept-Ranges", "bytes"}},
                  .Body = file,
                  .Pace = call.Catalogue.Pace(*document)};
    if (const auto range = RequestedRange(call, file.Size)) {
        answer.Status = 206;
        answer.Body = Part(file, *range);
        answer.Headers.push_back({"Content-Range", "bytes " + QByteArray::number(range->First) + "-" +
                                                       QByteArray::number(range->Last) + "/" +
                                                       QByteArray::number(file.Size)});
    }
    return answer;
}

}
