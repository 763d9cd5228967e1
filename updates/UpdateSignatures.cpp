/*
 * Turns a signed text into a manifest, or refuses it. `Verify` limits the size, then `Read`
 * unpacks the envelope, checks the ECDSA signature over the decoded payload and only after that
 * parses the payload and checks its rules. Whether the manifest is in force is a separate
 * question, asked only when the caller gives a time. Errors that aren't worded for the user get a
 * general message on the way out.
 */
#include "updates/UpdateSignatures.h"

#include "base/Deployment.h"
#include "base/Digest.h"
#include "base/Json.h"
#include "updates/ReleaseTarget.h"
#include "updates/UpdateFailures.h"

#include <QRegularExpression>
#include <QUrl>

#include <openssl/ecdsa.h>
#include <openssl/pem.h>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// These products are computed as int before they are widened. 512 MiB is 536,870,912 and fits;
// 2048 * 1024 * 1024 would not.
constexpr qint64 MostPackageBytes = 256 * 1024 * 1024;
constexpr qint64 MostFileBytes = 512 * 1024 * 1024; // of one file, and of all together
constexpr size_t MostFiles = 256;
constexpr qsizetype MostNotes = 4000;
constexpr qsizetype LongestPath = 180;

// Line breaks and spaces within the text are dropped, but any other foreign character fails the
// decoding instead of being skipped. A null text is refused, while an empty one gives empty bytes.
QByteArray Decode(const QString& text)
{
    const QByteArray digits = text.simplified().remove(' ').toLatin1();
    const auto result = QByteArray::fromBase64Encoding(digits, QByteArray::AbortOnBase64DecodingErrors);
    if (text.isNull() || !result)
        throw Exception(ErrorKind::InvalidData, "Not Base64");
    return *result;
}

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

Key ReadKey(const QByteArray& pem)
{
    // The BIO reads straight from the memory of `pem` and makes no copy, so `pem` has to stay
    // unchanged until the key is read.
    const std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new_mem_buf(pem.constData(), int(pem.size())), BIO_free);
    Key key(PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
    if (!key)
        throw Exception(ErrorKind::Crypto, "The build has no usable key for updates");
    return key;
}

// The verification takes its algorithm from the key, so this is what ties it to one curve. A key
// of another kind gives false.
bool IsOnP256(const Key& key)
{
    char curve[32] = "";
    return EVP_PKEY_get_group_name(key.get(), curve, sizeof curve, nullptr) && curve == std::string_view("prime256v1");
}

/// OpenSSL's form of a signature that consists of its two numbers, 32 bytes each. Empty for any other.
QByteArray ToDer(const QByteArray& signature)
{
    constexpr int half = 32;
    if (signature.size() != 2 * half)
        return {};
    const auto* bytes = reinterpret_cast<const unsigned char*>(signature.constData());
    const std::unique_ptr<ECDSA_SIG, decltype(&ECDSA_SIG_free)> numbers(ECDSA_SIG_new(), ECDSA_SIG_free);
    // The signature object takes over both numbers and frees them with itself.
    ECDSA_SIG_set0(numbers.get(), BN_bin2bn(bytes, half, nullptr), BN_bin2bn(bytes + half, half, nullptr));
    // Given a null pointer, OpenSSL allocates the buffer, which `owner` frees after the result has
    // copied it. The 64 bytes become 72 at most: two numbers of up to 33 bytes, each with a 2-byte
    // header, and 2 bytes around them.
    unsigned char* der = nullptr;
    const int size = i2d_ECDSA_SIG(numbers.get(), &der);
    const std::unique_ptr<unsigned char, void (*)(unsigned char*)> owner(der, [](auto* data) { OPENSSL_free(data); });
    return {reinterpret_cast<const char*>(der), size};
}

// A signature of the wrong length arrives as an empty `der` and fails. The comparisons with 1
// matter, because OpenSSL reports some errors as negative numbers, which would count as true.
bool IsSigned(const QByteArray& payload, const QByteArray& signature, const QByteArray& publicKey)
{
    const Key key = ReadKey(publicKey);
    const QByteArray der = ToDer(signature);
    const auto bytes = [](const QByteArray& data) { return reinterpret_cast<const unsigned char*>(data.constData()); };
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    return IsOnP256(key) && EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
           EVP_DigestVerify(check.get(), bytes(der), size_t(der.size()), bytes(payload), size_t(payload.size())) == 1;
}

/// Whether packages may come from this address: from the service's own host, below "/updates/".
bool AllowedUri(const QString& address, const QByteArray& service)
{
    const QUrl url(address, QUrl::StrictMode);
    // No port counts as 443, so an explicit 443 passes and 8443 doesn't. The path is judged after
    // its dots are resolved: "/updates/../x" becomes "/x" and is refused. Percent signs are looked
    // for in the raw address, as `QUrl` may have decoded them.
    return url.scheme() == "https" && url.host() == QUrl(service).host() && url.port(443) == 443 &&
           url.userInfo().isEmpty() && !url.hasQuery() && !url.hasFragment() && !address.contains('%') &&
           !address.contains('\\') && url.adjusted(QUrl::NormalizePathSegments).path().startsWith("/updates/");
}

