#include "base/Text.h"
#include "core/baidu/BaiduDownloadRecords.h"
#include "core/baidu/BaiduDownloads.h"
#include "core/drives/ShareImportRecords.h"
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkDownloads.h"
#include "core/service/Patience.h"
#include "platform/FileLock.h"
#include "tests/core/FileServerFixture.h"

#include <thread>

namespace Quillmere {

namespace {

const QUuid File("67c8770b-44f1-410a-ab9a-f9b5446f13ee");
const QByteArray FileId = GuidText(File).toLatin1();
const QString Version(64, 'b');

class DriveFixture : public FileServerFixture
{
public:
    QString QuarkDownload(const FileDownload& options, std::stop_token stop = {})
    {
        Answer = {.Body = WriteJson(Quark)};
        return QuarkDownloads(Frame, FileServer).QuarkDownload([] { return "s"; }, File, Target, options, stop);
    }

    QString BaiduDownload(const FileDownload& options, std::stop_token stop = {})
    {
        const ShareItem item{
            .Name = "a b.pdf", .SizeBytes = Baidu.SizeBytes, .DocumentId = FileId, .Version = Baidu.Version};
        Answer = {.Body = WriteJson(Baidu)};
        return BaiduDownloads(Frame, FileServer, Settings)
            .BaiduShareDownload([] { return "s"; }, item, Target, options, stop);
    }

    QString Target = Folder.filePath("new/a.pdf");
    QuarkTicket Quark{.DocumentId = FileId,
                      .Filename = "a b.pdf",
                      .SizeBytes = Content.size(),
                      .DownloadUrl = "https://q.test/d?sign=a%2Bb",
                      .AllowedHosts = {"other.test", "Q.test"},
                      .Headers = {{"cookie", "c=1"}},
                      .MetadataVersion = "1"};
    BaiduShareTicket Baidu{.DocumentId = FileId,
                           .Filename = "a b.pdf",
                           .SizeBytes = Content.size(),
                           .DownloadUrl = "https://a.files.tarvane.test/d?sign=a%2Bb",
                           .Version = Version};
};

/// What both drives do alike, with their own names for it.
struct Drive
{
    const char* Name;
    QString (DriveFixture::*Download)(const FileDownload&, std::stop_token);
    const char* PartialSuffix;
    const char* Integrity;
    const char* Incomplete;
    const char* WrongReply;
    const char* WrongRange;

    friend void PrintTo(const Drive& drive, std::ostream* out) { *out << drive.Name; }
};

class DriveDownloadsTest : public DriveFixture, public testing::WithParamInterface<Drive>
{
public:
    QString Download(const FileDownload& options = {}, std::stop_token stop = {})
    {
        return (this->*GetParam().Download)(options, stop);
    }
    QString DownloadCode()
    {
        return Refusal([&] { Download(); }).Code;
    }

    /// The files in the target's folder, which has nothing else.
    QStringList Files() const { return QDir(Folder.filePath("new")).entryList(QDir::Files); }

    void ExpectDone(const QByteArray& lastRange)
    {
        EXPECT_EQ(Download(), Sha256);
        EXPECT_EQ(ReadFile(Target), Content);
        EXPECT_EQ(Files(), QStringList("a.pdf"));
        EXPECT_EQ(Asked.back().split(' ')[1], lastRange);
    }

    /// Leaves the first `size` bytes and their checkpoint.
    void Interrupt(qsizetype size)
    {
        Queued = {{.Body = Content.first(size), .Headers = {WholeLength}, .End = FakeReply::End::CutOff}};
        EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::Network);
        EXPECT_EQ(ReadFile(Partial), Content.first(size));
        Asked.clear();
    }

    const QString Partial = Target + GetParam().PartialSuffix;
    const QString Checkpoint = Partial + ".json";
    const HttpHeader WholeLength{"Content-Length", QByteArray::number(Content.size())};
};

}

TEST_P(DriveDownloadsTest, TellTheHashBeforeTheFileHasItsName)
{
    std::vector<qint64> progress;
    QString told;
    const auto verified = [&](const QString& sha256) {
        told = sha256;
        EXPECT_FALSE(QFile::exists(Target));
    };
    EXPECT_EQ(Download({.Progress = [&](qint64 bytes) { progress.push_back(bytes); }, .Verified = verified}), Sha256);
    EXPECT_EQ(told, Sha256);
    EXPECT_EQ(ReadFile(Target), Content);
    EXPECT_EQ(Files(), QStringList("a.pdf"));
    EXPECT_EQ(progress.front(), 0);
    EXPECT_EQ(progress.back(), Content.size());
}

