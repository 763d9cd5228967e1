#pragma once

#include "core/service/RequestFrame.h"
#include "tests/base/Failure.h"
#include "tests/base/FakeHttpClient.h"

#include <gtest/gtest.h>

#include <mutex>

namespace Quillmere {

/// A clock that tests move; waiting moves it too, on any thread.
class TestClock : public Clock
{
public:
    DateTime Now() const override
    {
        const std::scoped_lock guard(m_mutex);
        return Time;
    }
    std::chrono::milliseconds Uptime() const override { return Now().ToUnixTime(); }
    void Wait(std::chrono::milliseconds duration, std::stop_token stop) const override
    {
        ThrowIfCancelled(stop);
        const std::scoped_lock guard(m_mutex);
        Time = Time + duration;
    }

    mutable DateTime Time = *DateTime::FromText("2026-01-01T00:00:00Z"); // for the test's own thread

private:
    mutable std::mutex m_mutex;
};

/// Tests areas of the service client: every request gets `Answer`, and the last one can be looked at.
class ServiceFixture : public testing::Test
{
public:
    /// Method, path and, where they are sent, session and body.
    QByteArray Sent() const
    {
        QByteArray text = Last.Method + " " + QByteArray(Last.Url).replace(0, Settings.ServiceOrigin.size() - 1, "");
        for (const HttpHeader& header : Last.Headers) {
            if (header.Name == "Authorization")
                text += " " + header.Value;
        }
        return Last.Body.isEmpty() ? text : text + " " + Last.Body;
    }

    /// Each call, and the request that it must send, as `Sent` writes it. The answer stays the same.
    struct ExpectedRequest
    {
        std::function<void()> Call;
        const char* Request;
    };
    void ExpectRequests(std::initializer_list<ExpectedRequest> calls)
    {
        for (const ExpectedRequest& expected : calls) {
            RequestCount = 0;
            expected.Call();
            EXPECT_EQ(Sent(), expected.Request);
            EXPECT_EQ(RequestCount, 1) << expected.Request;
        }
    }

    /// What the service's refusal of the action says.
    template <class Action>
    static LibraryException Refusal(Action action)
    {
        try {
            action();
        } catch (const LibraryException& error) {
            return error;
        }
        return LibraryException("none", "none");
    }

    FakeReply Answer;
    HttpRequest Last;
    int RequestCount = 0;
    TestClock Time;
    Deployment Settings = Deployment::OfBuild();
    std::shared_ptr<HttpClient> Http = std::make_shared<FakeHttpClient>([this](const HttpRequest& request) {
        Last = request;
        RequestCount++;
        return Answer;
    });
    const RequestFrame Frame{Http, Settings, Time};
};

}
