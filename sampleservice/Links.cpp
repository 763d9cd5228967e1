/*
 * Makes share links, charges users for them and opens them as trees of files. OpenLink looks first
 * in the shares from the options, then in the links that AddLink has kept in memory, and last in
 * the public list, which is built anew from the catalogue each time. An unknown id, a wrong code
 * and an expired link give the same empty result.
 */
#include "sampleservice/Links.h"

#include "base/Text.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Times.h"
#include "sampleservice/drives/UserDrives.h"

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

constexpr size_t PublicLinkCount = 45;
const QString PublicCode = "q7v2";

// Keeps the first eight of the UUID's sixteen bytes. There is no way back, so OpenPublicLink
// compares the short form of each link's id.
QString ShareIdOf(const QUuid& id)
{
    return QString::fromLatin1(id.toRfc4122().toHex().first(16));
}

QString BaiduAddress(const Call& call, const QUuid& id)
{
    // The "1" belongs to the address and not to the id, so it must be dropped before OpenLink is
    // asked.
    return "https://" + call.Settings.BaiduShareHost + "/s/1" + ShareIdOf(id);
}

QString QuarkAddress(const Call& call, const QUuid& id)
{
    return "https://" + call.Settings.QuarkShareHost + "/s/" + ShareIdOf(id);
}

std::vector<DriveFile> FilesOf(const Call& call, const DocumentDetail& document)
{
    std::vector<SampleFile> files{{document.Title + "/附件/"}};
    for (const FileVersion& version : document.Versions)
        files.push_back({document.Title + "/" + version.Filename, version.SizeBytes, Contents::OfDocument(document)});
    return MakeTree(files, call.Now);
}

std::vector<DriveFile> FilesOf(Call& call, const ShareLink& link)
{
    // A link with a drive names a file there; one without holds a document's id in FileId. An
    // unknown document gives an empty tree, which still counts as an opened link.
    if (!link.Drive.isEmpty())
        return Drive(call.Memory(), link.Drive).Tree(link.FileId);
    const DocumentDetail* document = call.Catalogue.Find(link.FileId);
    return document ? FilesOf(call, *document) : std::vector<DriveFile>();
}

std::optional<std::vector<DriveFile>> OpenPublicLink(const Call& call, const QString& shareId, const QString& code)
{
    const std::vector<UserShareItem> links = PublicLinks(call);
    const auto link =
        std::ranges::find(links, shareId, [](const UserShareItem& each) { return ShareIdOf(QUuid(each.Id)); });
    if (link == links.end() || link->Availability == "expired" || code != PublicCode)
        return {};
    // Find can't return null here, because PublicLinks takes its ids from this same catalogue.
    return FilesOf(call, *call.Catalogue.Find(QUuid(link->Id)));
}

}

DocumentShare AddLink(Call& call, const QString& drive, const QUuid& id)
{
    // One random UUID serves twice: its beginning becomes the link's id and its last four
    // characters the code.
    const QUuid chance = QUuid::createUuid();
    const ShareLink link{
        .Drive = drive, .FileId = id, .Code = GuidText(chance).last(4), .ExpiresAt = call.Now + 24h * 7};
    call.Memory().Links[ShareIdOf(chance)] = link;
    return {BaiduAddress(call, chance), link.Code, link.ExpiresAt};
}

void ChargeLink(const Call& call, Account& user, bool allowsCoupon, const QString& name)
{
    // Counted before LinksToday goes up, so that this link doesn't count against itself.
    const int free = FreeLinks(user, call.Options, call.Now);
    user.LinksToday++;
    if (free > 0)
        return;
    // Without consent the call ends here, before the balance is looked at and any coupon is moved.
    if (!allowsCoupon)
        throw Refusal{409, "COUPON_CONFIRM_REQUIRED", "今日免费分享额度已用完，继续分享需要 1 张Tarvane券。"};
    if (AvailableBalance(user) < 1)
        throw Refusal{409, "COUPON_INSUFFICIENT", "Tarvane券不足，请先获取"};
    MoveCoupons(user, -1, "share", name, call.Now);
}

std::vector<UserShareItem> PublicLinks(const Call& call)
{
    static constexpr const char* availabilities[] = {"accessible", "accessible", "unchecked", "code_required",
                                                     "expired"};
    std::vector<UserShareItem> links;
    const auto& documents = call.Catalogue.Documents();
    for (size_t i = 0; i < std::min(PublicLinkCount, documents.size()); i++) {
        const DocumentDetail& document = documents[i];
        // Provider and availability repeat after 3 and 5 links, so 15 links show each pairing.
        // Position 9 is a Quark link, as 9 % 3 is 0, and expired, as 9 % 5 is 4.
        const bool isBaidu = i % 3 != 0;
        const QString availability = availabilities[i % std::size(availabilities)];
        links.push_back({.Id = GuidText(document.Id),
                         .Name = document.Title,
                         .Number = document.DocumentNo,
                         .Provider = isBaidu ? "baidu" : "quark",
                         .Link = isBaidu ? BaiduAddress(call, document.Id) : QuarkAddress(call, document.Id),
                         .Code = PublicCode,
                         .Sharer = "示例用户",
                         .SharedOn = DayText(document.UpdatedAt),
                         .ReviewStatus = "approved",
                         .Availability = availability,
                         .CheckedOn = availability == "unchecked" ? "" : DayText(call.Now)});
    }
    return links;
}

std::optional<std::vector<DriveFile>> OpenLink(Call& call, const QString& shareId, const QString& code)
{
    const auto& shares = call.Options.Shares;
    const auto share = std::ranges::find(shares, shareId, &SampleShare::Id);
    // A share from the options wins over a kept link with the same id, and it has no expiry.
    if (share != shares.end())
        return share->Passcode == code ? std::optional(MakeTree(share->Files, call.Now)) : std::nullopt;
    const ShareLink* link = call.Memory().Links.Find(shareId);
    if (!link)
        return OpenPublicLink(call, shareId, code);
    // At the very moment of ExpiresAt the link is already closed.
    return link->Code == code && link->ExpiresAt > call.Now ? std::optional(FilesOf(call, *link)) : std::nullopt;
}

}