TEST_P(DriveDownloadsTest, GoOnFromTheCheckpoint)
{
    Interrupt(100'000);
    ExpectDone("bytes=100000-");

    // A program that was killed has written more than it could record.
    QFile::remove(Target);
    Interrupt(1000);
    ReplaceFile(Partial, Content.first(1000) + "unrecorded");
    ExpectDone("bytes=1000-");
}

/// Checkpoints come beside the transfer. The last one is put back here, as a kill at the end would have left it.
TEST_P(DriveDownloadsTest, RecordALargeFileWhileItComes)
{
    Served = Content.repeated(100);
    Quark.SizeBytes = Baidu.SizeBytes = Served.size();
    QByteArray record;
    const QString sha256 = Download({.Verified = [&](const QString&) { record = ReadFile(Checkpoint); }});
    QFile::rename(Target, Partial);
    ReplaceFile(Checkpoint, record);
    EXPECT_EQ(Download(), sha256);
    EXPECT_EQ(ReadFile(Target), Served);
    const qint64 start = Asked.back().split('=').last().chopped(1).toLongLong();
    EXPECT_GT(start, Served.size() - (16 << 20));
}

TEST_P(DriveDownloadsTest, AskForNothingWhenThePartialFileIsComplete)
{
    const auto fail = [](const QString&) { throw Exception(ErrorKind::Io, "The hash can't be saved"); };
    EXPECT_EQ(Failure([&] { Download({.Verified = fail}); }), ErrorKind::Io);
    EXPECT_FALSE(QFile::exists(Target));
    Asked.clear();
    EXPECT_EQ(Download(), Sha256);
    EXPECT_EQ(ReadFile(Target), Content);
    EXPECT_TRUE(Asked.empty());
}

TEST_P(DriveDownloadsTest, KeepWhatHasComeWhenTheUserCancels)
{
    Queued = {{.Body = Content.first(1000), .Headers = {WholeLength}, .End = FakeReply::End::Hang}};
    std::stop_source stop;
    const std::jthread user([&] {
        while (QFileInfo(Partial).size() < 1000)
            std::this_thread::yield();
        stop.request_stop();
    });
    EXPECT_EQ(Failure([&] { Download({}, stop.get_token()); }), ErrorKind::Cancelled);
    ExpectDone("bytes=1000-");
}

/// The partial file may be another version's, and nobody else would take it away.
TEST_P(DriveDownloadsTest, BeginAnewWhenNothingExplainsThePartialFile)
{
    Interrupt(1000);
    const QByteArray checkpoint = ReadFile(Checkpoint);
    const std::pair<QByteArray, QByteArray> cases[] = {
        {QByteArray(1000, 'x'), checkpoint}, {Content.first(999), checkpoint},
        {Content.first(1000), "null"},       {Content.first(1000), QByteArray(checkpoint).replace(FileId, "other")},
        {Content.first(1000), "{"},          {Content.first(1000), QByteArray(70'000, ' ')},
        {Content.first(1000), ""}, // none
    };
    for (const auto& [partial, record] : cases) {
        ReplaceFile(Partial, partial);
        record.isEmpty() ? void(QFile::remove(Checkpoint)) : ReplaceFile(Checkpoint, record);
        ExpectDone("");
        QFile::remove(Target);
    }
}

TEST_P(DriveDownloadsTest, BeginAnewWhenTheFileHasChanged)
{
    Interrupt(1000);
    Quark.MetadataVersion = "2";
    Baidu.Version = QString(64, 'c');
    ExpectDone("");
}

/// Something else than the file comes, and the next try would complete the file behind it.
TEST_P(DriveDownloadsTest, KeepNothingOfALie)
{
    const QByteArray page = "<html>busy</html>";
    const HttpHeader chunks{"Transfer-Encoding", "chunked"}, type{"Content-Type", "text/html; charset=utf-8"};
    for (const qsizetype start : {0, 1000}) {
        const HttpHeader length{"Content-Length", QByteArray::number(Content.size() - start)};
        const FakeReply lies[] = {
            {.Body = page},
            {.Body = page, .Headers = {{"Content-Length", "17"}}},
            {.Body = page, .Headers = {length, chunks}},
            {.Body = page, .End = FakeReply::End::CutOff},
            {.Body = page, .Headers = {length, type}, .End = FakeReply::End::CutOff},
            {.Body = QByteArray(Content.size() + 70'000, 'x')},
        };
        for (FakeReply lie : lies) {
            if (start > 0) {
                Interrupt(start);
                const FakeReply rest = Part(start);
                lie.Status = rest.Status;
                lie.Headers.insert(lie.Headers.end(), rest.Headers.begin(), rest.Headers.end());
            }
            Queued = {lie};
            EXPECT_THROW(Download(), Exception);
            EXPECT_EQ(QFileInfo(Partial).size(), start);
            Download();
            EXPECT_EQ(ReadFile(Target), Content);
            QFile::remove(Target);
        }
    }
}

/// The lie is long enough for checkpoints.
TEST_P(DriveDownloadsTest, KeepNothingOfALieAfterAKill)
{
    Served = Content.repeated(100);
    Quark.SizeBytes = Baidu.SizeBytes = Served.size();
    Queued = {{.Body = QByteArray(Served.size(), 'x')}};
    QByteArray partial, record;
    const auto kill = [&](qint64 bytes) {
        if (bytes < 12 << 20 || !partial.isEmpty())
            return;
        partial = ReadFile(Partial);
        record = ReadFile(Checkpoint);
    };
    Download({.Progress = kill});
    QFile::remove(Target);
    ReplaceFile(Partial, partial);
    ReplaceFile(Checkpoint, record);
    Download();
    EXPECT_EQ(ReadFile(Target), Served);
}

TEST_P(DriveDownloadsTest, TakeNothingThatDoesNotFit)
{
    const Drive& drive = GetParam();
    Interrupt(1000);
    const FakeReply rest = Part(1000), other = Part(999);
    FakeReply packed = rest, longer = rest, shorter = rest;
    packed.Headers.push_back({"Content-Encoding", "gzip"});
    longer.Body += "x";
    shorter.Body.chop(1);
    const std::pair<FakeReply, const char*> cases[] = {
        {{.Body = Content}, drive.WrongReply},
        {{.Status = 404}, drive.WrongReply},
        {packed, drive.WrongReply},
        {other, drive.WrongRange},
        {shorter, drive.Incomplete},
        {longer, drive.Integrity},
    };
    for (const auto& [reply, code] : cases) {
        QFile::remove(Partial);
        Interrupt(1000);
        Queued = {reply};
        EXPECT_EQ(DownloadCode(), code);
        EXPECT_EQ(ReadFile(Partial), Content.first(1000));
        Download();
        EXPECT_EQ(ReadFile(Target), Content);
        QFile::remove(Target);
    }
}

TEST_P(DriveDownloadsTest, LeaveNothingBehindWhenNothingHasCome)
{
    Quark.SizeBytes = Baidu.SizeBytes = 1LL << 50;
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::DiskFull);
    EXPECT_TRUE(Asked.empty());
    EXPECT_EQ(Files(), QStringList());
    Quark.SizeBytes = Baidu.SizeBytes = Content.size();

    Queued = {{.Status = 500}};
    const LibraryException refusal = Refusal([&] { Download(); });
    EXPECT_EQ(refusal.Code, GetParam().WrongReply);
    EXPECT_TRUE(IsPassing(refusal));
    EXPECT_EQ(Files(), QStringList());

    const FileLock other(Partial);
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::InUse);
    ReplaceFile(Target, "mine");
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::AlreadyExists);
}

INSTANTIATE_TEST_SUITE_P(, DriveDownloadsTest,
                         testing::Values(Drive{"Quark", &DriveFixture::QuarkDownload, ".quark.part", "QUARK_INTEGRITY",
                                               "QUARK_INTEGRITY", "QUARK_DOWNLOAD_FAILED", "QUARK_INTEGRITY"},
                                         Drive{"Baidu", &DriveFixture::BaiduDownload, ".baidu.part",
                                               "BAIDU_SHARE_INTEGRITY", "BAIDU_SHARE_INCOMPLETE",
                                               "BAIDU_SHARE_INVALID_RANGE", "BAIDU_SHARE_INVALID_RANGE"}),
                         [](const auto& test) { return test.param.Name; });

class QuarkDownloadsTest : public DriveFixture
{};

TEST_F(QuarkDownloadsTest, AskForATicketAndSendItsCookie)
{
    QuarkDownload({});
    EXPECT_EQ(Sent(), R"(POST /api/v1/me/cloud/quark/download-ticket Bearer s {"flow_id":"","document_id":")" + FileId +
                          R"(","parent_id":"root","name":"","confirmed":false,"request_id":"",)"
                          R"("coupon_operation_id":null,"coupon_item_id":null})");
    EXPECT_EQ(Asked, std::vector<QByteArray>{"https://q.test/d?sign=a%2Bb "});
    EXPECT_EQ(SentHeaders, std::set<QByteArray>{"Cookie: c=1"});

    QFile::remove(Target);
    QuarkDownload({.CouponOperation = "o"});
    EXPECT_EQ(Sent(), "POST /api/v1/me/coupon-operations/o/source/" + FileId + "/download-ticket Bearer s");
}