bool IsVersion(const QString& text)
{
    static const QRegularExpression form("\\A[0-9]{1,9}(\\.[0-9]{1,9}){1,3}\\z");
    return form.match(text).hasMatch();
}

bool IsForThisProgram(const UpdateManifest& manifest, const Deployment& deployment)
{
    return manifest.Schema == 1 && manifest.Product == ReleaseTarget::Product &&
           manifest.Rid == ReleaseTarget::Platform && manifest.Protocol == 1 && manifest.DataSchema == 1 &&
           manifest.Sequence > 0 && IsVersion(manifest.Version) && manifest.Size > 0 &&
           manifest.Size <= MostPackageBytes && IsSha256(manifest.Sha256) &&
           AllowedUri(manifest.Url, deployment.ServiceOrigin) && !manifest.Notes.isNull() &&
           manifest.Notes.size() <= MostNotes && !manifest.Files.IsEmpty() && manifest.Files.size() <= MostFiles &&
           manifest.IssuedAt < manifest.ExpiresAt;
}

bool AreValid(const List<UpdateFile>& files)
{
    std::set<QString> seen; // other systems don't tell names apart by their case
    return std::ranges::all_of(files, [&](const UpdateFile& file) {
        // The insertion fails for a path already seen, so "Docs/a.txt" and "docs/A.txt" can't both
        // be listed. Empty files are allowed.
        return UpdateSignatures::SafeRelative(file.Path) && seen.insert(file.Path.toLower()).second && file.Size >= 0 &&
               file.Size <= MostFileBytes && IsSha256(file.Sha256);
    });
}

bool AreComplete(const List<UpdateFile>& files)
{
    // Relies on `AreValid` having run: with no negative sizes and at most 256 files of 512 MiB,
    // the sum stays within 128 GiB and can't overflow.
    qint64 size = 0;
    for (const UpdateFile& file : files)
        size += file.Size;
    return size <= MostFileBytes && std::ranges::all_of(ReleaseTarget::RequiredFiles, [&](const char* name) {
               return std::ranges::count(files, name, &UpdateFile::Path) > 0;
           });
}

void Validate(const UpdateManifest& manifest, const Deployment& deployment)
{
    Require(IsForThisProgram(manifest, deployment), "此更新不适用于当前Tarvane版本或平台。");
    Require(AreValid(manifest.Files), "更新文件列表无效。");
    Require(AreComplete(manifest.Files), "更新包缺少必要程序或许可文件。");
}

/// A feed that somebody holds back, so that users miss what a release mends, is refused after a month at the latest.
bool IsInForce(const UpdateManifest& manifest, const DateTime& now)
{
    // Allows for a clock that is up to five minutes slow: a manifest issued at 12:00 passes at
    // 11:56 but not at 11:54. At the very moment of expiry it is already refused.
    return manifest.IssuedAt <= now + 5min && now < manifest.ExpiresAt &&
           manifest.ExpiresAt <= manifest.IssuedAt + std::chrono::days(31);
}

UpdateManifest Read(const QByteArray& signedText, const Deployment& deployment)
{
    const auto envelope = ReadJson<SignedUpdate>(signedText, JsonNames::AsDeclared);
    Require(envelope.has_value(), "更新清单为空。");
    const QByteArray payload = Decode(envelope->Payload);
    // Has to stay ahead of the parsing below, so that unsigned content is never interpreted as a
    // manifest.
    Require(IsSigned(payload, Decode(envelope->Signature), deployment.UpdateKey), "更新签名无效，已停止更新。");
    const auto manifest = ReadJson<UpdateManifest>(payload, JsonNames::AsDeclared);
    Require(manifest.has_value(), "更新内容为空。");
    Validate(*manifest, deployment);
    return *manifest;
}

}

UpdateManifest UpdateSignatures::Verify(const QByteArray& signedText, const Deployment& deployment,
                                        const std::optional<DateTime>& now)
{
    Require(signedText.size() <= MostBytes, "更新清单过大。");
    try {
        const UpdateManifest manifest = Read(signedText, deployment);
        Require(!now || IsInForce(manifest, *now), "更新清单已过期或时间无效，请稍后重试并检查系统时间。");
        return manifest;
    } catch (const Exception& error) {
        // Messages from `Require` pass unchanged; others, such as "Not Base64", are replaced but
        // keep their place.
        if (error.IsForUser())
            throw;
        throw Exception::ForUser(ErrorKind::InvalidData, "更新清单或签名无效，已停止更新。", error.Place());
    }
}

// Each part between slashes has to match by itself. "console.txt" passes and "con.txt" doesn't;
// ".." fails because no part may end in a dot, and a leading or doubled slash fails because it
// makes an empty part.
bool UpdateSignatures::SafeRelative(const QString& path)
{
    // Windows keeps some names for devices, whatever follows their first dot.
    static const QRegularExpression name("\\A(?!(?i:con|prn|aux|nul|com[1-9]|lpt[1-9])(\\.|\\z))"
                                         "[A-Za-z0-9._-]*[A-Za-z0-9_-]\\z");
    return path.size() <= LongestPath && path.compare(ReleaseTarget::SignedText, Qt::CaseInsensitive) != 0 &&
           std::ranges::all_of(path.split('/'), [&](const QString& each) { return name.match(each).hasMatch(); });
}

}
