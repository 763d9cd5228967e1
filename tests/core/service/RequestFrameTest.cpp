#include "base/Records.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

namespace {

struct Word
{
    QString Text;

    RECORD(Word, Text)
};

}

TEST_F(ServiceFixture, SendsTheSessionOnlyToTheService)
{
    Answer = {.Body = R"({"text":"标准"})"};
    EXPECT_EQ(Frame.Get<Word>("a?b=c", {}).Text, "标准");
    EXPECT_EQ(Sent(), "GET /a?b=c");
    Frame.AuthRequest<Word>("POST", "a", std::nullopt, {});
    EXPECT_EQ(Sent(), "POST /a");
    Frame.AuthRequest<Word>("POST", "a", "", {});
    EXPECT_EQ(Sent(), "POST /a Bearer");
    Frame.CouponPost<Word>("s", "a", Word{"b"}, {});
    EXPECT_EQ(Sent(), R"(POST /api/v1/a Bearer s {"text":"b"})");

    for (const char* origin : {"http://library.tarvane.test/", "https://library.tarvane.test:8443/",
                               "https://user@library.tarvane.test/", "library.tarvane.test", ""}) {
        RequestCount = 0;
        Settings.ServiceOrigin = origin;
        const RequestFrame frame(Http, Settings);
        EXPECT_EQ(Refusal([&] { frame.SubmissionRequest<Word>(" ", "a", {}, {}); }).Code, "UNTRUSTED_ENDPOINT");
        EXPECT_EQ(RequestCount, 0) << origin;
    }
    EXPECT_TRUE(IsAllowedEndpoint("https://LIBRARY.tarvane.test/", Deployment::OfBuild()));
    EXPECT_FALSE(IsAllowedEndpoint("https://other.tarvane.test/", Deployment::OfBuild()));
}

TEST_F(ServiceFixture, LetsAConnectionServeAgainOnlyWhereTheCallerSaysSo)
{
    Answer = {.Body = "{}"};
    for (const Repeat repeat : {Repeat::Harmful, Repeat::Harmless}) {
        const std::function<void()> calls[] = {
            [&] { Frame.AuthRequest<Word>("POST", "a", "s", {}, repeat); },
            [&] { Frame.PersonalPost<Word>("s", "a", Word(), {}, repeat); },
            [&] { Frame.QuarkPost<Word>("s", "a", Word(), {}, repeat); },
        };
        for (const auto& call : calls) {
            call();
            EXPECT_EQ(Last.IfRepeated, repeat);
        }
    }
    Frame.QuarkPost<Word>("s", "a", Word(), {});
    EXPECT_EQ(Last.IfRepeated, Repeat::Harmful);
}

