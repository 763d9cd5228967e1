/*
 * Checks what the sample service grants, sells, remembers and refuses, as its client sees it. The
 * fixture joins a service, a client and a clock that tests can move by hand, so expiry, payments
 * and refunds come without waiting. Requests go through the client, but files are fetched from
 * their ticket's address on a bare connection. Tests that need other options build their own
 * services. Downloads and coupons add up within a test, so the order of its calls matters.
 */
#include "sampleservice/SampleService.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "core/LibraryClient.h"
#include "core/service/Categories.h"
#include "tests/base/Failure.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

#include <thread>

namespace Quillmere {

namespace {

using namespace std::chrono_literals;

std::unique_ptr<LibraryClient> ClientOf(const std::shared_ptr<SampleService>& service)
{
    return std::make_unique<LibraryClient>(service->ConnectAll(), Deployment::OfBuild());
}

class SampleServiceTest : public testing::Test
{
public:
    const DocumentDetail& Document(size_t position) const { return Service->Catalogue().Documents()[position]; }

    DownloadTicket Ticket(size_t position, bool allowsCoupon = false) const
    {
        return Client->DownloadAddress(Document(position).Id, Document(position).Versions[0].Id, "s", allowsCoupon, {});
    }

    std::unique_ptr<HttpReply> Fetch(const DownloadTicket& ticket, const HttpHeader& header = {"Accept", "*/*"}) const
    {
        return Service->Connect()->Send(
            {.Url = ticket.DownloadUrl.toUtf8(),
             .Headers = {{"User-Agent", Deployment::OfBuild().FileServerUserAgent}, header}},
            {});
    }

    // The order of these members matters: the service is built with the clock, and the client with
    // the service.
    TestClock Time;
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"}, Time);
    const std::unique_ptr<LibraryClient> Client = ClientOf(Service);
};

}

TEST_F(SampleServiceTest, ServesWhatItsTicketsPromise)
{
    for (const size_t position : {0, 2}) {
        const DownloadTicket ticket = Ticket(position);
        const DateTime start = Time.Time;
        const QByteArray file = ReadAll(*Fetch(ticket), {});
        EXPECT_EQ(file.size(), ticket.SizeBytes);
        EXPECT_EQ(Digest::Of(Digest::Sha256, file).toHex(), ticket.Sha256.toLatin1());
        // Reading document 0 moves the test clock on by about six seconds, and document 2 by next
        // to nothing.
        EXPECT_NEAR((Time.Time - start) / 1ms, position == 0 ? 6'000 : 0, 100);

        // A range without an end goes to the last byte, whose index is the size less one: a file
        // of 5000 bytes would give "bytes 1000-4999/5000".
        const auto rest = Fetch(ticket, {"Range", "bytes=1000-"});
        EXPECT_EQ(rest->Status, 206);
        EXPECT_EQ(rest->Header("Content-Range"),
                  QString("bytes 1000-%1/%2").arg(file.size() - 1).arg(file.size()).toLatin1());
        EXPECT_EQ(ReadAll(*rest, {}), file.sliced(1000));
    }
    const DownloadTicket ticket = Ticket(2);
    EXPECT_EQ(Fetch(ticket, {"Range", "bytes=99999999-"})->Status, 416);
    EXPECT_EQ(Fetch(ticket, {"Authorization", "Bearer s"})->Status, 403) << "a session must not come here";
    Time.Time = Time.Time + 9h;
    EXPECT_EQ(Fetch(ticket)->Status, 403) << "addresses expire";
}

TEST_F(SampleServiceTest, TakesCouponsWithConsentAndOnce)
{
    const auto refusal = [&](size_t position) { return ServiceFixture::Refusal([&] { Ticket(position); }).Code; };
    EXPECT_EQ(refusal(1), "COUPON_CONFIRM_REQUIRED");
    // The coupon pays for document 1, so the day's five free downloads are all left.
    EXPECT_EQ(Ticket(1, true).DailyDownloadRemaining, 5);
    EXPECT_EQ(refusal(1), "none") << "now it is the user's own";

    // Documents 2 to 6 use up the five free downloads. Asking for 6 again costs nothing, as it is
    // the user's own by then.
    for (const size_t position : {2, 3, 4, 5, 6, 6})
        Ticket(position);
    EXPECT_EQ(refusal(7), "COUPON_CONFIRM_REQUIRED") << "the day's free downloads are used up";
    Time.Time = Time.Time + 24h;
    EXPECT_EQ(Ticket(7).DailyDownloadRemaining, 4);
}

TEST_F(SampleServiceTest, SellsOnceForEachRequest)
{
    const auto buy = [&](const QString& id, const QUuid& request, const QString& method = "alipay") {
        return Client->BuyCoupons("s", {.PackageId = id, .RequestId = request, .PaymentMethod = method}, {});
    };
    const auto balance = [&] { return Client->Coupons("s", {}).AvailableBalance; };
    const QUuid request = QUuid::createUuid();
    const CouponOrder order = buy("trial", request);
    EXPECT_EQ(buy("trial", request).Id, order.Id);
    EXPECT_TRUE(QByteArray::fromBase64(order.QrPngBase64.toLatin1()).startsWith("\x89PNG"));

    // The first query finds the order unpaid and the second finds it paid. The third changes
    // nothing more, so the ten coupons are added once, from 12 to 22. The order's ID is also taken
    // without hyphens.
    EXPECT_EQ(Client->QueryCouponOrder("s", order.Id, {}).Status, "pending");
    EXPECT_EQ(balance(), 12);
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Client->QueryCouponOrder("s", QString(order.Id).remove('-'), {}).Status, "paid");
        EXPECT_EQ(balance(), 22);
    }

