/*
 * Checks the queue that makes share links for many files, where a link may cost a coupon and so
 * must not be made twice. The first tests run it against the sample service, which counts links,
 * and interrupt it by lost answers, a stop, another program or an expired session before running
 * it again. The later ones feed it scripted replies and compare the calls, the waiting time and
 * the final state. Time comes from a test clock that waiting moves, so minutes pass at once. The
 * central rule is that an unclear outcome leaves an item unconfirmed under its request id, to be
 * asked about before anything is created anew.
 */
#include "core/baidu/BaiduBatchShareQueue.h"
#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/service/CloudFiles.h"
#include "sampleservice/SampleService.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

#include <deque>

namespace Quillmere {

namespace {

using namespace std::chrono_literals;
using State = BatchShareState;

std::vector<State> StatesOf(const BaiduBatchShareQueue& queue)
{
    std::vector<State> states;
    for (const BatchShareItem& item : queue.Items())
        states.push_back(item.State);
    return states;
}

/// A batch on the sample service, which counts the links.
class BatchShares : public testing::Test
{
public:
    BatchShares()
    {
        // The sample service's root folder must have at least four files.
        const auto files =
            Client.Requests().AuthRequest<CloudPage>("GET", "api/v1/me/drive/files?folder=root", "s", {});
        for (size_t i = 0; i < 4; i++)
            Items.push_back({.Name = files.Items[i].Name, .DocumentId = files.Items[i].Id});
    }

    int LinksMade() const { return Client.Coupons("s", {}).ShareUsed; }

    void LoseAnswer() { Service->FailNext({.Path = "me/drive/shares", .After = Fault::NoAnswer}); }

    BaiduBatchShareQueue MakeQueue()
    {
        // The callbacks read the fixture's members at each call, so a test can change `Session`,
        // `IsThere` or `OnChange` after the queue is made, even during a run.
        return {Items,
                Client,
                Deployment::OfBuild(),
                {[this] { return Session; }, [this] { return IsThere; }, [this](const auto& item) { OnChange(item); }},
                Time};
    }

    // Stays before the service and the client, which are given the clock when they are
    // initialised.
    TestClock Time;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Drives = {.FreeLinks = 100, .LinkCallsPerMinute = 4}, .Session = "s"},
        Time);
    const LibraryClient Client{Service->ConnectAll(), Deployment::OfBuild(), Time};
    std::vector<BatchShareItem> Items;
    QString Session = "s";
    bool IsThere = true;
    std::function<void(const BatchShareItem&)> OnChange = [](const BatchShareItem&) {};
};

const std::vector<State> AllCompleted(4, State::Completed);

}

TEST_F(BatchShares, MakeOneLinkForEachFile)
{
    // The first file twice: the queue must merge the two, as only four states are expected below.
    Items.push_back(Items[0]);
    LoseAnswer(); // of the link
    LoseAnswer(); // of the question what came of it
    const DateTime start = Time.Time;
    BaiduBatchShareQueue queue = MakeQueue();
    queue.Run({});
    EXPECT_EQ(StatesOf(queue), AllCompleted);
    EXPECT_EQ(LinksMade(), 4);
    EXPECT_GT(Time.Time - start, 60s) << "more calls than the service takes a minute";

    // The same files in a new batch, as after the end of the program: the first with its request id, the rest without.
    Items = {queue.Items()[0], {.DocumentId = Items[1].DocumentId}};
    Items[0].State = State::Unconfirmed;
    BaiduBatchShareQueue next = MakeQueue();
    // The second item has lost the request id of its link, so only this search by document can
    // bring the link back.
    next.AcceptReusable(Client.GetReusablePersonalBaiduShares(
        "s", {{.RequestId = Items[1].RequestId, .DocumentId = Items[1].DocumentId}}, {}));
    next.Run({});
    EXPECT_EQ(next.Items()[0].Share, queue.Items()[0].Share);
    EXPECT_EQ(next.Items()[1].Share, queue.Items()[1].Share);
    EXPECT_EQ(LinksMade(), 4);
}

