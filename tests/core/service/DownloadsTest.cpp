/*
 * Checks downloads from the ticket that the service issues to the finished file on disk. A
 * document's download first tests the destination and the expected version, then asks the service
 * for a ticket, which uses up the user's quota, and then fetches the bytes into a file ending in
 * ".part" that takes its final name once size and digest agree. The cases therefore count requests
 * to the service in RequestCount and those to the file server in Asked. Files of the user's drive
 * start from a ticket already at hand and never resume.
 */
#include "core/service/Downloads.h"
#include "core/service/FileServerAddress.h"
#include "tests/base/Failure.h"
#include "tests/core/FileServerFixture.h"

#include <thread>

namespace Quillmere {

namespace {

class DownloadsTest : public FileServerFixture
{
public:
    // Version and Ticket describe the same file, so a plain download succeeds and each case spoils
    // just what it is about. The digests differ in case on purpose, as the comparison must ignore
    // it.
    DownloadsTest()
    {
        Version.Id = QUuid::createUuid();
        Version.SizeBytes = Content.size();
        Version.Sha256 = Sha256.toUpper();
        Ticket = {.DocumentId = QUuid::createUuid(),
                  .VersionId = Version.Id,
                  .DownloadUrl = "https://a.files.tarvane.test/d?sign=a%2Bb",
                  .SizeBytes = Version.SizeBytes,
                  .Sha256 = Sha256,
                  .DailyDownloadRemaining = 2};
    }

    // Writes the ticket into the service's answer at each call, so a case can change Ticket or
    // Version right before it. Progress keeps growing over several calls.
    QString Download(std::stop_token stop = {})
    {
        Answer = {.Body = WriteJson(Ticket)};
        return Client.Download({.DocumentId = Ticket.DocumentId,
                                .Version = Version,
                                .Destination = Target,
                                .Progress = [&](qint64 size) { Progress.push_back(size); },
                                .OnQuota = [&](int remaining, int limit) { Quota = {remaining, limit}; }},
                               "s", stop);
    }

    QString DownloadCode()
    {
        return Refusal([&] { Download(); }).Code;
    }

    QByteArray Partial() const { return ReadFile(Target + ".part"); }

    // The folder "new" doesn't exist yet, and a download has to create it. Cases that leave a
    // partial file there first create it themselves.
    QString Target = Folder.filePath("new/a.pdf");
    FileVersion Version;
    DownloadTicket Ticket;
    std::vector<qint64> Progress;
    std::pair<int, int> Quota;

    const Downloads Client{Frame, FileServer, Settings};
};

}

TEST_F(DownloadsTest, AskForPermission)
{
    const QUuid document("67C8770B-44F1-410A-AB9A-F9B5446F13EE"), version("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE");
    // The size doesn't fit into 32 bits, which shows that it is read as a 64-bit number.
    Answer = {.Body = R"({"document_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee",
                          "version_id":"0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee",
                          "download_url":"https://a.files.tarvane.test/x?sign=hidden","filename":"a.pdf",
                          "size_bytes":5000000000,"sha256":"AB","issued_at":"2026-01-01T00:00:00Z",
                          "daily_download_remaining":4})"};
    const DownloadTicket ticket = Client.DownloadAddress(document, version, "s", false, {});
    EXPECT_EQ(Sent(), "POST /api/v1/documents/67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-ticket"
                      "?version_id=0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee Bearer s");
    const DownloadTicket expected{.DocumentId = document,
                                  .VersionId = version,
                                  .DownloadUrl = "https://a.files.tarvane.test/x?sign=hidden",
                                  .Filename = "a.pdf",
                                  .SizeBytes = 5'000'000'000,
                                  .Sha256 = "AB",
                                  .IssuedAt = Time.Time,
                                  .DailyDownloadRemaining = 4};
    EXPECT_EQ(ticket, expected);
    // The address contains the signature that grants the download, so it has to stay out of the
    // ticket's text form.
    EXPECT_FALSE(ToText(ticket).contains("hidden"));
    EXPECT_FALSE(ToText(CloudDownloadTicket{.DownloadUrl = "hidden"}).contains("hidden"));

    // The parameter appears only when overage is allowed: the exact comparison above, made with
    // false, has no trace of it.
    Client.DownloadAddress(document, version, "s", true, {});
    EXPECT_TRUE(Last.Url.endsWith("f13ee&allow_overage=true"));
}