TEST_F(ServiceFixture, TurnsRefusalsIntoCodes)
{
    struct Case
    {
        FakeReply Reply;
        QString Code, Message, RequestId;
        bool Retryable;
        std::optional<int> Wait;
    };
    const QByteArray error =
        R"({"error":{"code":"SESSION_EXPIRED","message":"过期","request_id":"r2","retryable":true}})";
    const Case cases[] = {
        {{.Status = 404}, "HTTP_404", "服务暂不可用，请重试", "", false, {}},
        {{.Status = 302, .Headers = {{"Location", "/b"}}}, "HTTP_302", "服务暂不可用，请重试", "", false, {}},
        {{.Status = 503, .Body = "<html>"}, "HTTP_503", "服务暂不可用，请重试", "", true, {}},
        {{.Status = 401, .Body = R"({"error":null})"}, "HTTP_401", "请先登录后重试", "", false, {}},
        {{.Status = 403, .Body = R"({"error":{"code":"","message":null}})"}, "HTTP_403", "没有访问权限", "", false, {}},
        {{.Status = 401, .Body = error}, "SESSION_EXPIRED", "过期", "r2", true, {}},
        {{.Status = 401, .Body = error, .Headers = {{"x-request-id", "r1"}}},
         "SESSION_EXPIRED",
         "过期",
         "r1",
         true,
         {}},
        {{.Status = 429, .Headers = {{"Retry-After", "0"}}}, "HTTP_429", "请求过于频繁，请稍后重试", "", true, 1},
        {{.Status = 429, .Headers = {{"Retry-After", "120"}}}, "HTTP_429", "请求过于频繁，请稍后重试", "", true, 120},
        {{.Status = 408, .Headers = {{"Retry-After", "Thu, 01 Jan 2026 00:00:10 GMT"}}},
         "HTTP_408",
         "服务暂不可用，请重试",
         "",
         true,
         10},
        {{.Status = 409, .Headers = {{"Retry-After", "Thu, 01 Jan 2015 00:00:10 GMT"}}},
         "HTTP_409",
         "服务暂不可用，请重试",
         "",
         false,
         1},
        {{.Status = 409, .Headers = {{"Retry-After", "Fri, 31 Dec 9999 23:59:59 GMT"}}},
         "HTTP_409",
         "服务暂不可用，请重试",
         "",
         false,
         2'147'483'647},
    };
    for (const Case& expected : cases) {
        Answer = expected.Reply;
        const LibraryException refusal = Refusal([&] { Frame.AuthWithoutResult("a", "s", {}); });
        EXPECT_EQ(refusal.Code, expected.Code);
        EXPECT_EQ(refusal.Message(), expected.Message) << refusal.Code.toStdString();
        EXPECT_EQ(refusal.RequestId, expected.RequestId) << refusal.Code.toStdString();
        EXPECT_EQ(refusal.Retryable, expected.Retryable) << refusal.Code.toStdString();
        EXPECT_EQ(refusal.RetryAfterSeconds, expected.Wait) << refusal.Code.toStdString();
        EXPECT_EQ(refusal.ResponseStatus, expected.Reply.Status);
    }
}

TEST_F(ServiceFixture, TakesNoPageOfAGatewayForTheServicesWord)
{
    const auto failure = [this](int status, const char* type, const QByteArray& page = "<html>") {
        Answer = {.Status = status, .Body = page, .Headers = {{"Content-Type", type}}};
        return Failure([&] { Frame.AuthWithoutResult("a", "s", {}); });
    };
    for (const int status : {200, 302, 401, 511})
        EXPECT_EQ(failure(status, "Text/HTML; charset=utf-8"), ErrorKind::Network) << status;
    EXPECT_EQ(failure(503, "text/html"), ErrorKind::Service);
    EXPECT_EQ(failure(302, "text/html", ""), ErrorKind::Network);
    for (const int status : {200, 201, 204})
        EXPECT_EQ(failure(status, "text/html", ""), std::nullopt) << "there is no page";
    EXPECT_EQ(failure(401, "application/json"), ErrorKind::Service);
    EXPECT_EQ(failure(200, "application/json"), std::nullopt);
}

TEST_F(ServiceFixture, TellsAnEmptyReplyFromAnUnreadableOne)
{
    Answer = {.Body = "null"};
    EXPECT_EQ(Refusal([&] { Frame.Get<Word>("a", {}); }).Message(), "服务器返回了空数据");
    EXPECT_EQ(Refusal([&] { Frame.PersonalPost<Word>("s", "a", Word(), {}); }).Code, "UPLOAD_INVALID_RESPONSE");
    EXPECT_EQ(Refusal([&] { Frame.SubmissionRequest<Word>("s", "a", {}, {}); }).Code, "SUBMISSION_UPLOAD_UNAVAILABLE");
    Answer = {.Body = ""};
    EXPECT_EQ(Refusal([&] { Frame.SubmissionRequest<Word>("s", "a", {}, {}); }).Code, "SUBMISSION_UPLOAD_UNAVAILABLE");
    try {
        Frame.Get<Word>("a", {});
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Kind(), ErrorKind::Json);
    }
}

/// An empty object takes 2 bytes on the way, and a hundred times as much as a record.
TEST_F(ServiceFixture, BoundsTheItemsOfAReply)
{
    const auto read = [&](int count) {
        Answer = {.Body = "[{}" + QByteArray(",{}").repeated(count - 1) + "]"};
        return Failure([&] { Frame.Get<List<Word>>("a", {}); });
    };
    EXPECT_EQ(read(200'000), std::nullopt);
    EXPECT_EQ(read(200'001), ErrorKind::Json);
}

TEST_F(ServiceFixture, BoundsTheRepliesOfSubmissions)
{
    const QByteArray word = R"({"text":"a"})";
    Answer = {.Body = word.leftJustified(65'536)};
    EXPECT_EQ(Frame.SubmissionRequest<Word>("s", "a", {}, {}).Text, "a");
    Answer = {.Body = word.leftJustified(65'537)};
    EXPECT_EQ(Refusal([&] { Frame.SubmissionRequest<Word>("s", "a", {}, {}); }).Code, "SUBMISSION_UPLOAD_UNAVAILABLE");
    EXPECT_EQ(Refusal([&] { Frame.SubmissionRequest<Word>(" ", "a", {}, {}); }).Code, "UNAUTHORIZED");
}

TEST_F(ServiceFixture, ReadsTheCharacterSetThatACouponReplyNames)
{
    Answer = {.Body = QByteArray("{\"text\":\"\xE9\"}"),
              .Headers = {{"Content-Type", "application/json; charset=\"iso-8859-1\""}}};
    EXPECT_EQ(Frame.CouponPost<Word>("s", "a", Word(), {}).Text, "é");
}

TEST_F(ServiceFixture, RepeatsLimitedDirectoryReadsOnly)
{
    const auto calls = [&](const char* code, int successAt) {
        int count = 0;
        Refusal([&] {
            Frame.DirectoryRead(
                [&] {
                    if (++count != successAt)
                        throw LibraryException(code, "");
                    return count;
                },
                {});
        });
        return count;
    };
    const DateTime start = Time.Time;
    EXPECT_EQ(calls("HTTP_429", 0), 3);
    EXPECT_EQ(Time.Time - start, std::chrono::seconds(122));
    EXPECT_EQ(calls("RATE_LIMITED", 2), 2);
    EXPECT_EQ(calls("HTTP_503", 2), 1);
}

}