TEST_F(BatchShares, GoOnAfterAStop)
{
    BaiduBatchShareQueue queue = MakeQueue();
    std::stop_source stop;
    // Stops in the moment when the second file is marked as being shared. From then on its request
    // may be under way, so it ends unconfirmed, while the two files not yet begun are merely
    // cancelled.
    const auto stopAtSecond = [&](const BatchShareItem& item) {
        if (item.DocumentId == Items[1].DocumentId && item.State == State::Sharing)
            stop.request_stop();
    };
    OnChange = stopAtSecond;
    queue.Run(stop.get_token());
    EXPECT_EQ(StatesOf(queue), (std::vector{State::Completed, State::Unconfirmed, State::Cancelled, State::Cancelled}));

    OnChange = [](const BatchShareItem&) {};
    // While `IsThere` says no, a run must not make links. The count of 1 also shows that the
    // stopped request never reached the service, which the queue couldn't know.
    IsThere = false;
    queue.Run({});
    EXPECT_EQ(LinksMade(), 1);
    IsThere = true;
    queue.Run({});
    EXPECT_EQ(StatesOf(queue), AllCompleted);
    EXPECT_EQ(LinksMade(), 4);
}

TEST_F(BatchShares, GoOnWithTheRequestOfAnotherProgram)
{
    const QTemporaryDir folder;
    const OpenShares open(PendingCommands(folder.path(), Time), "user");
    const QUuid other = QUuid::createUuid();
    Items.resize(2);
    // As if another program had begun to share the first file. The service hasn't heard of this
    // request id.
    open.Keep(Items[0].DocumentId, other);
    BaiduBatchShareQueue queue(Items, Client, Deployment::OfBuild(),
                               {.Session = [] { return "s"; }, .IsThere = [] { return true; }, .Open = open}, Time);
    queue.Run({});
    // The queue takes over the kept request id and doesn't create with it, since the other program
    // may be doing so. The entry stays until the outcome is known; the second file's is gone once
    // its link is there.
    EXPECT_EQ(StatesOf(queue), (std::vector{State::Unconfirmed, State::Completed}));
    EXPECT_EQ(queue.Items()[0].RequestId, other);
    EXPECT_TRUE(open.Find(Items[0].DocumentId));
    EXPECT_FALSE(open.Find(Items[1].DocumentId));

    // The service doesn't know the request, so nothing was made and the item may be created in the
    // next run.
    queue.VerifyUnconfirmed({});
    EXPECT_EQ(StatesOf(queue), (std::vector{State::RetryWait, State::Completed})) << "it can be paid for now";
    queue.Run({});
    EXPECT_EQ(LinksMade(), 2);
    EXPECT_FALSE(open.Find(Items[0].DocumentId));
}

TEST_F(BatchShares, WaitForTheUserToSignInAgain)
{
    BaiduBatchShareQueue queue = MakeQueue();
    // The session becomes invalid as soon as the first link is done, so the second request is
    // refused.
    OnChange = [&](const BatchShareItem& item) { Session = item.State == State::Completed ? "old" : Session; };
    EXPECT_EQ(Failure([&] { queue.Run({}); }), ErrorKind::Service);
    // The refusal concerns the session, not the files: they stay waiting, and the next run takes
    // them up without a retry by the user.
    EXPECT_EQ(StatesOf(queue), (std::vector{State::Completed, State::Waiting, State::Waiting, State::Waiting}));
    OnChange = [](const BatchShareItem&) {};
    Session = "s";
    queue.Run({});
    EXPECT_EQ(StatesOf(queue), AllCompleted);
    EXPECT_EQ(LinksMade(), 4);
}

namespace {

const QUuid File("67C8770B-44F1-410A-AB9A-F9B5446F13EE"), Request("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE");

// `more` is put behind the status as it is, so it must begin with a comma.
FakeReply Told(const QByteArray& status, const QByteArray& more = "")
{
    return {.Body = R"({"request_id":")" + GuidText(Request).toLatin1() + R"(","document_id":")" +
                    GuidText(File).toLatin1() + R"(","status":")" + status + '"' + more + "}"};
}