TEST_F(DownloadsTest, SaveTheCheckedFile)
{
    EXPECT_EQ(Download(), Target);
    EXPECT_EQ(ReadFile(Target), Content);
    // Neither the partial file nor anything else may be left beside the result.
    EXPECT_EQ(QDir(Folder.filePath("new")).entryList(QDir::Files), QStringList("a.pdf"));
    // Each entry is the address, a space and the requested range, which is empty for a whole file.
    // The %2B must arrive as it is, since a decoded plus sign would change the signature.
    EXPECT_EQ(Asked, std::vector<QByteArray>{"https://a.files.tarvane.test/d?sign=a%2Bb "});
    EXPECT_EQ(Progress.front(), 0);
    EXPECT_EQ(Progress.back(), Content.size());
    EXPECT_EQ(Quota, std::pair(2, 3));
    // The session must not go to the file server, so the user agent is the only header.
    EXPECT_EQ(SentHeaders, std::set<QByteArray>{"User-Agent: " + Settings.FileServerUserAgent});
}

TEST_F(DownloadsTest, PayNothingWithoutAFreeDestination)
{
    // The caller now expects one byte more than the ticket promises. That shows only once the
    // ticket has come, so this refusal, unlike the ones below, costs a request.
    Version.SizeBytes++;
    EXPECT_EQ(DownloadCode(), "DOWNLOAD_VERSION_CHANGED");
    EXPECT_FALSE(QFile::exists(Target + ".part")); // nothing has come, nothing stays

    RequestCount = 0;
    // Holds the partial file as another download would, until the end of the case.
    const FileLock other(Target + ".part");
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::InUse);
    // The lock is still held, yet the answer is now AlreadyExists, so the destination is looked at
    // before the partial file.
    ReplaceFile(Target, "mine");
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::AlreadyExists);
    EXPECT_EQ(Failure([&] { Client.Download({}, "", {}); }), ErrorKind::Service);
    // Covers the three failures above: all of them must come before a ticket is asked for.
    EXPECT_EQ(RequestCount, 0);
    EXPECT_EQ(ReadFile(Target), "mine");
}

TEST_F(DownloadsTest, PayNothingForWhatCantBeSavedOrChecked)
{
    // 1 PiB is more than the disk has free. The space is checked before the ticket, whose size is
    // still the right one here.
    Version.SizeBytes = 1LL << 50;
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::DiskFull);
    EXPECT_FALSE(QFile::exists(Target + ".part"));
    // Version and ticket get the same unusable value, so that a difference between them can't be
    // the reason for the refusal.
    Version.SizeBytes = Ticket.SizeBytes = -1;
    EXPECT_EQ(DownloadCode(), "INVALID_DOWNLOAD_TICKET");
    for (const char* unusable : {"", "12ab"}) {
        Version.Sha256 = Ticket.Sha256 = unusable;
        EXPECT_EQ(DownloadCode(), "INVALID_DOWNLOAD_TICKET");
    }
    EXPECT_EQ(RequestCount, 0);
}

/// One may find the name free just before the other takes it, and then the partial file free too.
TEST_F(DownloadsTest, PayOnceForTwoDownloadsToOneDestination)
{
    Answer = {.Body = WriteJson(Ticket)};
    const auto download = [&] {
        // InUse means that the other thread holds the partial file, so this one tries again. The
        // loop ends when the file is saved or found to exist already.
        while (Failure([&] {
                   Client.Download({.DocumentId = Ticket.DocumentId, .Version = Version, .Destination = Target}, "s",
                                   {});
               }) == ErrorKind::InUse) {
        }
    };
    // The outcome depends on timing, so many rounds give the threads a chance to meet at different
    // points.
    for (int round = 0; round < 30; round++) {
        RequestCount = 0;
        std::thread other(download);
        download();
        other.join();
        // Read only after join, when no other thread can change the counter. Two requests would
        // mean that the user paid twice for one file.
        ASSERT_EQ(RequestCount, 1);
        QFile::remove(Target);
    }
}