    // The membership costs 12 coupons: 22 less 12 leaves 10, too few for a second one.
    buy("membership:monthly", QUuid::createUuid(), "coupon");
    EXPECT_EQ(balance(), 10);
    EXPECT_EQ(Client->Coupons("s", {}).DownloadLimit, 50);
    const auto refusal = ServiceFixture::Refusal([&] { buy("membership:monthly", QUuid::createUuid(), "coupon"); });
    EXPECT_EQ(refusal.Code, "COUPON_INSUFFICIENT");

    // Both tries carry the same request ID and count as one refund. Its ten coupons leave the
    // available balance before the refund is complete.
    const CouponRefundCommand refund{.RequestId = QUuid::createUuid(), .Reason = "不需要了"};
    for (int i = 0; i < 2; i++)
        Client->RefundCouponOrder("s", order.Id, refund, {});
    EXPECT_EQ(balance(), 0) << "what is to be given back is set aside";
    Time.Time = Time.Time + 10s;
    const CouponOrder refunded = Client->GetCouponOrder("s", order.Id, {});
    EXPECT_EQ(refunded.Refunds[0].AmountFen, 1000);
    EXPECT_EQ(refunded.Status, "refunded");
}

TEST_F(SampleServiceTest, TakesPaymentsWhenTheyCome)
{
    struct Case
    {
        std::chrono::seconds PaidAfter;
        QStringList States; // when the payment has come, and after two queries
    };
    const Case cases[] = {
        {20min - 1s, {"paid", "paid", "paid"}},
        {20min + 20s, {"paid", "paid", "paid"}},
        {25min, {"payment_review", "payment_review", "paid"}},
        {31min, {"closed", "closed", "closed"}},
    };
    for (const Case& one : cases) {
        const auto service = std::make_shared<SampleService>(
            Deployment::OfBuild(), SampleOptions{.Orders = {.PaidAfter = one.PaidAfter}, .Session = "s"}, Time);
        const auto client = ClientOf(service);
        const QString id = client->BuyCoupons("s", {.PackageId = "trial", .RequestId = QUuid::createUuid()}, {}).Id;
        Time.Time = Time.Time + (one.PaidAfter - 1s);
        // It is one second before the payment. In the last case the order is 30:59 old and has
        // closed; in the others it is at most 24:59 old and still pending.
        const QString before = one.PaidAfter < 30min ? "pending" : "closed";
        EXPECT_EQ(client->GetCouponOrder("s", id, {}).Status, before);
        Time.Time = Time.Time + 1s;
        // The first state is read without a query, to show what the payment alone has done. At 25
        // minutes the order is under review, and the second query finds it paid. One that has
        // closed stays closed.
        QStringList states = {client->GetCouponOrder("s", id, {}).Status};
        for (int query = 0; query < 2; query++)
            states += client->QueryCouponOrder("s", id, {}).Status;
        EXPECT_EQ(states, one.States);
    }
}