FakeReply Refused(const QByteArray& code)
{
    return {.Status = 409, .Body = R"({"error":{"code":")" + code + R"("}})"};
}

// By default the link ends a year after the test clock's start at 2026-01-01.
FakeReply Linked(const QByteArray& address, const QByteArray& code = "ab12", const QByteArray& until = "2027-01-01")
{
    return Told("completed", R"(,"share":{"share_url":")" + address + R"(","extraction_code":")" + code +
                                 R"(","expires_at":")" + until + R"(T00:00:00Z"})");
}

/// Answers that the sample service doesn't give.
class BatchShareAnswers : public ServiceFixture
{
public:
    /// Shares one file. Fails when not all replies are asked for.
    BatchShareItem Share(std::deque<FakeReply> replies,
                         const BatchShareItem& item = {.DocumentId = File, .RequestId = Request})
    {
        Calls.clear();
        const auto http = std::make_shared<FakeHttpClient>([&](const HttpRequest& request) {
            Calls += request.Method == "POST" ? 'C' : 'S';
            const FakeReply reply = replies.front();
            replies.pop_front();
            // Status 0 stands for a request that was never answered.
            return reply.Status ? reply : throw Exception(ErrorKind::TimeOut, "No answer");
        });
        const RequestFrame frame(http, Settings, Time);
        const Shares shares(frame);
        BaiduBatchShareQueue queue({item}, shares, Settings, {[] { return "s"; }, [] { return true; }}, Time);
        // The clock isn't set back between calls, so the time is measured from here.
        const DateTime start = Time.Time;
        queue.Run({});
        Duration = std::chrono::duration_cast<std::chrono::seconds>(Time.Time - start);
        EXPECT_TRUE(replies.empty());
        return queue.Items()[0];
    }

    QString Calls; // C for each that creates, S for each that asks
    std::chrono::seconds Duration{};
};

const QByteArray GoodLink = "https://baidu.share.tarvane.test/s/1abc";

}

TEST_F(BatchShareAnswers, DecideWhatComesNext)
{
    struct Case
    {
        std::deque<FakeReply> Replies;
        const char* Calls;
        State Outcome;
        std::chrono::seconds Duration;
        QString Message = "";
    };
    const FakeReply none{.Status = 0}, pending = Told("pending"), again = Told("retryable", R"(,"attempts":2)"),
                                       limit{.Status = 429, .Headers = {{"Retry-After", "500"}}};
    // Questions come 2s apart: two make 4s, and after three (6s) the item stays unconfirmed. An
    // unanswered creation is asked about first and repeated only when the service doesn't know it.
    // Three attempts are the limit, and the service's own count matters too: with `attempts` 3
    // there is no second call. Rate limits don't use up attempts, as five creations show, and
    // their waits are cut: four took 480s, 120s on average, though 500s were asked for each time.
    // After a 503 or an unreadable answer a link may exist, so nothing is repeated.
    const Case cases[] = {
        {{pending, pending, Linked(GoodLink)}, "CSS", State::Completed, 4s},
        {{pending, pending, pending, pending},
         "CSSS",
         State::Unconfirmed,
         6s,
         "结果尚未确认，只能核验原任务，不会重新创建。"},
        {{none, Refused("SHARE_TASK_NOT_FOUND"), Linked(GoodLink)}, "CSC", State::Completed, 4s},
        {{again, again, again}, "CCC", State::Failed, 14s, "已达到重试上限。"},
        {{Told("intent", R"(,"retry_after":30)"), Linked(GoodLink)}, "CC", State::Completed, 30s},
        {{Told("retryable", R"(,"attempts":3)")}, "C", State::Failed, 0s, "已达到重试上限。"},
        {{limit, limit, limit, limit, Linked(GoodLink)}, "CCCCC", State::Completed, 480s},
        {{Refused("SHARE_RATE_LIMITED"), Linked(GoodLink)}, "CC", State::Completed, 3s},
        {{Refused("SHARE_PREFLIGHT_FAILED"), Linked(GoodLink)}, "CC", State::Completed, 2s},
        {{Refused("SHARE_FILE_CHANGED")}, "C", State::Failed, 0s, "分享失败，请检查网盘授权或文件状态。"},
        {{{.Status = 503}}, "C", State::Unconfirmed, 0s, "结果尚未确认，请核验原任务。"},
        {{{.Body = "<html>"}}, "C", State::Unconfirmed, 0s, "结果尚未确认，请核验原任务。"},
        {{Told("uncertain", R"(,"message":"m")")}, "C", State::Unconfirmed, 0s, "m"},
        {{Told("rejected", R"(,"message":"m")")}, "C", State::Failed, 0s, "m"},
    };
    for (const Case& expected : cases) {
        const BatchShareItem item = Share(expected.Replies);
        const std::string place = expected.Calls + (" " + item.Message.toStdString());
        EXPECT_EQ(Calls, expected.Calls) << place;
        EXPECT_EQ(item.State, expected.Outcome) << place;
        EXPECT_EQ(Duration, expected.Duration) << place;
        EXPECT_EQ(item.Message, expected.Message);
        // Retries keep the request id; with a new one the service couldn't tell a repetition from
        // a second order.
        EXPECT_EQ(item.RequestId, Request);
    }
}

