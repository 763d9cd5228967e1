#include "base/Text.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/FileServers.h"
#include "sampleservice/drives/UserDrives.h"

#include <ranges>

namespace Quillmere::Sample {

namespace {

constexpr size_t PageSize = 100;

Answer Wallet(Call& call)
{
    const Account& user = call.User();
    const std::optional<int> linkLimit = LinkLimit(user, call.Options, call.Now);
    return Json(
        CouponAccount{.Balance = Balance(user),
                      .AvailableBalance = AvailableBalance(user),
                      .QuotaDate = user.QuotaDate,
                      .ShareFree = linkLimit ? std::optional(FreeLinks(user, call.Options, call.Now)) : std::nullopt,
                      .ShareUsed = user.LinksToday,
                      .ShareLimit = linkLimit,
                      .DownloadLimit = DownloadLimit(user, call.Now),
                      .DownloadRemaining = DownloadsLeft(user, call.Now),
                      .MembershipExpiresAt = user.MembershipEnd > 0 ? std::optional(user.MembershipEnd) : std::nullopt,
                      .TransferUnlimited = true,
                      .ShareUnlimited = !linkLimit});
}

Answer Ledger(Call& call)
{
    const Account& user = call.User();
    const int before = call.Number("before", 0);
    std::vector<CouponLedgerEntry> entries;
    for (const auto& [id, entry] : std::views::reverse(user.Ledger)) {
        if ((before == 0 || id < before) && entries.size() < PageSize)
            entries.push_back(entry);
    }
    return Json(CouponLedgerPage{std::move(entries)});
}

/// The coupons for submitted documents.
Answer Rewards(Call& call)
{
    const Account& user = call.User();
    std::vector<CouponReward> rewards;
    for (const auto& [id, entry] : std::views::reverse(user.Ledger)) {
        if (entry.SourceType == "contribution")
            rewards.push_back({.SubmissionId = user.Id,
                               .DocumentId = user.Id,
                               .RewardCount = entry.Delta,
                               .Status = "credited",
                               .RewardedAt = entry.CreatedAt});
    }
    return Json(CouponRewardPage{std::move(rewards), 4});
}

/// Transfers have no daily limit here, so all of them are free. So is what was paid when it was first asked for.
Answer Quote(Call& call)
{
    const Account& user = call.User();
    const auto command = call.Body<CouponQuoteCommand>();
    const bool isShare = command.ServiceType == "share";
    std::vector<QString> ids(command.RequestIds.begin(), command.RequestIds.end());
    const auto others = std::ranges::partition(ids, [&](const QString& id) { return user.Links.contains(id); });
    const int left = command.Units - int(others.begin() - ids.begin());
    const int paid = isShare ? std::max(0, left - FreeLinks(user, call.Options, call.Now)) : 0;
    const int free = command.Units - paid;
    const auto firstPaid = ids.begin() + std::min(ptrdiff_t(free), std::ssize(ids));
    return Json(CouponQuote{.AvailableBalance = AvailableBalance(user),
                            .Units = command.Units,
                            .FreeUnits = free,
                            .CouponCount = paid,
                            .CanReserve = paid <= AvailableBalance(user),
                            .CouponRequestIds = std::vector(firstPaid, ids.end()),
                            .FreeRequestIds = std::vector(ids.begin(), firstPaid),
                            .ShareUnlimited = isShare && !call.Options.FreeLinks});
}

Answer Reserve(Call& call)
{
    Account& user = call.User();
    const auto command = call.Body<CouponReserveCommand>();
    CouponOperation& operation = user.Operations[command.RequestId];
    const bool resumes = operation.Status == "released" && command.ResumeGeneration == operation.Generation;
    if (operation.Id.isEmpty() || resumes) {
        const QStringList resource = {command.SourceProvider, GuidText(command.SourceId), command.TargetParentId};
        operation = {.Id = GuidText(QUuid::createUuid()),
                     .UserId = user.Id,
                     .ServiceType = command.ServiceType,
                     .RequestId = command.RequestId,
                     .Resource = resource.join(':'),
                     .Source = "free",
                     .Status = "reserved",
                     .Generation = resumes ? operation.Generation + 1 : 1};
    }
    return Json(operation);
}

CouponOperation& NamedOperation(Call& call)
{
    for (auto& [requestId, operation] : call.User().Operations) {
        if (operation.Id == call.Name)
            return operation;
    }
    throw Refusal{404, "COUPON_OPERATION_NOT_FOUND", "权益记录不存在"};
}

Answer Operation(Call& call)
{
    return Json(NamedOperation(call));
}

Answer Release(Call& call)
{
    CouponOperation& operation = NamedOperation(call);
    if (operation.Status == "reserved")
        operation.Status = "released";
    return Json(operation);
}

Answer Complete(Call& call)
{
    CouponOperation& operation = NamedOperation(call);
    if (operation.Status == "released")
        throw Refusal{409, "COUPON_OPERATION_RELEASED", "原任务已释放，请刷新后确认重试"};
    operation.Status = "completed";
    return Json(operation);
}

/// Permission to fetch a file that the operation transfers.
Answer SourceTicket(Call& call)
{
    const CouponOperation& operation = NamedOperation(call);
    if (operation.Status == "released")
        throw Refusal{409, "COUPON_OPERATION_RELEASED", "原任务已释放，请刷新后确认重试"};
    const bool isQuark = operation.Resource.startsWith("quark:");
    const Drive drive = UserDrive(call, isQuark ? Provider::Quark : Provider::Baidu);
    const DriveFile& file = NamedFile(drive, call.InnerName);
    return isQuark ? Json(MakeQuarkTicket(call, drive, file)) : Json(MakeBaiduTicket(call, drive, file));
}

}

Routes WalletRoutes()
{
    return {{"GET", "me/coupons", Wallet},
            {"GET", "me/coupons/ledger", Ledger},
            {"GET", "me/coupons/rewards", Rewards},
            {"POST", "me/coupon-operations/quote", Quote},
            {"POST", "me/coupon-operations/reserve", Reserve},
            {"GET", "me/coupon-operations/*", Operation},
            {"POST", "me/coupon-operations/*/release", Release},
            {"POST", "me/coupon-operations/*/complete", Complete},
            {"POST", "me/coupon-operations/*/source/*/download-ticket", SourceTicket}};
}

}
