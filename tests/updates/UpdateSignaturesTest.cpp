/*
 * Checks which signed update manifests are accepted. The helpers start from GoodManifest, sign it
 * with the test key and pass it to UpdateSignatures::Verify; RefusalOf returns the user's message,
 * or an empty text on success. The first test breaks the signature or the envelope, while later
 * ones sign an altered manifest afresh, so that its content is what gets refused. SafeRelative,
 * which judges file paths, is tested directly.
 */
#include "updates/UpdateSignatures.h"
#include "base/Deployment.h"
#include "base/Json.h"
#include "tests/updates/Refusal.h"
#include "tests/updates/ReleaseKey.h"
#include "tools/release/Signing.h"

#include <gtest/gtest.h>

#include <openssl/ec.h>
#include <openssl/pem.h>

namespace Quillmere {

using namespace std::chrono_literals;

namespace {

constexpr char WrongSignature[] = "更新签名无效，已停止更新。";
constexpr char Malformed[] = "更新清单或签名无效，已停止更新。";
constexpr char NotForUs[] = "此更新不适用于当前Tarvane版本或平台。";
constexpr char WrongFiles[] = "更新文件列表无效。";
constexpr char Incomplete[] = "更新包缺少必要程序或许可文件。";
constexpr char WrongTime[] = "更新清单已过期或时间无效，请稍后重试并检查系统时间。";

// A fixed time keeps the results independent of the system's clock.
const DateTime Now = *DateTime::FromText("2026-03-01T08:00:00+08:00");
const QString Hash(64, 'a');

// Valid for exactly the longest period allowed, 31 days, so that one more second is too much.
UpdateManifest GoodManifest()
{
    return {.Schema = 1,
            .Product = "Tarvane",
            .Version = "1.0",
            .Sequence = 2,
            .Rid = "linux-x64",
            .Protocol = 1,
            .DataSchema = 1,
            .Url = "https://library.tarvane.test/updates/r2.zip",
            .Size = 1,
            .Sha256 = Hash,
            .IssuedAt = Now,
            .ExpiresAt = Now + std::chrono::days(31),
            .Notes = "新增功能",
            .Files = {{"Quillmere", 1, Hash}, {"THIRD-PARTY-NOTICES.txt", 1, Hash}}};
}

QByteArray Sign(const QByteArray& payload)
{
    return SignUpdate(payload, ReleaseKey());
}

QByteArray Sign(const UpdateManifest& manifest)
{
    return Sign(WriteJson(manifest, JsonNames::AsDeclared));
}

// Without a time, Verify leaves the period of validity unchecked.
QString RefusalOf(const QByteArray& signedText, const std::optional<DateTime>& now = {})
{
    return Refusal([&] { UpdateSignatures::Verify(signedText, Deployment::OfBuild(), now); });
}

QByteArray NewPrivateKey(const char* curve)
{
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen(curve), EVP_PKEY_free);
    const std::unique_ptr<BIO, void (*)(BIO*)> text(BIO_new(BIO_s_mem()), BIO_free_all);
    PEM_write_bio_PrivateKey(text.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    char* data = nullptr;
    const auto size = BIO_get_mem_data(text.get(), &data);
    // Copies the bytes, which belong to the BIO and are freed with it on return.
    return {data, qsizetype(size)};
}

}

TEST(UpdateSignatures, AcceptOnlyThePublishersText)
{
    const UpdateManifest manifest = GoodManifest();
    const QByteArray good = Sign(manifest);
    EXPECT_EQ(UpdateSignatures::Verify(good, Deployment::OfBuild(), Now), manifest);

    const QByteArray payload = WriteJson(manifest, JsonNames::AsDeclared);
    // Properly signed, but with keys the build does not know.
    for (const char* curve : {"P-256", "P-384"})
        EXPECT_EQ(RefusalOf(SignUpdate(payload, NewPrivateKey(curve))), WrongSignature) << curve;
    const auto envelope = *ReadJson<SignedUpdate>(good, JsonNames::AsDeclared);
    // Puts other content beside the original signature.
    const auto altered = [&](const QByteArray& content) {
        return WriteJson(SignedUpdate{QString::fromLatin1(content.toBase64()), envelope.Signature},
                         JsonNames::AsDeclared);
    };
    EXPECT_EQ(RefusalOf(altered(payload)), "");
    // The blank does not change what the JSON means, but the signature covers the exact bytes.
    EXPECT_EQ(RefusalOf(altered(payload + ' ')), WrongSignature);
    EXPECT_EQ(RefusalOf(altered(QByteArray(payload).replace(R"("Sequence":2)", R"("Sequence":3)"))), WrongSignature);
    // Four Base64 characters are one whole group, so the rest still decodes and fails as a
    // signature, not as malformed text.
    EXPECT_EQ(
        RefusalOf(WriteJson(SignedUpdate{envelope.Payload, envelope.Signature.chopped(4)}, JsonNames::AsDeclared)),
        WrongSignature);

    // A null envelope and a null content have messages of their own.
    EXPECT_EQ(RefusalOf("null"), "更新清单为空。");
    EXPECT_EQ(RefusalOf(Sign("null")), "更新内容为空。");
    // Padded to exactly 262144 bytes it passes, since blanks around the envelope are not signed;
    // one more byte is too many.
    EXPECT_EQ(RefusalOf(good + QByteArray(256 * 1024 - good.size(), ' ')), "");
    EXPECT_EQ(RefusalOf(good + QByteArray(256 * 1024 + 1 - good.size(), ' ')), "更新清单过大。");
    // Parsing fails at different depths: in the envelope, in the signed content, at a field's
    // type, or at the signature's encoding.
    for (const QByteArray& text : {QByteArray(), QByteArray("{}"), good.chopped(1), Sign("1"), Sign("{\"Size\":\"1\"}"),
                                   QByteArray(R"({"Payload":"e30=","Signature":"?"})")})
        EXPECT_EQ(RefusalOf(text), Malformed) << text.constData();

    Deployment other = Deployment::OfBuild();
    other.UpdateKey = "";
    EXPECT_EQ(Refusal([&] { UpdateSignatures::Verify(good, other); }), Malformed) << "a build without a key";
}

TEST(UpdateSignatures, AcceptOnlyReleasesThatCanRunHere)
{
    const auto refusal = [](auto change) {
        UpdateManifest manifest = GoodManifest();
        change(manifest);
        return RefusalOf(Sign(manifest));
    };
    using Change = void (*)(UpdateManifest&);
    // One deviation in each case. A version of one number or of five is refused, and 268'435'457
    // is one byte over 256 MiB. The 257 files share a name but still give the message for the
    // head, so their count is judged before their names.
    const Change wrongHeads[] = {
        [](auto& m) { m.Schema = 2; },
        [](auto& m) { m.Product = "tarvane"; },
        [](auto& m) { m.Rid = "linux-arm64"; },
        [](auto& m) { m.Protocol = 2; },
        [](auto& m) { m.DataSchema = 2; },
        [](auto& m) { m.Sequence = 0; },
        [](auto& m) { m.Version = "1"; },
        [](auto& m) { m.Version = "1.2.3.4.5"; },
        [](auto& m) { m.Size = 0; },
        [](auto& m) { m.Size = 268'435'457; },
        [](auto& m) { m.Sha256 += 'a'; },
        [](auto& m) { m.Notes = QString(); },
        [](auto& m) { m.Notes = QString(4001, QChar(u'新')); },
        [](auto& m) { m.Files = {}; },
        [](auto& m) { m.Files = std::vector(257, UpdateFile{"a", 1, Hash}); },
        [](auto& m) { m.ExpiresAt = m.IssuedAt; },
    };
    for (const Change& change : wrongHeads)
        EXPECT_EQ(refusal(change), NotForUs) << "case " << &change - wrongHeads;
    // Each address breaks a rule: scheme, host, folder, port, user, query, fragment, escape,
    // parent folder, and a relative form.
    for (const char* address :
         {"http://library.tarvane.test/updates/a", "https://other.test/updates/a", "https://library.tarvane.test/a",
          "https://library.tarvane.test:444/updates/a", "https://me@library.tarvane.test/updates/a",
          "https://library.tarvane.test/updates/a?b", "https://library.tarvane.test/updates/a#b",
          "https://library.tarvane.test/updates/%61", "https://library.tarvane.test/updates/../a", "/updates/a"})
        EXPECT_EQ(refusal([&](auto& m) { m.Url = address; }), NotForUs) << address;

    const auto withFile = [&](const UpdateFile& file) {
        return refusal([&](auto& m) { m.Files = {m.Files[0], m.Files[1], file}; });
    };
    // An empty file and upper-case digits in the digest are allowed.
    EXPECT_EQ(withFile({"a/b-1.so.2", 0, Hash.toUpper()}), "");
    EXPECT_EQ(withFile({"quillmere", 1, Hash}), WrongFiles) << "one name on other systems";
    EXPECT_EQ(withFile({"a", -1, Hash}), WrongFiles);
    EXPECT_EQ(withFile({"a", 1, Hash.chopped(1)}), WrongFiles);
    // 512 << 20 is 536870912 bytes; with the two files of 1 byte each the sum is 536870914.
    EXPECT_EQ(withFile({"a", 512 << 20, Hash}), Incomplete) << "too much together";
    EXPECT_EQ(refusal([](auto& m) { m.Files = {m.Files[0]}; }), Incomplete);
    EXPECT_EQ(refusal([](auto& m) { m.Files = {{"quillmere", 1, Hash}, m.Files[1]}; }), Incomplete) << "another file";
}

TEST(UpdateSignatures, KeepFilesInTheirFolder)
{
    // These come close to forbidden names: Windows reserves com1 but not com0, and con but not
    // console. The name release.signed.json is barred at the top level, not in a subfolder.
    for (const char* path : {"a", "a/b.txt", ".hidden", "com0", "console.txt", "sub/release.signed.json"})
        EXPECT_TRUE(UpdateSignatures::SafeRelative(path)) << path;
    // Device names are refused whatever their case, in subfolders and with extensions; so is a dot
    // or blank at the end.
    for (const char* path : {"", " ", "/a", "a/", "a//b", ".", "a/../b", "a/./b", "a\\b", "a.", "a ", "a b", "中",
                             "a\n", "dir/aux.dll", "Com1", "nul.tar.gz", "Release.Signed.json"})
        EXPECT_FALSE(UpdateSignatures::SafeRelative(path)) << path;
    // 180 characters are the longest path allowed.
    EXPECT_TRUE(UpdateSignatures::SafeRelative(QString(180, 'a')));
    EXPECT_FALSE(UpdateSignatures::SafeRelative(QString(181, 'a')));
}

TEST(UpdateSignatures, AcceptAFeedOnlyInItsTime)
{
    const QByteArray good = Sign(GoodManifest());
    // A clock 4 minutes behind the issue time is tolerated, one 6 minutes behind is not.
    EXPECT_EQ(RefusalOf(good, Now + (-4min)), "");
    EXPECT_EQ(RefusalOf(good, Now + (-6min)), WrongTime);
    // The end is exclusive: at the exact moment of expiry the feed is refused.
    EXPECT_EQ(RefusalOf(good, Now + std::chrono::days(31)), WrongTime);
    EXPECT_EQ(RefusalOf(good), "") << "an installed one stays valid";

    UpdateManifest longer = GoodManifest();
    // Now lies within the period, so it is the length of 31 days and 1 second that is refused.
    longer.ExpiresAt = longer.ExpiresAt + 1s;
    EXPECT_EQ(RefusalOf(Sign(longer), Now), WrongTime);
}

}
