/*
 * Checks how an installation identifies itself, tells the service that it runs and reports its
 * errors. Report writes an error to a single pending file, and SendPendingError sends that file
 * later, removes it or puts it off, so most cases watch both the file and RequestCount. Nothing is
 * sent or kept until Configure has switched on heartbeats with its first argument or error reports
 * with its second. Except in the last case, time is the fixture's clock, which the cases move by
 * hand to pass the waits.
 */
#include "core/service/ClientReporting.h"
#include "base/Files.h"
#include "tests/core/ServiceFixture.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <semaphore>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

class ClientReportingTest : public ServiceFixture
{
public:
    // Every error made here carries a text that must never reach the pending file, and the cases
    // look for it there.
    static std::exception_ptr Error(ErrorKind kind) { return std::make_exception_ptr(Exception(kind, "my secret")); }
    static std::exception_ptr Error(const char* code)
    {
        return std::make_exception_ptr(LibraryException(code, "my secret"));
    }

    // A missing file reads as empty, so a case can compare contents without asking first whether
    // the file exists.
    QByteArray Pending() const { return QFile::exists(PendingPath) ? ReadFile(PendingPath) : QByteArray(); }
    // Returns how many requests this one call made, as the counter starts again from zero. A
    // report that isn't due yet gives 0.
    int SendPending()
    {
        RequestCount = 0;
        Reporting.SendPendingError();
        return RequestCount;
    }

    const QTemporaryDir Folder;
    // Members are initialised in the order of declaration, so Folder has to stay above the two
    // that use its path.
    const QString PendingPath = Folder.filePath("Reporting/pending-error.json");
    // The version has 150 characters so that the heartbeat case can see it cut to 100.
    ClientReporting Reporting{Frame, Folder.filePath("Reporting"), QString(150, '7'), Time};
};

}

TEST_F(ClientReportingTest, KeepsTheIdentityOfTheInstallation)
{
    const QString path = Folder.filePath("client-id");
    // Each call builds a new object on the same folder, as a new start of the program would, and
    // returns what the file holds afterwards.
    const auto idFor = [&](const QByteArray& content) {
        ReplaceFile(path, content);
        ClientReporting(Frame, Folder.path(), "1", Time).Configure(true, false);
        return ReadFile(path);
    };
    const QByteArray id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";
    // A valid id is kept byte for byte, with its braces, capitals and line end, rather than
    // rewritten in the usual form.
    EXPECT_EQ(idFor("{67C8770B-44F1-410A-AB9A-F9B5446F13EE}\r\n"), "{67C8770B-44F1-410A-AB9A-F9B5446F13EE}\r\n");
    // The second value is a valid id padded with 93 spaces to 129 bytes. It is replaced although
    // white space after an id was accepted above. The nil UUID is replaced too, although it is
    // well formed.
    for (const QByteArray& bad : {QByteArray(), id.leftJustified(129),
                                  QByteArray("00000000-0000-0000-0000-000000000000"), QByteArray("none")}) {
        const QByteArray made = idFor(bad);
        EXPECT_EQ(made.size(), 36) << bad.constData();
        EXPECT_NE(made, bad);
        // An id that was made must survive the next start, or one installation would count as
        // many.
        EXPECT_EQ(idFor(made), made);
    }
}

TEST_F(ClientReportingTest, TellsThatTheProgramRuns)
{
    Reporting.SendHeartbeat();
    EXPECT_EQ(RequestCount, 0);

    Reporting.Configure(true, false);
    Reporting.SendHeartbeat();
    const QByteArray body = R"({"client_id":")" + ReadFile(Folder.filePath("Reporting/client-id")) +
                            R"(","version":")" + QByteArray(100, '7') + "\"}";
    EXPECT_EQ(Sent(), "POST /api/v1/reports/heartbeat " + body);
    EXPECT_EQ(RequestCount, 1);

    // With a session the count rises by two, from 1 to 3, and the last request carries the same
    // body to the presence address.
    Reporting.SetSession("s");
    Reporting.SendHeartbeat();
    EXPECT_EQ(Sent(), "POST /api/v1/me/presence Bearer s " + body);
    EXPECT_EQ(RequestCount, 3);
}

/// It has connections of its own.
TEST_F(ClientReportingTest, LeavesNoCookiesToTheNextUser)
{
    const auto http = std::make_shared<FakeHttpClient>([](const HttpRequest&) { return FakeReply(); });
    // The test keeps its own pointer to the client, as the reporting object is gone by the end of
    // this line.
    ClientReporting(RequestFrame(http, Settings), Folder.path(), "1").SetSession("");
    EXPECT_FALSE(http->HasCookies);
}