TEST_F(QuarkDownloadsTest, RefuseUnsafeTickets)
{
    const QuarkTicket good = Quark;
    const std::function<void()> changes[] = {
        [&] { Quark.DocumentId = "other"; },
        [&] { Quark.SizeBytes = -1; },
        [&] { Quark.AllowedHosts = {"other.test"}; },
        [&] { Quark.DownloadUrl = "https://q.test/?%252561ccess_token=1"; },
        [&] { Quark.Headers = {{"Authorization", "x"}}; },
        [&] { Quark.Headers = {{"Cookie", "a\r\nX: b"}}; },
    };
    for (const auto& change : changes) {
        Quark = good;
        change();
        EXPECT_EQ(Refusal([&] { QuarkDownload({}); }).Code, "QUARK_UNSAFE_ADDRESS");
    }
    EXPECT_TRUE(Asked.empty());
}

TEST_F(QuarkDownloadsTest, FollowNoRedirectWithACookie)
{
    Queued = {{.Status = 302, .Headers = {{"Location", "https://q.test/next"}}}};
    EXPECT_EQ(Refusal([&] { QuarkDownload({}); }).Code, "QUARK_DOWNLOAD_FAILED");
    EXPECT_EQ(Asked.size(), 1u);
}

class BaiduDownloadsTest : public DriveFixture
{};

