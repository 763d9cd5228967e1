/*
 * Checks what a user of the command line gets when a command fails. The tests prepare the fake
 * reply or the stop first, then run `search` and compare its exit code and the error it wrote. A
 * refused session ends with 3, other refused requests with 4, and server faults, unreadable
 * answers and broken connections with 5.
 */
#include "tests/cli/CliFixture.h"

namespace Quillmere {

TEST_F(CliFixture, TellsWhatWentWrongByCodeAndExitCode)
{
    const auto says = [](int status, const char* code) {
        return FakeReply{.Status = status, .Body = QByteArray(R"({"error":{"code":")") + code + R"("}})"};
    };
    struct Case
    {
        FakeReply Reply;
        int ExitCode;
        const char* Code;
        bool Retryable = false;
    };
    // A code in the body wins over the status for the exit code, but not for retrying: 503 with
    // UNAUTHORIZED ends with 3 and stays retryable. Without a body the code is made from the
    // status, as HTTP_404.
    const Case cases[] = {
        {says(401, "X"), 3, "X"},
        {says(503, "UNAUTHORIZED"), 3, "UNAUTHORIZED", true},
        {says(404, "X"), 4, "X"},
        {{.Status = 404}, 4, "HTTP_404"},
        {{.Status = 429, .Headers = {{"Retry-After", "7"}}}, 4, "HTTP_429", true},
        {{.Status = 500}, 5, "HTTP_500", true},
        {{.Body = "null"}, 5, "INVALID_RESPONSE"},
        {{.Body = "<html>"}, 5, "INVALID_RESPONSE"},
        {{.Body = "{", .End = FakeReply::End::CutOff}, 5, "NETWORK_ERROR", true},
    };
    for (const Case& expected : cases) {
        Answer = expected.Reply;
        EXPECT_EQ(Run("search"), expected.ExitCode) << expected.Code;
        EXPECT_EQ(Error().Code, expected.Code);
        EXPECT_EQ(Error().ExitCode, expected.ExitCode);
        EXPECT_EQ(Error().Retryable, expected.Retryable) << expected.Code;
        EXPECT_EQ(Output, "");
    }
}

TEST_F(CliFixture, WritesErrorsWithAllMembers)
{
    Answer = {.Status = 429, .Headers = {{"Retry-After", "7"}, {"X-Request-ID", "r1"}}};
    Run("search");
    // The whole line is compared, so the order of members counts, and unknown ids must be null,
    // not left out.
    EXPECT_EQ(Errors, R"({"error":{"code":"HTTP_429","message":"请求过于频繁，请稍后重试","exit_code":4,)"
                      R"("request_id":"r1","retryable":true,"retry_after_seconds":7,"http_status":429,)"
                      R"("operation_request_id":null,"order_id":null}})"
                      "\n");
}

TEST_F(CliFixture, TellsAnInterruption)
{
    Stop.request_stop();
    EXPECT_EQ(Run("search"), 130);
    EXPECT_EQ(Error().Code, "CANCELED");
}

}