TEST_F(ClientReportingTest, ReportsFaultsWithoutTheirText)
{
    // Error reports are still switched off here, so nothing may be written.
    Reporting.Report(Error("HTTP_503"), "a");
    EXPECT_FALSE(QFile::exists(PendingPath));
    Reporting.Configure(false, true);

    struct Case
    {
        std::exception_ptr Error;
        // The first flag is for an error that was caught and reported, the second for one that
        // nobody handled. Cancellation, a lost network and a refusal such as COUPON_INSUFFICIENT
        // are kept only in the second case.
        bool IsReported, IsReportedUnhandled;
        const char* Part;
    };
    const Case cases[] = {
        {Error("COUPON_INSUFFICIENT"), false, true, R"("message":"COUPON_INSUFFICIENT")"},
        {Error("HTTP_503"), true, true, R"("exception_type":"Quillmere::ErrorKind::Service","message":"HTTP_503")"},
        {Error(ErrorKind::Cancelled), false, true, "::Cancelled"},
        {Error(ErrorKind::Network), false, true, "::Network"},
        {Error(ErrorKind::Io), true, true, R"("message":"Operation failed","stack":"static std::exception_ptr)"},
        {std::make_exception_ptr(std::bad_alloc()), true, true, R"("exception_type":"std::bad_alloc")"},
        {std::make_exception_ptr(1), true, true, R"("exception_type":"Exception")"},
        {nullptr, true, true, R"("exception_type":"Exception")"},
    };
    for (const Case& expected : cases) {
        for (const bool isUnhandled : {false, true}) {
            // Five minutes is when an equal report stops counting as a repetition. Without this
            // step the second report of each pair could be dropped as one.
            Time.Time = Time.Time + 5min;
            // Otherwise the file of the handled pass could be taken for that of the unhandled one.
            QFile::remove(PendingPath);
            Reporting.Report(expected.Error, "views", isUnhandled);
            EXPECT_EQ(!Pending().isEmpty(), isUnhandled ? expected.IsReportedUnhandled : expected.IsReported);
        }
        // The unhandled pass ran last and keeps a report in every case, so this reads its file.
        EXPECT_TRUE(Pending().contains(expected.Part)) << Pending().constData();
        EXPECT_TRUE(Pending().contains(R"("module":"views")"));
        EXPECT_FALSE(Pending().contains("secret"));
    }
    // Switching error reports off also deletes the one that is waiting.
    Reporting.Configure(true, false);
    EXPECT_FALSE(QFile::exists(PendingPath));
}

TEST_F(ClientReportingTest, TellsFailedRequestsApart)
{
    Reporting.Configure(false, true);
    // Tells whether the failure of a request was written down. The clock stands still in this
    // case, so a failure that equals an earlier one leaves no file.
    const auto isKept = [&](auto request) {
        QFile::remove(PendingPath);
        try {
            request();
        } catch (const Exception&) {
            Reporting.Report(std::current_exception(), "views");
        }
        return QFile::exists(PendingPath);
    };
    // Both ask for the same address and differ only in the type they expect back.
    const auto word = [&] { Frame.Get<ClientHeartbeat>("a", {}); };
    const auto other = [&] { Frame.Get<ClientError>("a", {}); };
    // When the service names an error code, the expected type makes no difference: the second
    // request repeats the first and is dropped. Another code is a new error.
    for (const char* code : {"INTERNAL_ERROR", "CHECKSUM_FAILED"}) {
        Answer = {.Status = 500, .Body = R"({"error":{"code":")" + QByteArray(code) + "\"}}"};
        EXPECT_TRUE(isKept(word)) << code;
        EXPECT_FALSE(isKept(other)) << code;
    }
    // This body can't be read as the expected type. Here the type does tell failures apart, so
    // only the second try with the same type is a repetition.
    Answer = {.Body = "<html>"};
    EXPECT_TRUE(isKept(word));
    EXPECT_FALSE(isKept(word));
    EXPECT_TRUE(isKept(other));
}