TEST_F(SampleServiceTest, GrantsARefundAfterItsRejections)
{
    const auto service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Orders = {.RejectedRefunds = 1}, .Session = "s"}, Time);
    const auto client = ClientOf(service);
    const QString id =
        client
            ->BuyCoupons(
                "s", {.PackageId = "membership:monthly", .RequestId = QUuid::createUuid(), .PaymentMethod = "coupon"},
                {})
            .Id;
    // Sends the request, lets ten seconds pass and reads the decision. A repeated ID gets the old
    // decision, so only a new request can be granted after the one rejection.
    const auto ask = [&](const QUuid& request) {
        client->RefundCouponOrder("s", id, {.RequestId = request, .Reason = "不需要了"}, {});
        Time.Time = Time.Time + 10s;
        return client->GetCouponOrder("s", id, {}).RefundStatus;
    };
    const QUuid first = QUuid::createUuid();
    EXPECT_EQ(ask(first), "rejected");
    EXPECT_EQ(ask(first), "rejected") << "it is the same request";
    EXPECT_EQ(ask(QUuid::createUuid()), "completed");
    EXPECT_EQ(client->Coupons("s", {}).AvailableBalance, 12);
}

TEST_F(SampleServiceTest, PagesThroughOrdersByTheirIds)
{
    // The 25 orders make a full page of 20 and a rest of 5, whose empty cursor marks the end. The
    // first page's cursor is accepted without its hyphens.
    for (int i = 0; i < 25; i++)
        Client->BuyCoupons("s", {.PackageId = "trial", .RequestId = QUuid::createUuid()}, {});
    const CouponOrderPage first = Client->CouponOrders("s", "", {});
    const CouponOrderPage second = Client->CouponOrders("s", QString(first.NextCursor).remove('-'), {});
    EXPECT_EQ(first.Items.size(), 20);
    EXPECT_EQ(second.Items.size(), 5);
    EXPECT_EQ(second.NextCursor, "");
}

TEST_F(SampleServiceTest, FailsAsToldAndOnce)
{
    const auto ask = [&] { Ticket(2); };
    // Asking takes one of the day's five downloads itself: document 3 is the first and leaves 4.
    // The lost answer for document 2 then takes another, so document 4 leaves 2.
    const auto remaining = [&](size_t position) { return Ticket(position).DailyDownloadRemaining; };

    Service->FailNext({.What = Fault::Kind::Reply, .Path = "download-ticket", .Status = 429, .Code = "RATE_LIMITED"});
    EXPECT_EQ(ServiceFixture::Refusal(ask).Code, "RATE_LIMITED");
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "download-ticket"});
    EXPECT_EQ(Failure(ask), ErrorKind::TimeOut);
    Service->FailNext({.Path = "download-ticket"});
    EXPECT_EQ(Failure(ask), ErrorKind::Network);
    EXPECT_EQ(remaining(3), 4) << "none of these requests reached the service";

    Service->FailNext({.Path = "download-ticket", .After = Fault::NoAnswer});
    EXPECT_EQ(Failure(ask), ErrorKind::Network);
    EXPECT_EQ(remaining(4), 2) << "this one did, and its answer was lost";

    // The fault waits for a path with "/file/", so the request for the ticket gets through first.
    // The 1000 bytes before the break are still delivered, and only the next read fails.
    Service->FailNext({.Path = "/file/", .After = 1000});
    const auto reply = Fetch(Ticket(2));
    std::array<char, 4096> block;
    EXPECT_EQ(reply->Read(block, {}), 1000);
    EXPECT_EQ(Failure([&] { reply->Read(block, {}); }), ErrorKind::Network);
}

TEST_F(SampleServiceTest, CancelsWhoeverWaits)
{
    const auto service = std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Delay = 10s});
    const auto http = service->Connect();
    // The answer is held back for ten seconds, so the disposal ends the wait. Whether it comes
    // before or during Send(), the result must be the same. The thread is declared last and so is
    // joined before the connection is let go.
    std::jthread disposal([&] { http->Dispose(); });
    EXPECT_EQ(Failure([&] { http->Send({.Url = Deployment::OfBuild().ServiceOrigin}, {}); }), ErrorKind::Cancelled);
}

