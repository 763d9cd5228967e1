/*
 * Plays the file servers of two drives: signs addresses, checks the requests that come to them,
 * and sends whole files or ranges. AskFileServer chooses by host, checks the expiry and hands over
 * to AskBaidu or AskQuark, which throw a Refusal for what they don't accept. The address and
 * ticket functions build the same paths that these two take apart, so a change on one side needs
 * its match on the other.
 */
#include "sampleservice/FileServers.h"
#include "base/Text.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Png.h"
#include "sampleservice/Submissions.h"

#include <QRegularExpression>
#include <QUrl>

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

/// Other hosts than Baidu's can't be told by their names: the tickets say which are allowed.
const QString QuarkHost = "files.quark-drive.tarvane.test";
const QString BlockPath = "/rest/2.0/pcs/superfile2";

// The path must come without a query, since that starts here. The expiry is in whole seconds,
// 28,800 after now, and each call brings a new sign, so two addresses of one file differ.
QString SignedAddress(const Call& call, const QString& host, const QString& path)
{
    const qint64 expiry = (call.Now + 8h).ToUnixTime() / 1s;
    return QString("https://%1%2?expires=%3&sign=%4").arg(host, path).arg(expiry).arg(GuidText(QUuid::createUuid()));
}

// The drive's key is itself two parts with a slash between them, so this gives four parts. With
// "file" or "link" in front there are five, the number that both servers check for.
QString FilePath(const Drive& drive, const DriveFile& file)
{
    return drive.Key() + "/" + GuidText(file.Id) + "/" + GuidText(file.VersionId());
}

/// What must come with a signed address. Both come from the ticket.
QString SecretOf(const QString& address)
{
    // Worked out from the address alone, so the ticket makers and AskQuark get the same value
    // without storing it.
    return "ticket=" + QUrlQuery(QUrl(address)).queryItemValue("sign").remove('-');
}

struct Range
{
    qint64 First;
    qint64 Last; // inclusive
};

// Nothing when the header is missing or has another form, such as "bytes=-500" or several ranges.
// The file is then sent whole.
std::optional<Range> RequestedRange(const Call& call, qint64 size)
{
    static const QRegularExpression form("^bytes=(\\d+)-(\\d*)$");
    const auto match = form.match(call.Header("Range"));
    if (!match.hasMatch())
        return {};
    // Of 1000 bytes, "bytes=900-" and "bytes=900-5000" both give 900 to 999, while "bytes=1000-"
    // starts behind the end and gets 416. An empty file has no range that fits.
    const Range range{match.captured(1).toLongLong(),
                      match.captured(2).isEmpty() ? size - 1 : std::min(size - 1, match.captured(2).toLongLong())};
    return range.First <= range.Last ? range : throw Refusal{416, "", ""};
}

Content Part(const Content& file, const Range& range)
{
    // Both ends count, so 900 to 999 are 100 bytes, and offset 0 of the part is byte 900 of the
    // file.
    return {range.Last - range.First + 1,
            [file, range](qint64 offset, std::span<char> into) { file.Copy(range.First + offset, into); }};
}

Answer SendDocument(const Call& call, const QString& versionId)
{
    const DocumentDetail* document = call.Catalogue.FindByVersion(QUuid(versionId));
    if (!document)
        throw Refusal{403, "", ""};
    return SendFile(call, call.Catalogue.File(*document), call.Catalogue.Pace(*document), "application/pdf");
}

/// Sends the file that the address names by its drive, user, id and version.
Answer SendDriveFile(Call& call, const QStringList& path)
{
    const Drive drive(call.Memory(), path[0] + "/" + path[1]);
    const DriveFile* file = drive.Find(QUuid(path[2]));
    // An address belongs to one version. When the file is gone or its version has changed, the
    // answer is 410 and not the new bytes.
    if (!file || file->VersionId() != QUuid(path[3]))
        throw Refusal{410, "", ""};
    return SendFile(call, call.Contents.Open(file->Content, file->SizeBytes), call.Contents.Pace(file->Content),
                    "application/octet-stream");
}

Answer Redirect(const Call& call, const QString& path)
{
    // The link came with the first suffix and this address takes the last, so with several
    // suffixes the client must follow to another domain. It also gets a sign and eight hours of
    // its own.
    const QString address = SignedAddress(call, "d1" + call.Settings.FileServerSuffixes.back(), path);
    return {.Status = 302, .Headers = {{"Location", address.toLatin1()}}};
}