TEST_F(ClientReportingTest, KeepsTheNewestReportAndDropsRepetitions)
{
    Reporting.Configure(false, true);
    Reporting.Report(Error(ErrorKind::Io), "a");
    const QByteArray first = Pending();
    EXPECT_TRUE(first.startsWith(R"({"report":{"client_id":")"));
    // A new report has the earliest possible time for its next attempt, which makes it due at
    // once.
    EXPECT_TRUE(first.endsWith(R"(},"attempts":0,"next_attempt_at":"0001-01-01T00:00:00+00:00"})"))
        << first.constData();
    // A repetition is dropped for 300 seconds: at 299 the file is unchanged, and one second later
    // the same error is written anew.
    Time.Time = Time.Time + 299s;
    Reporting.Report(Error(ErrorKind::Io), "a");
    EXPECT_EQ(Pending(), first);
    Time.Time = Time.Time + 1s;
    Reporting.Report(Error(ErrorKind::Io), "a");
    EXPECT_NE(Pending(), first);
    // The clock hasn't moved, but another module makes it another error, and it takes the place of
    // the one before.
    Reporting.Report(Error(ErrorKind::Io), "b");
    EXPECT_TRUE(Pending().contains(R"("module":"b")"));

    // One that comes while the service answers stays, whatever the answer.
    std::unique_ptr<ClientReporting> other;
    const auto http = std::make_shared<FakeHttpClient>([&](const HttpRequest&) {
        other->Report(Error(ErrorKind::Io), "newer");
        return FakeReply();
    });
    // The handler needs the object that is built from it, so the pointer is declared first and
    // filled here, before any request can run.
    other = std::make_unique<ClientReporting>(RequestFrame(http, Settings), Folder.filePath("Reporting"), "1", Time);
    other->Configure(false, true);
    other->SendPendingError();
    // The send succeeded, yet the file stays, because by then it holds another report than the one
    // that was sent.
    EXPECT_TRUE(Pending().contains(R"("module":"newer")"));
}

TEST_F(ClientReportingTest, SendsAReportUntilTheServiceHasIt)
{
    Reporting.Configure(false, true);
    const auto report = [&] {
        // Moves past the 300 seconds in which this same error would be dropped.
        Time.Time = Time.Time + 5min;
        Reporting.Report(Error(ErrorKind::Io), "a");
    };
    // Each of these answers settles the report, whether accepted or refused, so it is deleted
    // after one attempt.
    for (const int status : {200, 302, 400, 401, 404}) {
        report();
        Answer = {.Status = status};
        EXPECT_EQ(SendPending(), 1);
        EXPECT_FALSE(QFile::exists(PendingPath)) << status;
    }
    EXPECT_TRUE(Sent().startsWith(R"(POST /api/v1/reports/errors {"client_id":")"));
    EXPECT_TRUE(Sent().endsWith(R"("request_id":null})"));

    report();
    const int statuses[] = {408, 429, 503, 500, 599, 503};
    // The wait doubles from 60 to 480 seconds and then stops at 900 instead of 960. The last entry
    // is zero because the sixth failure deletes the report and nothing is left to wait for.
    const std::chrono::seconds waits[] = {60s, 120s, 240s, 480s, 900s, 0s};
    for (int attempt = 0; attempt < 6; attempt++) {
        Answer = {.Status = statuses[attempt]};
        EXPECT_EQ(SendPending(), 1) << attempt;
        // One second before the wait is over nothing may go out. The step after it reaches the
        // exact time, at which the next round expects a request: after the first failure, none at
        // 59 seconds and one at 60.
        Time.Time = Time.Time + (waits[attempt] - 1s);
        EXPECT_EQ(SendPending(), 0) << attempt;
        Time.Time = Time.Time + 1s;
    }
    EXPECT_FALSE(QFile::exists(PendingPath));
}

TEST_F(ClientReportingTest, SendsWhatAnEarlierRunLeft)
{
    Reporting.Configure(false, true);
    // Returns the number of requests made for a file with this content. Sent or unusable, the file
    // must be gone afterwards, or it would be read again at every attempt.
    const auto sentFor = [&](const QByteArray& content) {
        ReplaceFile(PendingPath, content);
        const int count = SendPending();
        EXPECT_FALSE(QFile::exists(PendingPath)) << content.constData();
        return count;
    };
    const QByteArray report = R"({"event_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","occurred_at":")";
    // The dates lie one day apart on the two sides of the age limit, so the first report is sent
    // and the second thrown away.
    const QByteArray fresh = report + R"(2025-12-25T00:00:00Z"})", old = report + R"(2025-12-24T00:00:00Z"})";
    EXPECT_EQ(sentFor(R"({"report":)" + fresh + "}"), 1);
    // A report without the wrapper that holds its attempts is accepted too.
    EXPECT_EQ(sentFor(fresh), 1);
    EXPECT_EQ(sentFor(R"({"report":)" + old + "}"), 0);
    // Six attempts are all a report gets, so this one is deleted without a seventh.
    EXPECT_EQ(sentFor(R"({"attempts":6,"report":)" + fresh + "}"), 0);
    EXPECT_EQ(sentFor(R"({"attempts":"1","report":)" + fresh + "}"), 0);
    // Spaces after JSON do no harm, so it is the size, one byte over 16 KiB, that rules this file
    // out.
    EXPECT_EQ(sentFor(fresh.leftJustified(16'385)), 0);
    EXPECT_EQ(sentFor("[]"), 0);
    EXPECT_EQ(sentFor(R"({"report":null})"), 0);
}

TEST_F(ClientReportingTest, SendsOnItsOwnUntilDisposed)
{
    std::binary_semaphore heartbeat(0);
    const auto http = std::make_shared<FakeHttpClient>([&](const HttpRequest&) {
        heartbeat.release();
        // The reply never ends, so Dispose has to return while a request is still under way.
        return FakeReply{.Status = 500, .End = FakeReply::End::Hang};
    });
    ClientReporting reporting(RequestFrame(http, Settings), Folder.path(), "1"); // with the system's clock
    reporting.Configure(true, true);
    reporting.Start();
    // The ten seconds are only an upper limit, as the wait ends when the first request arrives.
    EXPECT_TRUE(heartbeat.try_acquire_for(10s));
    reporting.Dispose();
}

}