TEST_F(BaiduDownloadsTest, AskForATicketAndFollowRedirects)
{
    Queued = {{.Status = 302, .Headers = {{"Location", "/next"}}}};
    BaiduDownload({});
    EXPECT_EQ(Sent(), "POST /api/v1/me/cloud/baidu/share-files/" + FileId +
                          "/download-ticket?version=" + Version.toLatin1() + " Bearer s");
    EXPECT_EQ(Asked, (std::vector<QByteArray>{"https://a.files.tarvane.test/d?sign=a%2Bb ",
                                              "https://a.files.tarvane.test/next "}));
    EXPECT_EQ(SentHeaders,
              (std::set<QByteArray>{"Accept-Encoding: identity", "User-Agent: " + Settings.FileServerUserAgent}));
    QFile::remove(Target);
    Queued.assign(6, {.Status = 302, .Headers = {{"Location", "/next"}}});
    EXPECT_EQ(Refusal([&] { BaiduDownload({}); }).Code, "BAIDU_SHARE_INCOMPLETE");
}

TEST_F(BaiduDownloadsTest, RenewAnExpiredAddressOnce)
{
    Queued = {{.Status = 403}};
    BaiduDownload({});
    EXPECT_EQ(RequestCount, 2);
    QFile::remove(Target);
    Queued = {{.Status = 403}, {.Status = 403}};
    EXPECT_EQ(Refusal([&] { BaiduDownload({}); }).Code, "DOWNLOAD_URL_EXPIRED");
    EXPECT_EQ(RequestCount, 4);
}

TEST_F(BaiduDownloadsTest, RefuseOtherFilesAndLinkedFolders)
{
    Baidu.Filename = "other";
    EXPECT_EQ(Refusal([&] { BaiduDownload({}); }).Code, "BAIDU_SHARE_FILE_CHANGED");
    Baidu.Filename = "a b.pdf";
    Baidu.Version = Version + "b";
    EXPECT_EQ(Refusal([&] { BaiduDownload({}); }).Code, "INVALID_DOWNLOAD_TICKET");
    Baidu.Version = Version;
    QFile::link(Folder.path(), Folder.filePath("link"));
    Target = Folder.filePath("link/a.pdf");
    EXPECT_EQ(Failure([&] { BaiduDownload({}); }), ErrorKind::Io);
    EXPECT_TRUE(Asked.empty());
}

TEST_F(BaiduDownloadsTest, MakeAnEmptyFileWithoutARequest)
{
    Baidu.SizeBytes = 0;
    EXPECT_EQ(BaiduDownload({}), QString::fromLatin1(Digest::Of(Digest::Sha256, {}).toHex()));
    EXPECT_EQ(ReadFile(Target), "");
    EXPECT_TRUE(Asked.empty());
}

}