/// The only part of a form that holds one file.
QByteArray FormFile(const Call& call)
{
    static const QRegularExpression form("^multipart/form-data;\\s*boundary=\"?([^\"]+)\"?$");
    const QByteArray boundary = form.match(call.Header("Content-Type")).captured(1).toLatin1();
    const QByteArray& body = call.Request.Body;
    // The head ends at the first blank line and the end is sought from the back, so a block may
    // itself contain blank lines. Without a closing boundary `end` is -1 and the form is refused;
    // an empty file has `end` at `head + 4` and passes.
    const qsizetype head = body.indexOf("\r\n\r\n"), end = body.lastIndexOf("\r\n--" + boundary + "--");
    if (boundary.isEmpty() || !body.startsWith("--" + boundary + "\r\n") || head < 0 || end < head + 4 ||
        !body.first(head).contains("name=\"file\""))
        throw Refusal{400, "", ""};
    return body.sliced(head + 4, end - head - 4);
}

/// What the drive answers to a block.
struct BlockReceipt
{
    int Errno = 0;
    QString Md5;

    RECORD(BlockReceipt, Errno, Md5)
};

Answer AskBaidu(Call& call, const QString& path)
{
    // The path starts with a slash, so "/file/x" splits into an empty part, "file" and "x", and
    // the first is dropped.
    const QStringList parts = path.split('/').sliced(1);
    // A session that came here would be one that leaks.
    if (!call.Header("Authorization").isNull() || !call.Header("Cookie").isNull())
        throw Refusal{403, "", ""};
    // Blocks are taken before the User-Agent is looked at, because that rule holds only for
    // downloads.
    if (call.Request.Method == "POST" && path == BlockPath)
        return Json(BlockReceipt{.Md5 = call.Contents.Keep(FormFile(call))});
    if (call.Request.Method != "GET" || call.Header("User-Agent") != call.Settings.FileServerUserAgent)
        throw Refusal{403, "", ""};
    // Two parts name a version in the catalogue, five a file in a user's drive.
    if (parts[0] == "file" && parts.size() == 2)
        return SendDocument(call, parts[1]);
    if (parts[0] == "file" && parts.size() == 5)
        return SendDriveFile(call, parts.sliced(1));
    // Only the first word changes, so the request that follows the redirect ends in SendDriveFile.
    if (parts[0] == "link" && parts.size() == 5)
        return Redirect(call, "/file/" + parts.sliced(1).join('/'));
    throw Refusal{404, "", ""};
}

/// Answers with the part's entity tag, its MD5.
Answer TakePart(const Call& call)
{
    // MakeQuarkPartTicket has put the size into the address, so a part that was cut short is
    // refused before it is kept.
    if (call.Request.Body.size() != call.Number("size", -1))
        throw Refusal{400, "", ""};
    // The tag is the block's name in upper case. Keep names its files in lower case, so a tag must
    // be lowered again before it can name a block.
    const QByteArray tag = call.Contents.Keep(call.Request.Body).toUpper().toLatin1();
    return {.Headers = {{"ETag", "\"" + tag + "\""}}};
}

Answer AskQuark(Call& call, const QString& path)
{
    const QStringList parts = path.split('/').sliced(1);
    const QByteArray secret = SecretOf(call.Request.Url).toLatin1();
    const bool isUpload = call.Request.Method == "PUT" && parts[0] == "upload";
    const bool isDownload = call.Request.Method == "GET" && parts[0] == "file" && parts.size() == 5;
    // An upload carries the secret as Authorization, a download as Cookie. The other header must
    // be missing or empty, so a request that sends both is refused.
    if (call.Header("Cookie") != (isUpload ? QByteArray() : secret) ||
        call.Header("Authorization") != (isUpload ? secret : QByteArray()))
        throw Refusal{403, "", ""};
    if (isUpload)
        return TakePart(call);
    return isDownload ? SendDriveFile(call, parts.sliced(1)) : throw Refusal{404, "", ""};
}

}

QString DocumentAddress(const Call& call, const QUuid& versionId)
{
    // This address leads straight to SendDocument, without the redirect that BaiduAddress goes
    // through.
    return SignedAddress(call, "d1" + call.Settings.FileServerSuffixes.front(), "/file/" + GuidText(versionId));
}