TEST_F(SampleServiceTest, RemembersFromRunToRunForAllPrograms)
{
    const QTemporaryDir folder;
    const auto start = [&] {
        return ClientOf(std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Folder = folder.path()}));
    };
    const auto first = start(), second = start();
    const auto signIn = [&](const QString& password) {
        return first->EmailAccount("login", {.Email = "a@b.cn", .Password = password}, {}, {});
    };
    EXPECT_EQ(ServiceFixture::Refusal([&] { signIn("wrong"); }).Code, "INVALID_LOGIN");
    const QString session = signIn("right").SessionToken;
    EXPECT_EQ(second->Me(session, {}).Email, "a@b.cn");

    // Both change it at the same time.
    std::vector<std::jthread> threads;
    // Documents 10 to 29 and 40 to 59 don't overlap, so 40 favourites mean that neither program
    // overwrote the other's. `position` is copied, as the loop goes on while the thread runs.
    for (const size_t position : {10, 40})
        threads.emplace_back([&, position] {
            for (size_t i = 0; i < 20; i++)
                (position == 10 ? first : second)->SetFavorite(session, Document(position + i).Id, true, {});
        });
    // This joins both threads, so that everything is written before it is counted.
    threads.clear();
    EXPECT_EQ(start()->Favorites(session, {}, {}).Total, 40);

    // A program that was killed has written half of what a request changed.
    const QString journal = folder.filePath("journal");
    const QByteArray text = ReadFile(journal);
    EXPECT_FALSE(text.contains(session.toLatin1())) << "tokens are never stored";
    // This adds 50 bytes from the last record that has "account" in it. The next start must pass
    // over them, and what `first` writes afterwards must still reach `second`.
    ReplaceFile(journal, text + text.sliced(text.lastIndexOf("account"), 50));
    EXPECT_EQ(start()->Favorites(session, {}, {}).Total, 40);
    first->SetFavorite(session, Document(100).Id, true, {});
    EXPECT_EQ(second->Favorites(session, {}, {}).Total, 41);

    // What nobody needs any more goes at the next start, while others use the memory.
    ReplaceFile(journal, ReadFile(journal) + QByteArray("flow a 1\n\n").repeated(20'000));
    // The added text is 10 bytes repeated 20,000 times, so a journal below 100,000 shows that this
    // start has cleared it away. `first` and `second` are still in use and must get on with the
    // shorter journal.
    EXPECT_EQ(start()->Favorites(session, {}, {}).Total, 41);
    EXPECT_LT(ReadFile(journal).size(), 100'000);
    first->SetFavorite(session, Document(101).Id, true, {});
    EXPECT_EQ(second->Favorites(session, {}, {}).Total, 42);
}

TEST_F(SampleServiceTest, TellsWhoHasSignedIn)
{
    const EmailAccountRequest request{.Email = "a@b.cn", .Password = "right", .Username = "工程师"};
    EXPECT_EQ(Client->EmailAccount("register", request, {}, {}).User->Username, "工程师");

    const QString flow = Client->StartLogin({}).FlowId;
    // The flow's ID goes where other requests carry the session, since there is none yet.
    const auto poll = [&] {
        return Client->Requests().AuthRequest<LoginPoll>("POST", "api/v1/auth/baidu/device/poll", flow, {});
    };
    EXPECT_EQ(poll().Status, "pending");
    EXPECT_EQ(poll().User->Email, "baidu@example.test") << "the phone has confirmed";
}

TEST_F(SampleServiceTest, FiltersAndSortsItsCatalogue)
{
    const auto search = [&](const SearchQuery& query) { return Client->Search(query, {}); };
    EXPECT_EQ(search({}).Total, 300);
    // The second text has the wide ideographic space in place of the plain one; both must separate
    // words.
    for (const char* text : {"混凝土 规范", "混凝土　规范"})
        EXPECT_GT(search({.Text = text}).Total, 5) << text;
    for (const char* text :
         {"QV/T 1213-2023", "qv/t1213", "QVT 1213", "QV/T 1213—2023", "《小型水电站增效改造验收规范》"})
        EXPECT_TRUE(QList({1, 2}).contains(search({.Text = text}).Total)) << text; // editions
    // This asks for entries 6 to 10 of the sorted list. The page must be full before Items[4] is
    // read, hence the ASSERT.
    const DocumentPage page =
        search({.IndustryId = 2, .Status = "current", .Sort = "issued_asc", .Page = 2, .PageSize = 5});
    ASSERT_EQ(page.Items.size(), 5);
    EXPECT_TRUE(std::ranges::is_sorted(page.Items, {}, &DocumentSummary::IssuedOn));
    EXPECT_EQ(page.Items[4].IndustryId, 2);
    for (const Category& category : Client->Categories({}).Industries)
        EXPECT_GT(search({.IndustryId = category.Id}).Total, 0) << category.Id;
    EXPECT_EQ(ServiceFixture::Refusal([&] { search({.Sort = "colour"}); }).Code, "INVALID_ARGUMENT");
}

}