TEST_F(DownloadsTest, GoOnWhereTheLastOneEnded)
{
    // Queued replies go out first, and after them the server sends the right content again. This
    // one breaks off after 100,000 bytes.
    Queued = {{.Body = Content.first(100'000), .End = FakeReply::End::CutOff}};
    EXPECT_EQ(DownloadCode(), "DOWNLOAD_CONNECTION_FAILED");
    EXPECT_EQ(Partial(), Content.first(100'000));
    Download();
    EXPECT_EQ(ReadFile(Target), Content);
    // Offsets count from zero, so the first missing byte after 100,000 is number 100000.
    EXPECT_TRUE(Asked.back().endsWith(" bytes=100000-"));
}

TEST_F(DownloadsTest, UseWhatIsOnDisk)
{
    // Partial is what lies on disk beforehand. Ranges holds one entry for each request expected,
    // with an empty one for a request of the whole file.
    struct Case
    {
        QByteArray Partial;
        std::vector<QByteArray> Ranges;
    };
    const Case cases[] = {
        {Content, {}},                                // complete
        {QByteArray(Content.size(), 'x'), {""}},      // wrong all through
        {Content + "x", {""}},                        // too long
        {Content.first(1000), {"bytes=1000-"}},       //
        {QByteArray(1000, 'x'), {"bytes=1000-", ""}}, // wrong, which only the whole file can tell
        {Content.first(Content.size() - 1), {"bytes=" + QByteArray::number(Content.size() - 1) + "-"}},
    };
    QDir().mkpath(Folder.filePath("new"));
    for (const Case& expected : cases) {
        // An existing destination would be refused before the partial file is looked at.
        QFile::remove(Target);
        ReplaceFile(Target + ".part", expected.Partial);
        Asked.clear();
        Download();
        EXPECT_EQ(ReadFile(Target), Content);
        // Stops the case here if the counts differ, because the loop below reads both lists by the
        // same index.
        ASSERT_EQ(Asked.size(), expected.Ranges.size());
        for (size_t i = 0; i < Asked.size(); i++)
            EXPECT_EQ(Asked[i].split(' ')[1], expected.Ranges[i]);
    }
}

/// Every failure keeps what was paid for: 1,000 bytes are on disk before each.
TEST_F(DownloadsTest, NameWhatWentWrongAndKeepThePartialFile)
{
    const auto part = [](const char* range) { return FakeReply{.Status = 206, .Headers = {{"Content-Range", range}}}; };
    const auto redirect = [](const char* to) { return FakeReply{.Status = 302, .Headers = {{"Location", to}}}; };
    // The client asks for byte 1000 onwards, so a part that starts at 999 is refused, as is one
    // that doesn't say where it starts. The reply of five bytes is a whole file of the wrong size,
    // and it must be noticed before it overwrites the partial file.
    const std::pair<FakeReply, const char*> cases[] = {
        {part("bytes 999-160000/160001"), "INVALID_RANGE"},
        {{.Status = 206}, "INVALID_RANGE"},
        {{.Status = 404}, "DOWNLOAD_REJECTED"},
        {{.Status = 403}, "DOWNLOAD_URL_EXPIRED"},
        {{.Body = "<html>", .Headers = {{"Content-Type", "text/html; charset=utf-8"}}}, "DOWNLOAD_URL_EXPIRED"},
        {{.Body = "short", .Headers = {{"Content-Length", "5"}}}, "DOWNLOAD_SIZE_CHANGED"},
        {redirect("https://evil.test/"), "UNTRUSTED_DOWNLOAD"},
        {redirect(""), "UNTRUSTED_DOWNLOAD"},
    };
    QDir().mkpath(Folder.filePath("new"));
    ReplaceFile(Target + ".part", Content.first(1000));
    for (const auto& [reply, code] : cases) {
        // Assigning also throws away the second reply when the round before used only one.
        Queued = {reply, reply}; // an expired address is asked for anew once
        Asked.clear();
        EXPECT_EQ(DownloadCode(), code);
        // Comparing as string_view compares the characters, where two plain pointers would be
        // compared by address.
        EXPECT_EQ(Asked.size(), code == std::string_view("DOWNLOAD_URL_EXPIRED") ? 2u : 1u) << code;
        EXPECT_EQ(Partial(), Content.first(1000)) << code;
    }
}

TEST_F(DownloadsTest, CheckSizeAndDigest)
{
    // The body ends in the regular way but one byte early, and no length was announced.
    Queued = {{.Body = Content.chopped(1)}};
    EXPECT_EQ(DownloadCode(), "CHECKSUM_FAILED");
    QFile::remove(Target + ".part");
    Queued = {{.Body = Content + "x"}};
    EXPECT_EQ(DownloadCode(), "DOWNLOAD_SIZE_CHANGED");
    // Writing must stop at the expected size, however much the server sends.
    EXPECT_LE(Partial().size(), Content.size());
    QFile::remove(Target + ".part");
    // The length stays right, so only the digest can show the changed byte.
    Queued = {{.Body = QByteArray(Content).replace(5, 1, "x")}};
    EXPECT_EQ(DownloadCode(), "CHECKSUM_FAILED");
    // The partial file isn't removed by hand this time: after a failed digest the next download
    // must not build on the wrong bytes.
    Download();
    EXPECT_EQ(ReadFile(Target), Content);
}

TEST_F(DownloadsTest, FollowRedirectsOfTheFileServers)
{
    // Five redirects are followed, which makes six requests, and a sixth redirect is refused
    // below. The Location has no host and is resolved against the address that was asked.
    Queued.assign(5, {.Status = 307, .Headers = {{"Location", "/next?sign=%7E"}}});
    Download();
    EXPECT_EQ(Asked.size(), 6u);
    EXPECT_TRUE(Asked.back().startsWith("https://a.files.tarvane.test/next?sign="));
    QFile::remove(Target);
    Queued.assign(6, {.Status = 307, .Headers = {{"Location", "/next"}}});
    EXPECT_EQ(DownloadCode(), "REDIRECT_LIMIT");
}

TEST_F(DownloadsTest, FetchDriveFilesAnew)
{
    QDir().mkpath(Folder.filePath("new"));
    // A drive ticket brings no digest that could expose wrong bytes, so an old partial file is
    // overwritten and never continued. The digest of what came is returned instead.
    ReplaceFile(Target + ".part", "old");
    const CloudDownloadTicket ticket{.DownloadUrl = Ticket.DownloadUrl, .SizeBytes = Content.size()};
    EXPECT_EQ(Client.DownloadCloudTicket(ticket, Target, {}, {}), Sha256);
    EXPECT_EQ(ReadFile(Target), Content);
    const QString empty = Folder.filePath("empty");
    // This ticket has no size set, and the empty file is created without a request: Asked still
    // holds only the first download.
    Client.DownloadCloudTicket({.DownloadUrl = Ticket.DownloadUrl}, empty, {}, {});
    EXPECT_EQ(ReadFile(empty), "");
    EXPECT_EQ(Asked.size(), 1u);
}

TEST_F(DownloadsTest, TakePagesOfTheUsersOwnForFiles)
{
    // A page may be an error of the server or the user's own HTML file. The announced length
    // decides: 6 bytes or no length at all means an error, even when the body is right, and the
    // length from the ticket means the file.
    const HttpHeader type{"Content-Type", "text/html"};
    const CloudDownloadTicket ticket{.DownloadUrl = Ticket.DownloadUrl, .SizeBytes = Content.size()};
    for (const FakeReply& error : {FakeReply{.Body = "<html>", .Headers = {type, {"Content-Length", "6"}}},
                                   {.Body = Content, .Headers = {type}}}) {
        Queued = {error};
        const LibraryException refusal = Refusal([&] { Client.DownloadCloudTicket(ticket, Target, {}, {}); });
        EXPECT_EQ(refusal.Code, "DOWNLOAD_URL_EXPIRED");
        EXPECT_EQ(refusal.AnswerStatus, 200) << "the connection isn't lost";
    }
    Queued = {{.Body = Content, .Headers = {type, {"Content-Length", QByteArray::number(Content.size())}}}};
    Client.DownloadCloudTicket(ticket, Target, {}, {});
    EXPECT_EQ(ReadFile(Target), Content);
}

TEST(DownloadProgress, ComesTenTimesASecondAndAtTheEnd)
{
    const TestClock clock;
    std::vector<qint64> told;
    // Byte n is told at 3n milliseconds. After 0 the first at least 100 ms later is 34, at 102,
    // and then 68, at 204. The last comes only 96 ms after that but is told because it completes
    // the file.
    const DownloadProgress progress = Sparse([&](qint64 bytes) { told.push_back(bytes); }, 100, clock);
    for (qint64 bytes = 0; bytes <= 100; bytes++) {
        progress(bytes);
        clock.Wait(std::chrono::milliseconds(3), {});
    }
    EXPECT_EQ(told, (std::vector<qint64>{0, 34, 68, 100}));
}

TEST(FileServerAddress, AdmitsTheDrivesServersOnly)
{
    Deployment deployment = Deployment::OfBuild();
    const auto allows = [&](const char* address) { return IsAllowedAddress(RequestedAddress(address), deployment); };
    for (const char* address : {"https://a.files.tarvane.test/d", "https://A.CDN.tarvane.test:443/d?x=%",
                                "https://a.files.tarvane.test/文件"})
        EXPECT_TRUE(allows(address)) << address;
    // The names of secrets in a query are found whatever their case and through repeated percent
    // encoding: %252561 becomes %2561, then %61 and then the letter a.
    for (const char* address :
         {"http://a.files.tarvane.test/", "https://files.tarvane.test/", "https://a.files.tarvane.test:8443/",
          "https://u@a.files.tarvane.test/", "https://a.files.tarvane.test/#a",
          "https://evil.test/a.files.tarvane.test", "https://evil.test\\.files.tarvane.test/",
          "//a.files.tarvane.test/", "", "https://a.files.tarvane.test/?a=b&ACCESS_TOKEN=x",
          "https://a.files.tarvane.test/?%252561ccess_token", "https://a.files.tarvane.test/??secret_key=1",
          "https://[::1%25.files.tarvane.test]/"})
        EXPECT_FALSE(allows(address)) << address;
    deployment.FileServerSuffixes.push_back(""); // as in a build that names only one
    EXPECT_FALSE(allows("https://evil.test/"));
}
}