QString AvatarAddress(const Call& call, const QString& userId)
{
    return "https://avatars." + call.Settings.AvatarDomains.front() + "/" + userId + ".png";
}

QString BaiduAddress(const Call& call, const Drive& drive, const DriveFile& file)
{
    return SignedAddress(call, "d1" + call.Settings.FileServerSuffixes.front(), "/link/" + FilePath(drive, file));
}

QString BlockAddress(const Call& call)
{
    return SignedAddress(call, "c1" + call.Settings.FileServerSuffixes.front(), BlockPath);
}

CloudDownloadTicket MakeBaiduTicket(const Call& call, const Drive& drive, const DriveFile& file)
{
    return {.DocumentId = file.Id,
            .VersionId = file.VersionId(),
            .DownloadUrl = BaiduAddress(call, drive, file),
            .Filename = file.Name,
            .SizeBytes = file.SizeBytes,
            .IssuedAt = call.Now};
}

QuarkTicket MakeQuarkTicket(const Call& call, const Drive& drive, const DriveFile& file)
{
    // The address is made once and the cookie taken from it. A second call would bring another
    // sign, and the cookie would no longer fit.
    const QString address = SignedAddress(call, QuarkHost, "/file/" + FilePath(drive, file));
    return {.DocumentId = GuidText(file.Id),
            .Filename = file.Name,
            .SizeBytes = file.SizeBytes,
            .DownloadUrl = address,
            .AllowedHosts = {QuarkHost},
            .Headers = {{"Cookie", SecretOf(address)}},
            .MetadataVersion = file.Version()};
}

QuarkPartTicket MakeQuarkPartTicket(const Call& call, const QuarkUploadPart& part)
{
    const QString path = QString("/upload/%1/%2").arg(part.TaskId).arg(part.Number);
    // SecretOf finds the sign by its name, so the size that is added behind it doesn't change the
    // secret.
    const QString address = SignedAddress(call, QuarkHost, path) + "&size=" + QString::number(part.Size);
    return {.TaskId = part.TaskId,
            .Number = part.Number,
            .UploadUrl = address,
            .Headers = {{"authorization", SecretOf(address)}, {"x-oss-storage-class", "Standard"}},
            .Size = part.Size,
            .AllowedHosts = {QuarkHost}};
}

Answer SendFile(const Call& call, const Content& file, std::chrono::milliseconds pace, const QByteArray& type)
{
    Answer answer{.Headers = {{"Content-Type", type}, {"Accept-Ranges", "bytes"}}, .Body = file, .Pace = pace};
    // A range changes status and body together, and Content-Range tells the place in the whole
    // file, such as "bytes 900-999/1000".
    if (const auto range = RequestedRange(call, file.Size)) {
        answer.Status = 206;
        answer.Body = Part(file, *range);
        answer.Headers.push_back({"Content-Range", "bytes " + QByteArray::number(range->First) + "-" +
                                                       QByteArray::number(range->Last) + "/" +
                                                       QByteArray::number(file.Size)});
    }
    return answer;
}

std::optional<Answer> AskFileServer(Call& call)
{
    const QUrl url(call.Request.Url);
    // Only the end of the host counts, so "d1" and "c1" reach the same server.
    const bool isBaidu = std::ranges::any_of(call.Settings.FileServerSuffixes, [&](const QString& suffix) {
        return url.host().endsWith(suffix, Qt::CaseInsensitive);
    });
    // Pictures come before the expiry check, since AvatarAddress gives them no expiry.
    if (url.host() == "avatars." + call.Settings.AvatarDomains.front())
        return Answer{.Headers = {{"Content-Type", "image/png"}}, .Body = MakeAvatar(url.path().toLatin1())};
    if (!isBaidu && url.host() != QuarkHost)
        return {};
    const bool isSubmission = !call.Query("uploadid").isEmpty(); // its addresses have no signature
    // A missing expiry reads as 0, which is long past, so such an address is refused. One that
    // expires in the current second still works.
    if (isSubmission ? !IsPartOfSubmission(call) : call.Query("expires").toLongLong() < call.Now.ToUnixTime() / 1s)
        throw Refusal{403, "", ""};
    return isBaidu ? AskBaidu(call, url.path()) : AskQuark(call, url.path());
}

}
