#include "base/CurlHttpClient.h"
#include "base/HttpThread.h"
#include "tests/base/Failure.h"
#include "tests/base/FakeHttpClient.h"
#include "tests/base/RawServer.h"
#include "tests/base/ThreadShortage.h"

#include <gtest/gtest.h>

#include <future>
#include <latch>
#include <random>

namespace Quillmere {

using namespace std::chrono_literals;

TEST(Http, SendsExactlyTheCallersHeaders)
{
    QByteArray seen;
    RawServer server([&](const QByteArray& request) {
        seen = request;
        return "HTTP/1.1 302 Found\r\nLocation: /b\r\nContent-Length: 2\r\n\r\nno";
    });
    HttpThread thread;
    CurlHttpClient client(thread, {});
    const HttpRequest request = {
        .Method = "POST",
        .Url = server.Url + "a?b=c",
        .Headers = {{"Content-Type", "application/json; charset=utf-8"}, {"Authorization", "Bearer"}, {"X-Empty", ""}},
        .Body = "{}"};
    const auto reply = client.Send(request, {});
    EXPECT_EQ(reply->Status, 302);
    EXPECT_EQ(reply->Header("location"), "/b");
    EXPECT_EQ(ReadAll(*reply, {}), "no");
    const QByteArray host = server.Url.sliced(7).chopped(1);
    EXPECT_EQ(seen, "POST /a?b=c HTTP/1.1\r\nHost: " + host +
                        "\r\nContent-Type: application/json; charset=utf-8\r\n"
                        "Authorization: Bearer\r\nX-Empty:\r\nContent-Length: 2\r\n\r\n{}");
    client.Send({.Url = server.Url}, {});
    EXPECT_EQ(seen, "GET / HTTP/1.1\r\nHost: " + host + "\r\n\r\n");
}

TEST(Http, UsesAConnectionAgainForWhatDoesNoHarmTwice)
{
    RawServer server([](const QByteArray&) { return "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok"; });
    HttpThread thread;
    CurlHttpClient client(thread, {});
    const auto connections = [&](const char* method, Repeat ifRepeated = Repeat::Harmful) {
        const HttpRequest request{.Method = method, .Url = server.Url, .IfRepeated = ifRepeated};
        EXPECT_EQ(ReadAll(*client.Send(request, {}), {}), "ok");
        return int(server.ConnectionCount);
    };
    EXPECT_EQ(connections("GET"), 1);
    EXPECT_EQ(connections("GET"), 1);
    EXPECT_EQ(connections("POST"), 2);
    EXPECT_EQ(connections("DELETE"), 3);
    EXPECT_EQ(connections("PUT", Repeat::Harmless), 3);
    EXPECT_EQ(connections("GET"), 3);
}

/// The server closes an idle connection at the moment when the next part comes.
TEST(Http, SendsAPartAgainWhenItsConnectionTurnsOutDead)
{
    for (const qsizetype size : {100, 64 * 1024 * 1024}) {
        std::atomic<int> requestCount = 0;
        RawServer server([&](const QByteArray&) {
            return ++requestCount == 2 ? "" : "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok";
        });
        HttpThread thread;
        CurlHttpClient client(thread, {});
        const HttpRequest part{
            .Method = "PUT", .Url = server.Url, .Body = QByteArray(size, 'x'), .IfRepeated = Repeat::Harmless};
        for (int i = 0; i < 2; i++)
            ReadToEnd(*client.Send(part, {}), {});
        EXPECT_EQ(requestCount, 3);
        EXPECT_EQ(server.ConnectionCount, 2);
    }
}

/// After a sleep all kept connections are dead without a sign.
TEST(Http, TrustsNoOlderConnectionOnceAServerWasSilent)
{
    std::atomic<bool> isAsleep = false;
    RawServer server([&](const QByteArray&) {
        return isAsleep.exchange(false) ? "HTTP/1.1 200 OK\r\n" : "HTTP/1.1 204 No Content\r\n\r\n";
    });
    HttpThread thread;
    CurlHttpClient client(thread, {.SilenceLimit = 2100ms}); // libcurl counts in seconds
    client.Send({.Method = "POST", .Url = server.Url}, {});
    client.Send({.Method = "POST", .Url = server.Url}, {});
    isAsleep = true;
    EXPECT_EQ(Failure([&] { client.Send({.Url = server.Url}, {}); }), ErrorKind::TimeOut);
    EXPECT_EQ(server.ConnectionCount, 2);
    client.Send({.Url = server.Url}, {});
    EXPECT_EQ(server.ConnectionCount, 3);
    client.Send({.Url = server.Url}, {});
    EXPECT_EQ(server.ConnectionCount, 3) << "the new one is as good as any";
}

TEST(Http, KeepsCookiesOnlyWhenAsked)
{
    QByteArray seen;
    RawServer server([&](const QByteArray& request) {
        seen = request;
        return "HTTP/1.1 204 No Content\r\nSet-Cookie: a=b\r\n\r\n";
    });
    HttpThread thread;
    for (const bool keepsCookies : {true, false}) {
        HttpSettings settings;
        settings.KeepsCookies = keepsCookies;
        CurlHttpClient client(thread, settings);
        client.Send({.Url = server.Url}, {});
        client.Send({.Url = server.Url}, {});
        EXPECT_EQ(seen.contains("Cookie: a=b\r\n"), keepsCookies);
        client.ForgetCookies();
        client.Send({.Url = server.Url}, {});
        EXPECT_FALSE(seen.contains("Cookie"));
        client.Send({.Url = server.Url}, {});
        EXPECT_EQ(seen.contains("Cookie: a=b\r\n"), keepsCookies) << "the new ones";
    }
}

TEST(Http, WaitsForItsThreadWhenTheSystemHasNone)
{
    RawServer server([](const QByteArray&) { return "HTTP/1.1 204 No Content\r\n\r\n"; });
    HttpThread thread;
    CurlHttpClient client(thread, {});
    std::latch isShort(1);
    std::future<int> status = std::async(std::launch::async, [&] {
        isShort.wait();
        return client.Send({.Url = server.Url}, {})->Status;
    });
    {
        const ThreadShortage shortage;
        isShort.count_down();
        std::this_thread::sleep_for(200ms);
    }
    EXPECT_EQ(status.get(), 204);
}

TEST(Http, TellsFailuresApart)
{
    HttpThread thread;
    HttpSettings settings;
    settings.SilenceLimit = 500ms;
    CurlHttpClient client(thread, settings);
    const auto failure = [&](const QByteArray& answer) {
        RawServer server([&](const QByteArray&) { return answer; });
        return Failure([&] { ReadAll(*client.Send({.Url = server.Url}, {}), {}); });
    };
    EXPECT_EQ(failure("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok"), std::nullopt);
    EXPECT_EQ(failure("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\no"), ErrorKind::TimeOut);
    EXPECT_EQ(failure("HTTP/1.1 200 OK\r\n"), ErrorKind::TimeOut);
    EXPECT_EQ(failure("HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\no"), ErrorKind::Network);
    EXPECT_EQ(failure("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\nConnection: close\r\n\r\n2\r\nok\r\n"),
              ErrorKind::Network);
    EXPECT_EQ(failure("HTTP/1.1 200 OK\r\nConnection: close\r\n"), ErrorKind::Network);
    EXPECT_EQ(failure("Connection: close"), ErrorKind::Network);
    EXPECT_EQ(
        failure("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n" + QByteArray("A: b\r\n").repeated(20'000)),
        ErrorKind::Network)
        << "without an end";
    EXPECT_EQ(Failure([&] { client.Send({.Url = "http://127.0.0.1:1/"}, {}); }), ErrorKind::Network);
    EXPECT_EQ(Failure([&] { client.Send({.Url = "file:///etc/hostname"}, {}); }), ErrorKind::Network);
}

TEST(Http, GivesAnUploadTimeWhileItMoves)
{
    RawServer server([](const QByteArray&) { return "HTTP/1.1 204 No Content\r\n\r\n"; });
    server.BlockTime = 3ms;
    HttpThread thread;
    CurlHttpClient client(thread, {.SilenceLimit = 1s});
    const QByteArray part(24 * 1024 * 1024, 'x'); // takes twice as long as the limit
    EXPECT_EQ(client.Send({.Method = "PUT", .Url = server.Url, .Body = part}, {})->Status, 204);
}

TEST(Http, KeepsTheProxysPasswordOutOfErrors)
{
    HttpThread thread;
    CurlHttpClient client(thread, {.UsesSystemProxy = true});
    qputenv("http_proxy", "odd://user:hidden@proxy.test");
    try {
        client.Send({.Url = "http://library.test/"}, {});
        ADD_FAILURE();
    } catch (const Exception& error) {
        EXPECT_FALSE(error.Message().contains("hidden"));
    }
    qunsetenv("http_proxy");
}

TEST(Http, SendsNothingThatIsAlreadyCancelled)
{
    std::atomic<int> requestCount = 0;
    RawServer server([&](const QByteArray&) {
        requestCount++;
        return "HTTP/1.1 204 No Content\r\n\r\n";
    });
    HttpThread thread;
    CurlHttpClient client(thread, {});
    std::stop_source source;
    source.request_stop();
    for (int i = 0; i < 100; i++) {
        client.Send({.Url = server.Url}, {});
        EXPECT_EQ(Failure([&] { client.Send({.Url = server.Url}, source.get_token()); }), ErrorKind::Cancelled);
    }
    EXPECT_EQ(requestCount, 100);
}

TEST(Http, StopsAStalledWaitAtOnce)
{
    RawServer server([](const QByteArray&) { return "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\no"; });
    HttpThread thread;
    auto client = std::make_unique<CurlHttpClient>(thread, HttpSettings());
    for (const bool byDisposal : {false, true}) {
        const auto reply = client->Send({.Url = server.Url}, {});
        std::stop_source source;
        std::jthread stopper([&] {
            std::this_thread::sleep_for(20ms);
            byDisposal ? client.reset() : void(source.request_stop());
        });
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(Failure([&] { ReadAll(*reply, source.get_token()); }), ErrorKind::Cancelled);
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
    }
}

/// 200 requests at once, some stalled; half are cancelled at a random moment, and the client goes in the middle.
TEST(Http, SurvivesCancellationAndDisposal)
{
    const QByteArray body(3'000'000, 'x');
    RawServer server([&](const QByteArray& request) {
        const QByteArray head = "HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n";
        return request.contains("/stall") ? head + "x" : head + body;
    });
    const QByteArray url = qEnvironmentVariable("STRESS_URL", server.Url).toUtf8();
    HttpThread thread;
    CurlHttpClient client(thread, {});
    std::atomic<int> complete = 0, cancelled = 0;
    std::vector<std::jthread> readers, stoppers;
    for (int i = 0; i < 200; i++) {
        std::stop_source source;
        readers.emplace_back([&, i, token = source.get_token()] {
            const auto failure = Failure([&] {
                const QByteArray path = i % 10 == 0 ? "stall" : "";
                const auto reply = client.Send({.Method = i % 2 ? "GET" : "POST", .Url = url + path}, token);
                EXPECT_EQ(ReadAll(*reply, token).size(), body.size());
            });
            EXPECT_TRUE(!failure || failure == ErrorKind::Cancelled) << int(*failure);
            ++(failure ? cancelled : complete);
        });
        if (i % 2) {
            stoppers.emplace_back([source, i]() mutable {
                std::this_thread::sleep_for(std::chrono::microseconds(std::minstd_rand(i + 1)() % 300'000));
                source.request_stop();
            });
        }
    }
    while (complete + cancelled < 130)
        std::this_thread::sleep_for(1ms);
    client.Dispose();
    readers.clear();
    EXPECT_EQ(complete + cancelled, 200);
    std::printf("%d complete, %d cancelled\n", complete.load(), cancelled.load());
}

TEST(Http, CanBeFaked)
{
    FakeHttpClient client([](const HttpRequest& request) {
        const bool isCut = request.Url == "cut";
        return FakeReply{.Body = "half", .End = isCut ? FakeReply::End::CutOff : FakeReply::End::Hang};
    });
    EXPECT_EQ(Failure([&] { ReadAll(*client.Send({.Url = "cut"}, {}), {}); }), ErrorKind::Network);
    std::jthread disposer([&] { client.Dispose(); });
    EXPECT_EQ(Failure([&] { ReadAll(*client.Send({.Url = "hang"}, {}), {}); }), ErrorKind::Cancelled);
}

}
