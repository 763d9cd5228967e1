/*
 * Shows a user's coupons and allowances and handles the operations that pay for transfers between
 * drives. Reserve creates an operation and funds it with a free transfer or a coupon, SourceTicket
 * lets the client fetch files under it, and then Complete settles it or Release gives it back. The
 * operations lie in the user's account by request id, but the later calls name them by their own
 * id. Quote only calculates and reserves nothing.
 */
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
    // A limit without a value means unlimited. The free count is then left out as well, and the
    // matching unlimited flag is set.
    const std::optional<int> linkLimit = LinkLimit(user, call.Options, call.Now);
    const std::optional<int> transferLimit = call.Options.FreeTransfers;
    return Json(
        CouponAccount{.Balance = Balance(user),
                      .AvailableBalance = AvailableBalance(user),
                      .QuotaDate = user.QuotaDate,
                      .ShareFree = linkLimit ? std::optional(FreeLinks(user, call.Options, call.Now)) : std::nullopt,
                      .TransferFree = transferLimit ? std::optional(FreeTransfers(user, call.Options)) : std::nullopt,
                      .ShareUsed = user.LinksToday,
                      .TransferUsed = user.TransfersToday,
                      .ShareLimit = linkLimit,
                      .TransferLimit = transferLimit,
                      .DownloadLimit = DownloadLimit(user, call.Now),
                      .DownloadRemaining = DownloadsLeft(user, call.Now),
                      .MembershipExpiresAt = user.MembershipEnd > 0 ? std::optional(user.MembershipEnd) : std::nullopt,
                      .TransferUnlimited = !transferLimit,
                      .ShareUnlimited = !linkLimit});
}

Answer Ledger(Call& call)
{
    const Account& user = call.User();
    const int before = call.Number("before", 0);
    std::vector<CouponLedgerEntry> entries;
    for (const auto& [id, entry] : std::views::reverse(user.Ledger)) {
        // A "before" of 0 means from the newest. To go on, the client passes the smallest id it
        // has: 41 gives the entries from 40 downwards.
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

/// Tells what links or transfers cost. A repeated request for a document's link is free.
Answer Quote(Call& call)
{
    const Account& user = call.User();
    const auto command = call.Body<CouponQuoteCommand>();
    const bool isShare = command.ServiceType == "share";
    std::vector<QString> ids(command.RequestIds.begin(), command.RequestIds.end());
    // Moves the ids that already have a link to the front, and `others` begins behind them. Take 5
    // units, 2 known ids and 1 free link today: 3 are left, 2 must be paid, and 3 are free. The
    // first three ids are then the free ones, and the last two need coupons.
    const auto others = std::ranges::partition(ids, [&](const QString& id) { return user.Links.contains(id); });
    const int left = command.Units - int(others.begin() - ids.begin());
    const int freeToday = isShare ? FreeLinks(user, call.Options, call.Now) : FreeTransfers(user, call.Options);
    const int paid = std::max(0, left - freeToday);
    const int free = command.Units - paid;
    // There may be fewer ids than units, so the position is kept from running past the end.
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

/// Takes a free transfer of today or sets a coupon aside. Returns which.
QString Fund(const Call& call, Account& user, bool allowsCoupon)
{
    // A free transfer is used first, even if the user allows a coupon, and is counted at once. For
    // a coupon, nothing is moved here: the reserved operation stands for it until Complete takes
    // it.
    if (FreeTransfers(user, call.Options) > 0) {
        user.TransfersToday++;
        return "free";
    }
    if (!allowsCoupon)
        throw Refusal{409, "COUPON_CONFIRM_REQUIRED", "今日免费互传额度已用完，继续互传需要 1 张Tarvane券。"};
    if (AvailableBalance(user) < 1)
        throw Refusal{409, "COUPON_INSUFFICIENT", "Tarvane券不足，请先获取"};
    return "coupon";
}

/// A repeated request finds its reservation. One that was given back is taken up again by whoever names it.
Answer Reserve(Call& call)
{
    Account& user = call.User();
    const auto command = call.Body<CouponReserveCommand>();
    // The lookup creates an empty operation for a new request id. Its id is filled in only after
    // Fund has succeeded, so a request that was refused still counts as new the next time.
    CouponOperation& operation = user.Operations[command.RequestId];
    const bool isNew = operation.Id.isEmpty();
    // Only a released operation can be resumed, and only by its current generation. If it was
    // released at generation 1, a request naming 1 reserves it again and raises it to 2. After
    // another release, a late repeat naming 1 just gets the record back and takes nothing.
    if (!isNew && (operation.Status != "released" || command.ResumeGeneration != operation.Generation))
        return Json(operation);
    // Fund may throw, so it comes before the status changes. A failed attempt to resume leaves the
    // operation released.
    operation.Source = Fund(call, user, command.AllowCoupon);
    operation.Status = "reserved";
    if (isNew) {
        // SourceTicket splits this text at the colons again and relies on the order: provider
        // first, then the source's id.
        const QStringList resource = {command.SourceProvider, GuidText(command.SourceId), command.TargetParentId};
        operation.Id = GuidText(QUuid::createUuid());
        operation.UserId = user.Id;
        operation.ServiceType = command.ServiceType;
        operation.RequestId = command.RequestId;
        operation.Resource = resource.join(':');
    } else {
        operation.Generation++;
    }
    return Json(operation);
}

CouponOperation& NamedOperation(Call& call)
{
    // The map is sorted by request id, so an operation's own id has to be searched for. Only the
    // operations of the calling user are seen.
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
    // Must come before the status changes, or the free transfer would not be given back. A coupon
    // needs no return, as it has not left the balance yet. Releasing twice changes nothing the
    // second time.
    if (operation.Status == "reserved" && operation.Source == "free")
        call.User().TransfersToday = std::max(0, call.User().TransfersToday - 1);
    if (operation.Status == "reserved")
        operation.Status = "released";
    return Json(operation);
}

Answer Complete(Call& call)
{
    CouponOperation& operation = NamedOperation(call);
    RequireReserved(call.User(), operation.Id);
    // Here a coupon really leaves the balance. A free transfer was already counted by Fund.
    if (HoldsCoupon(operation))
        MoveCoupons(call.User(), -1, "transfer", "网盘互传", call.Now);
    operation.Status = "completed";
    return Json(operation);
}

/// Permission to fetch a file that the operation transfers.
Answer SourceTicket(Call& call)
{
    const CouponOperation& operation = NamedOperation(call);
    RequireReserved(call.User(), operation.Id);
    const QStringList resource = operation.Resource.split(':');
    // Any provider other than "quark" is read as Baidu.
    const bool isQuark = resource[0] == "quark";
    const Drive drive = UserDrive(call, isQuark ? Provider::Quark : Provider::Baidu);
    const DriveFile& file = NamedFile(drive, call.InnerName);
    // The source may be the file itself or a folder at any depth above it.
    if (!drive.IsWithin(file.Id, QUuid(resource[1])))
        throw Refusal{403, "COUPON_OPERATION_INVALID", "文件不属于此互传任务"};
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