TEST_F(BatchShareAnswers, RefuseLinksThatNobodyCouldUse)
{
    // All claim to be completed. In turn: no encryption, another host, a user name, a port, a code
    // that is too short, one in capitals, an end before the clock's 2026-01-01, no share at all,
    // and no ids. They end unconfirmed rather than failed, because a link may have been made and
    // must not be paid for again.
    for (const FakeReply& reply :
         {Linked("http://baidu.share.tarvane.test/s/1abc"), Linked("https://quark.share.tarvane.test/s/1abc"),
          Linked("https://u@baidu.share.tarvane.test/s/1abc"), Linked("https://baidu.share.tarvane.test:8443/s/1abc"),
          Linked(GoodLink, "abc"), Linked(GoodLink, "AB12"), Linked(GoodLink, "ab12", "2025-12-31"), Told("completed"),
          FakeReply{.Body = R"({"status":"completed"})"}}) {
        const BatchShareItem item = Share({reply});
        EXPECT_EQ(item.State, State::Unconfirmed) << reply.Body.toStdString();
        EXPECT_FALSE(item.Share);
    }
}

TEST_F(ServiceFixture, BatchesEndWhenCouponsRunOut)
{
    Answer = Refused("COUPON_INSUFFICIENT");
    const Shares shares(Frame);
    std::vector<BatchShareItem> items(3);
    // Each needs a document of its own, or the queue would merge them.
    for (BatchShareItem& item : items)
        item.DocumentId = QUuid::createUuid();
    BaiduBatchShareQueue queue(items, shares, Settings, {[] { return "s"; }, [] { return true; }}, Time);
    // Coupons are allowed for one request id at a time, here only for the first item.
    queue.AllowCoupons({GuidText(items[0].RequestId)});
    queue.Run({});
    EXPECT_TRUE(Last.Body.endsWith(R"("allow_coupon":true})"));
    // The others would fail for the same reason, so they are cancelled without a request.
    EXPECT_EQ(StatesOf(queue), (std::vector{State::Failed, State::Cancelled, State::Cancelled}));
    EXPECT_EQ(RequestCount, 1);

    queue.RetryFailed();
    EXPECT_EQ(StatesOf(queue), std::vector(3, State::Waiting));
    // The failed request is settled, so trying again needs a new id. The cancelled ones were never
    // sent and keep theirs.
    EXPECT_NE(queue.Items()[0].RequestId, items[0].RequestId);
    EXPECT_EQ(queue.Items()[1].RequestId, items[1].RequestId);
}

}
