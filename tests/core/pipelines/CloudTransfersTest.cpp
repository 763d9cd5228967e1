/*
 * Runs whole transfers between two cloud drives against a simulated service and breaks them at
 * chosen points. A test makes a sample, calls Begin to write the journal, runs the transfer once
 * or more often, and lets ExpectDone check the result. Two tools cause the trouble: FailNext makes
 * the service answer wrongly, and BadNetwork or LongTransfer break the line in front of it.
 * Coupons are watched throughout: the wallet starts with 12, a transfer here reserves one, and it
 * must be spent or given back. Waiting goes by a test clock, so hours pass at once.
 */
#include "base/Files.h"
#include "tests/core/ServiceFixture.h"
#include "tests/core/pipelines/TransferSample.h"

#include <QDir>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// Holds three folders, one of them empty, and a file without content, since these need requests of
// their own or hardly any. A name that ends in a slash is a folder.
const std::vector<Sample::SampleFile> Tree = {{"项目/图纸/a.pdf", 1000},
                                              {"项目/图纸/b.bin", 1'500'000},
                                              {"项目/空文件.txt", 0},
                                              {"项目/空/"},
                                              {"项目/c.pdf", 10}};

/// Connections that lose the answers to some requests, and don't let others through. Requests count from 1.
class BadNetwork
{
public:
    // All four connections report to this one object, so requests are numbered across them in the
    // order in which they are sent.
    explicit BadNetwork(const TransferSample& sample, const Clock& clock)
        : Client({Connect(sample), Connect(sample), Connect(sample), Connect(sample)}, Deployment::OfBuild(), clock)
    {
    }

    // Both hold numbers of requests. An unsent one never reaches the service, while a lost one is
    // carried out there and the client doesn't learn of it.
    std::set<size_t> Lost, Unsent;
    std::vector<QByteArray> Asked; // addresses
    const LibraryClient Client;

private:
    class Connection : public HttpClient
    {
    public:
        Connection(BadNetwork& network, std::shared_ptr<HttpClient> inner)
            : m_network(network), m_inner(std::move(inner))
        {
        }

        std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
        {
            m_network.Asked.push_back(request.Url);
            // Taken after the address is noted, so that the first request is 1. Unsent requests
            // count too, which lets a test name the next one as Asked.size() + 1.
            const size_t number = m_network.Asked.size();
            if (m_network.Unsent.contains(number))
                throw Exception(ErrorKind::Network, "Offline");
            // The request goes out before the answer is dropped, so the service has done its part
            // by then.
            auto reply = m_inner->Send(request, stop);
            if (!m_network.Lost.contains(number))
                return reply;
            throw Exception(ErrorKind::Network, "The answer is lost");
        }

        void Dispose() override { m_inner->Dispose(); }

    private:
        BadNetwork& m_network;
        const std::shared_ptr<HttpClient> m_inner;
    };

    std::shared_ptr<HttpClient> Connect(const TransferSample& sample)
    {
        return std::make_shared<Connection>(*this, sample.Service->Connect());
    }
};

/// A file that takes two hours to come from the Baidu drive, and begins anew each time.
class LongTransfer
{
public:
    /// `breaks` says whether the connection breaks after so many minutes.
    void Run(const std::function<bool(int minutes)>& breaks)
    {
        HttpClients lines = Sample.Service->ConnectAll();
        // Just the line to the file servers is slow and breaks. Other requests, such as those for
        // coupons, go straight through.
        lines.FileServers = std::make_shared<Line>(*this, lines.FileServers, breaks);
        const LibraryClient client(lines, Deployment::OfBuild(), Time);
        Sample.Begin();
        CloudTransferJournal journal = CloudTransferJournal::Load(Sample.Folder);
        const auto look = [this](const CloudTransferProgress& progress) { LookAtCoupons(progress.Phase); };
        client.TransferCloud(Sample.Session, journal, Sample.Folder,
                             {.Progress = look, .Confirm = TransferSample::Agree, .Patience = Patience(Time)}, {});
    }

    // Declared before Sample, which is built with it.
    const TestClock Time;
    // 120 blocks at one block a minute make the two hours.
    const TransferSample Sample{"baidu", {{"项目/a.bin", 120 * Block}}, Time};
    // Counts the breaks over all replies of a run, unlike Minutes, which starts again with each
    // reply.
    size_t Breaks = 0;

private:
    static constexpr size_t Block = 8192; // a minute

    /// One is reserved all the time, and none is spent.
    void LookAtCoupons(const QString& phase) const
    {
        // This phase is told while the transfer waits after a break, which is when a reservation
        // could wrongly be given back or a second one made.
        if (phase != "网络暂不可用，正在重试…")
            return;
        const CouponAccount wallet = Sample.Client.Coupons("s", {});
        EXPECT_EQ(wallet.Balance, 12);
        // One of the 12 coupons is held for this transfer, and the balance falls only when it is
        // spent.
        EXPECT_EQ(wallet.AvailableBalance, 11);
    }

    struct Line : HttpClient
    {
        Line(LongTransfer& transfer, std::shared_ptr<HttpClient> inner, std::function<bool(int)> breaks)
            : Transfer(transfer), Inner(std::move(inner)), Breaks(std::move(breaks))
        {
        }
        std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
        {
            return std::make_unique<Reply>(*this, Inner->Send(request, stop));
        }
        void Dispose() override { Inner->Dispose(); }

        LongTransfer& Transfer;
        const std::shared_ptr<HttpClient> Inner;
        const std::function<bool(int)> Breaks;
    };

    struct Reply : HttpReply
    {
        Reply(const Line& line, std::unique_ptr<HttpReply> inner) : On(line), Inner(std::move(inner))
        {
            // The client reads these from the reply it was handed, so they have to be copied from
            // the inner one.
            Status = Inner->Status;
            Headers = Inner->Headers;
        }
        size_t Read(std::span<char> into, std::stop_token stop) override
        {
            // The minute passes before the line may break, so a break at minute 40 comes after 39
            // blocks.
            On.Transfer.Time.Wait(1min, stop);
            if (On.Breaks(++Minutes)) {
                On.Transfer.Breaks++;
                throw Exception(ErrorKind::Network, "Broken");
            }
            // Gives at most one block a minute. A buffer smaller than a block would make the file
            // take longer than two hours.
            return Inner->Read(into.first(std::min(into.size(), Block)), stop);
        }

        const Line& On;
        const std::unique_ptr<HttpReply> Inner;
        int Minutes = 0;
    };
};

// The parameter is the drive that the files come from, and they are copied to the other one.
class CloudTransfersTest : public testing::TestWithParam<const char*>
{
public:
    const TestClock Time;
};

}

TEST_P(CloudTransfersTest, CopiesAFolderWithAllThatItHolds)
{
    const TransferSample sample(GetParam(), Tree, Time);
    sample.Begin();
    sample.Run(sample.Client);
    sample.ExpectDone();
}

TEST_P(CloudTransfersTest, PlansOnlyWhatCanBeCopied)
{
    // With "deep" itself this makes 64 folders, one inside the other, and the file in the last is
    // item 65. The second tree has "e" as its 65th level, which is one too many.
    const QString deep = QString("d/").repeated(63);
    const TransferSample sample(
        GetParam(), {{"same/A.txt"}, {"same/a.txt"}, {"deep/" + deep + "a", 7}, {"deeper/" + deep + "e/a"}}, Time);
    const auto plan = [&](const CloudFile& root) { return sample.Client.PlanCloudTransfer(sample.Session, root, {}); };
    const auto refusal = [&](const CloudFile& root) { return ServiceFixture::Refusal([&] { plan(root); }).Code; };
    const CloudFile deepFolder = sample.Find(GetParam(), "deep");
    const CloudTransferPlan deepPlan = plan(deepFolder);
    EXPECT_EQ(deepPlan.Items.size(), 65u);
    EXPECT_EQ(deepPlan.LargestFile, 7);
    EXPECT_EQ(refusal(sample.Find(GetParam(), "deeper")), "QUARK_DIRECTORY_LIMIT");
    // The two names differ only in case, which is refused before anything is copied. The codes are
    // the same for both directions.
    EXPECT_EQ(refusal(sample.Find(GetParam(), "same")), "QUARK_NAME_CONFLICT");

    // A plan may also start from a single file, so a folder's entry is turned into one here.
    CloudFile file = deepFolder;
    file.IsDirectory = false;
    file.SizeBytes = 5;
    const CloudTransferPlan one = plan(file);
    // The file is its own root, with parent -1, and its 5 bytes are both the total and the largest
    // size.
    EXPECT_EQ(one, (CloudTransferPlan{{{-1, file}}, 5, 5}));
    // Refused are an empty name, one of nothing but a wide space, the parent folder, a slash, a
    // control character, and 256 characters.
    for (const QString& name :
         {QString(""), QString("\u3000"), QString(".."), QString("a/b"), QString("a\tb"), QString(256, 'a')}) {
        file.Name = name;
        EXPECT_EQ(refusal(file), "QUARK_INVALID_NAME") << name.toStdString();
    }
    file.Provider = "other";
    EXPECT_EQ(refusal(file), "CLOUD_INVALID_PROVIDER");
}

TEST_P(CloudTransfersTest, ListsNothingTwiceWhenConnectionsBreak)
{
    const TransferSample sample(GetParam(), Tree, Time);
    const CloudFile root = sample.Find(GetParam(), "项目");
    BadNetwork network(sample, Time);
    // The three folders need one request each. Every first try fails, so 1, 3 and 5 are lost and
    // 2, 4 and 6 succeed. A plan that began again from the root after a break would need more than
    // six.
    network.Unsent = {1, 3, 5}; // once for each folder
    const auto tell = [](const QString&) {};
    EXPECT_EQ(network.Client.PlanCloudTransfer(sample.Session, root, Patience(Time), tell, {}),
              sample.Client.PlanCloudTransfer(sample.Session, root, {}));
    EXPECT_EQ(network.Asked.size(), 6u);
}

/// Something may be deleted, but not because the user had to sign in.
TEST_P(CloudTransfersTest, ListsTheSourceAgainOnlyAfterARefusal)
{
    // The address that lists a folder of the source, which differs between the drives.
    const QByteArray list = GetParam() == QString("baidu") ? "/me/drive/files?" : "/quark/files?";
    for (const auto& [status, isExpected] : {std::pair(401, false), {404, true}}) {
        const TransferSample sample(GetParam(), Tree, Time);
        sample.Begin();
        // One refusal ends the first run. The second goes through a network of its own, so that
        // its addresses alone are searched.
        sample.Service->FailNext({.What = Fault::Kind::Reply, .Path = "/source/", .Status = status});
        EXPECT_TRUE(Failure([&] { sample.Run(sample.Client); }));
        BadNetwork network(sample, Time);
        sample.Run(network.Client);
        const auto lists = [&](const QByteArray& address) { return address.contains(list); };
        EXPECT_EQ(std::ranges::any_of(network.Asked, lists), isExpected) << status;
    }
}

/// Each request in turn isn't sent, or its answer is lost.
TEST_P(CloudTransfersTest, OutlastsEachLostConnection)
{
    for (const bool isSent : {false, true}) {
        // The number of requests isn't known beforehand. The loop goes on until a run ends before
        // it reaches the lost number, so the last pass is an undisturbed one.
        bool wasLost = true;
        for (size_t lost = 1; wasLost; lost++) {
            // Each pass needs a new sample, as a finished transfer leaves nothing to go on with.
            const TransferSample sample(GetParam(), Tree, Time);
            BadNetwork network(sample, Time);
            (isSent ? network.Lost : network.Unsent) = {lost};
            sample.Begin();
            // With patience the client tries again by itself, so this single run has to reach the
            // end.
            sample.Run(network.Client, Patience(Time));
            wasLost = network.Asked.size() >= lost;
            SCOPED_TRACE(wasLost ? network.Asked[lost - 1].toStdString() : "none");
            sample.ExpectDone();
        }
    }
}

TEST_P(CloudTransfersTest, TellsOfAPauseThatTheUserCanEnd)
{
    const TransferSample sample(GetParam(), Tree, Time);
    sample.Begin();
    CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
    // The journal is kept from round to round, so each run goes on where the last was cancelled
    // and gets to a later request.
    for (const char* const path : {"/reserve", "/folders", "/complete"}) {
        std::stop_source stop;
        const auto cancel = [&](const CloudTransferProgress& progress) {
            if (progress.Phase == "网络暂不可用，正在重试…")
                stop.request_stop();
        };
        sample.Service->FailNext({.Path = path});
        // The user's wish to stop must win over the network error that caused the pause.
        EXPECT_EQ(Failure([&] {
                      sample.Client.TransferCloud(
                          sample.Session, journal, sample.Folder,
                          {.Progress = cancel, .Confirm = TransferSample::Agree, .Patience = Patience(Time)},
                          stop.get_token());
                  }),
                  ErrorKind::Cancelled)
            << path;
    }
    sample.Run(sample.Client);
    sample.ExpectDone();
}

/// Each answer in turn is lost. Then the next run fails too, each time at another request.
TEST_P(CloudTransfersTest, GoesOnWhateverAnswerIsLost)
{
    bool wasLost = true;
    for (size_t lost = 1; wasLost; lost++) {
        const TransferSample sample(GetParam(), Tree, Time);
        BadNetwork network(sample, Time);
        network.Lost = {lost};
        sample.Begin();
        // Without patience a lost answer may end the run. Whether it does depends on the request,
        // so the result isn't checked.
        Failure([&] { sample.Run(network.Client); });
        wasLost = network.Asked.size() >= lost;
        // Picks one of the next six requests. If 8 were asked and the 8th was lost, then 8 + 1 + 8
        // % 6 = 11 is not sent, the third from here.
        network.Unsent = {network.Asked.size() + 1 + lost % 6};
        // The task's folder disappears when the transfer is done. One run may fail at the unsent
        // request, and the others have to finish the work.
        for (int runs = 0; runs < 3 && QFile::exists(sample.Folder); runs++)
            Failure([&] { sample.Run(network.Client); });
        SCOPED_TRACE(wasLost ? network.Asked[lost - 1].toStdString() : "none");
        sample.ExpectDone();
    }
}

/// The reservation goes back unless something may have been written under it. Then it stays, also when the next run
/// fails before it knows more.
TEST_P(CloudTransfersTest, KeepsTheCouponForAnOpenWrite)
{
    // The folder is made, but the client doesn't hear of it. It can't tell whether its write took
    // place.
    const Fault lostFolder{.Path = "/folders", .After = Fault::NoAnswer};
    const Fault lostFile{.Path = "upload/finish", .After = Fault::NoAnswer};
    const auto refuse = [](const QByteArray& path, const QString& code) {
        return Fault{.What = Fault::Kind::Reply, .Path = path, .Status = 409, .Code = code};
    };
    // Without this the client could ask what became of the upload and settle the matter at once.
    const Fault noTask{.What = Fault::Kind::Reply, .Path = "/tasks/", .Status = 404};
    // Each case gives the faults of the first run, those of the second, and whether the coupon
    // stays reserved. It stays when a folder or file may exist under it. After a clear refusal, or
    // a failure before the upload is finished, nothing was written and it goes back.
    const std::tuple<std::vector<Fault>, std::vector<Fault>, bool> cases[] = {
        {{lostFolder}, {{.Path = "/tasks/"}, {.Path = "/folders"}}, true},
        {{lostFile, noTask}, {{.Path = "/tasks/"}, {.Path = "/source/"}}, true},
        {{refuse("upload/finish", "QUARK_UNCERTAIN"), noTask}, {{.Path = "/tasks/"}, {.Path = "/source/"}}, true},
        {{refuse("/folders", "DENIED")}, {{.Path = "/files"}}, false},
        {{refuse("upload/start", "DENIED")}, {{.Path = "/files"}}, false},
        {{{.Path = "/source/"}}, {{.Path = "/source/"}}, false},
        {{{.Path = "upload/part"}}, {{.Path = "/source/"}}, false},
    };
    for (const auto& [first, second, isKept] : cases) {
        SCOPED_TRACE(first[0].Path.toStdString() + " " + first[0].Code.toStdString());
        const TransferSample sample(GetParam(), Tree, Time);
        sample.Begin();
        for (const std::vector<Fault>& faults : {first, second}) {
            for (const Fault& fault : faults)
                sample.Service->FailNext(fault);
            EXPECT_TRUE(Failure([&] { sample.Run(sample.Client); }));
            // 11 means that one of the 12 is reserved. This must hold after the second run as
            // well, which fails before it can find out more.
            EXPECT_EQ(sample.Client.Coupons("s", {}).AvailableBalance, isKept ? 11 : 12);
        }
        // Faults that were not met yet may still end a run, so it is repeated until they are used
        // up.
        while (Failure([&] { sample.Run(sample.Client); })) {
        }
        sample.ExpectDone();
    }
}

/// Gigabytes may lie in the cache when the user cancels.
TEST_P(CloudTransfersTest, UsesWhatACancelledRunHasFetched)
{
    for (const bool isDamaged : {false, true}) {
        const TransferSample sample(GetParam(), {{"项目/a.bin", 3'000'000}}, Time);
        BadNetwork network(sample, Time);
        const QString content = sample.Folder + "/content";
        std::stop_source stop;
        // The upload begins once the file has been fetched completely, so the cache is full when
        // the user cancels.
        const auto cancelUpload = [&](const CloudTransferProgress& progress) {
            if (progress.Phase == "上传到目标网盘")
                stop.request_stop();
        };
        sample.Begin();
        // The test passes its own journal instead of using the sample's Run, because it looks at
        // the journal afterwards.
        auto journal = CloudTransferJournal::Load(sample.Folder);
        const CloudTransferOptions options{.Progress = cancelUpload, .Confirm = TransferSample::Agree};
        const auto run = [&] {
            network.Client.TransferCloud(sample.Session, journal, sample.Folder, options, stop.get_token());
        };
        EXPECT_EQ(Failure(run), ErrorKind::Cancelled);
        EXPECT_EQ(journal.LastErrorCode, "Cancelled");
        // What lies in the cache already needs no more room, so nothing is missing.
        EXPECT_EQ(journal.MissingSpace(sample.Folder), 0);
        // No write was open when the user cancelled, so the coupon has gone back.
        EXPECT_EQ(sample.Client.Coupons("s", {}).AvailableBalance, 12);
        if (isDamaged)
            ReplaceFile(content, QByteArray(3'000'000, 'x'));
        // Forgets the first run's download, so that only those of the second are counted.
        network.Asked.clear();
        sample.Run(network.Client);
        const auto isDownload = [](const QByteArray& address) { return address.contains("/file/"); };
        EXPECT_EQ(std::ranges::count_if(network.Asked, isDownload), isDamaged ? 1 : 0);
        sample.ExpectDone();
    }
}

TEST_P(CloudTransfersTest, SpendsNoCouponWithoutTheUsersConsent)
{
    const TransferSample sample(GetParam(), Tree, Time);
    sample.Begin();
    CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
    int price = 0;
    // Notes the price it was shown and then declines, which an empty result means.
    const ConfirmCoupons refuse = [&](const CouponQuote& quote) {
        price = quote.CouponCount;
        return std::optional<CouponQuote>();
    };
    // A missing function counts as a refusal too, so a caller who forgets to ask spends nothing.
    for (const ConfirmCoupons& confirm : {refuse, ConfirmCoupons()}) {
        const auto run = [&] {
            sample.Client.TransferCloud(sample.Session, journal, sample.Folder, {.Confirm = confirm}, {});
        };
        EXPECT_EQ(Failure(run), ErrorKind::Cancelled);
    }
    EXPECT_EQ(price, 1);
    EXPECT_EQ(sample.Client.Coupons("s", {}).AvailableBalance, 12);
}

/// Whoever gives a transfer up has all coupons again, whatever the journal knows.
TEST_P(CloudTransfersTest, LeavesNoCouponReservedWhenGivenUp)
{
    // The answer is lost at four stages, so the journal may not know of a reservation, may hold an
    // open write, or may think that a release failed which took place.
    for (const QByteArray lost : {"/reserve", "/folders", "upload/start", "/release"}) {
        SCOPED_TRACE(lost.toStdString());
        const TransferSample sample(GetParam(), Tree, Time);
        sample.Begin();
        sample.Service->FailNext({.Path = lost, .After = Fault::NoAnswer});
        // The transfer releases its coupon only when it ends early, so something else has to fail
        // before that.
        if (lost == "/release")
            sample.Service->FailNext({.Path = "/files"});
        EXPECT_TRUE(Failure([&] { sample.Run(sample.Client); }));
        CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
        const auto settle = [&] { sample.Client.SettleTransfer(sample.Session, journal, sample.Folder, {}); };
        // The first attempt can't learn the state of the reservation and must report that. The
        // second settles it, and the third shows that settling again takes or gives nothing.
        sample.Service->FailNext({.Path = "/coupon-operations/"});
        EXPECT_EQ(Failure(settle), ErrorKind::Network);
        settle();
        settle();
        const CouponAccount wallet = sample.Client.Coupons("s", {});
        EXPECT_EQ(wallet.Balance, 12);
        EXPECT_EQ(wallet.AvailableBalance, 12);
        // An operation that the service doesn't know holds no coupon, so this must pass without an
        // error.
        journal.CouponOperationId = "unknown";
        settle();
        DeleteTransferTask(sample.Folder);
        EXPECT_FALSE(QFile::exists(sample.Folder));
    }
}

/// This holds for the first reservation and for a later one.
TEST_P(CloudTransfersTest, PaysNothingWhenTheServiceCannotSeeTheCopy)
{
    for (const bool isFirst : {true, false}) {
        const TransferSample sample(GetParam(), Tree, Time);
        sample.Begin();
        if (!isFirst) {
            // The failed download ends the first run and gives its coupon back. The run after it
            // has to reserve anew.
            sample.Service->FailNext({.Path = "/source/"});
            EXPECT_TRUE(Failure([&] { sample.Run(sample.Client); }));
        }
        // The copy is finished by now, and the service merely can't confirm it. The run must still
        // end well and delete its task, with the coupon returned.
        sample.Service->FailNext(
            {.What = Fault::Kind::Reply, .Path = "/complete", .Status = 409, .Code = "COUPON_COMPLETION_UNVERIFIED"});
        sample.Run(sample.Client);
        EXPECT_FALSE(QFile::exists(sample.Folder));
        EXPECT_EQ(sample.Client.Coupons("s", {}).AvailableBalance, 12);
    }
}

/// The service has more states than the program knows.
TEST_P(CloudTransfersTest, EndsWhateverStateTheServiceNames)
{
    for (const bool isRefused : {false, true}) {
        const TransferSample sample(GetParam(), Tree, Time);
        sample.Begin();
        // Everything is copied when this request fails, so just the coupon is left open for the
        // next run.
        sample.Service->FailNext({.Path = "/complete"});
        EXPECT_TRUE(Failure([&] { sample.Run(sample.Client); }));
        // The made-up answer has to name the operation of this very journal, so its id is read
        // from the disk.
        const QString id = CloudTransferJournal::Load(sample.Folder).CouponOperationId;
        sample.Service->FailNext({.What = Fault::Kind::Reply,
                                  .Path = "/coupon-operations/",
                                  .Status = 200,
                                  .Json = R"({"status":"verifying","id":")" + id.toUtf8() + R"("})"});
        if (isRefused)
            sample.Service->FailNext({.What = Fault::Kind::Reply, .Path = "/complete", .Status = 409});
        sample.Run(sample.Client);
        EXPECT_FALSE(QFile::exists(sample.Folder));
        // Completing goes ahead despite the unknown state and spends the coupon, 12 - 1 = 11. When
        // it is refused, the transfer ends all the same and nothing is paid.
        EXPECT_EQ(sample.Client.Coupons("s", {}).Balance, isRefused ? 12 : 11);
    }
}

TEST_P(CloudTransfersTest, UsesNoReservationOfAnotherTransfer)
{
    const TransferSample sample(GetParam(), Tree, Time);
    sample.Begin();
    // Leaves a write open, so that the reservation is kept and named in the journal.
    sample.Service->FailNext({.Path = "/folders", .After = Fault::NoAnswer});
    EXPECT_TRUE(Failure([&] { sample.Run(sample.Client); }));
    CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
    // The journal now leads to another target than the one the coupon was reserved for, so the
    // operation no longer fits.
    journal.Target = "other";
    journal.Save(sample.Folder);
    EXPECT_EQ(ServiceFixture::Refusal([&] { sample.Run(sample.Client); }).Code, "COUPON_OPERATION_INVALID");
}

TEST_P(CloudTransfersTest, TakesAnotherNameWhenItsOwnIsTakenMeanwhile)
{
    const TransferSample sample(GetParam(), Tree, Time);
    sample.Begin();
    CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
    // Puts the journal in the state where this name was chosen as free, although the target has it
    // by now.
    journal.Names[0] = "项目";
    journal.Save(sample.Folder);
    // The first run is refused and must drop the name, or the second would ask for it again and
    // fail the same way. Only the end of the code is compared, for both drives.
    EXPECT_TRUE(ServiceFixture::Refusal([&] { sample.Run(sample.Client); }).Code.endsWith("_REJECTED"));
    sample.Run(sample.Client);
    sample.ExpectDone();
}

/// The file server refuses, or the drive that takes the copy.
TEST_P(CloudTransfersTest, EndsSoonOnlyWhenItIsRefusedForGood)
{
    const bool intoQuark = GetParam() == QString("baidu");
    // The answer arrives but leaves open whether the write took place.
    const QByteArray unconfirmed = R"({"id":"t","status":"verifying"})";
    // Path, status, and how long the transfer should keep trying. 404 and 403 won't change by
    // waiting, and neither will a write that stays unconfirmed, so those end after about a minute.
    // 503, 429 and 500 may pass and get ten.
    const std::tuple<QByteArray, int, std::chrono::minutes> cases[] = {
        {"/file/", 404, 1min},       {"/file/", 403, 1min},   {"/file/", 503, 10min},    {"/file/", 429, 10min},
        {"upload/start", 200, 1min}, {"/folders", 200, 1min}, {"superfile2", 400, 1min}, {"superfile2", 500, 10min},
    };
    for (const auto& [path, status, expected] : cases) {
        // This request occurs only when the copy goes to the other drive, so the fault would never
        // be met here.
        if (intoQuark && path == "superfile2")
            continue;
        SCOPED_TRACE(path.toStdString() + " " + std::to_string(status));
        const TransferSample sample(GetParam(), {{"项目/a.pdf", 1000}}, Time);
        sample.Begin();
        // More faults than a run can use up, so that no attempt gets through.
        for (int i = 0; i < 200; i++) {
            // Questions about the upload's state are caught as well. Otherwise the client would
            // learn there that the write is done or unknown.
            for (const QByteArray& asked : {path, QByteArray("/tasks/")})
                sample.Service->FailNext({.What = Fault::Kind::Reply,
                                          .Path = asked,
                                          .Status = asked == path ? status : 200,
                                          .Json = status == 200 ? unconfirmed : ""});
        }
        const auto start = Time.Uptime();
        EXPECT_TRUE(Failure([&] { sample.Run(sample.Client, Patience(Time)); }));
        // Measured by the test clock. An end before the expected time would mean giving up too
        // early, and more than two minutes after it, trying for too long.
        EXPECT_GE(Time.Uptime() - start, expected);
        EXPECT_LT(Time.Uptime() - start, expected + 2min);
    }
}

// The parameter becomes the end of the test's name, so a failure shows which drive was the source.
INSTANTIATE_TEST_SUITE_P(, CloudTransfersTest, testing::Values("baidu", "quark"),
                         [](const auto& test) { return test.param; });

TEST(CloudTransfers, TellWhyTheirTargetCannotBeRead)
{
    const TestClock time;
    const TransferSample sample("quark", Tree, time);
    sample.Begin();
    // The answer says that there is more but shows no entries. Taken as complete, it would make
    // the target look empty and names look free.
    sample.Service->FailNext({.What = Fault::Kind::Reply,
                              .Path = "/me/drive/files",
                              .Status = 200,
                              .Json = R"({"items":[],"has_more":true})"});
    // Caught by hand because both the kind of the message and its text are checked.
    try {
        sample.Run(sample.Client);
        ADD_FAILURE() << "a part of the target is no list";
    } catch (const Exception& failure) {
        EXPECT_TRUE(failure.IsForUser());
        EXPECT_EQ(failure.Message(), "目标目录读取不完整");
    }
}

TEST(LongTransfer, OutlastsBreaksThatAreFarApart)
{
    // Either row breaks the line several times, 10 minutes or more apart. The first has four
    // breaks and must still succeed, while four at the same point end the transfer in the next
    // test.
    const std::vector<std::vector<int>> cases = {{10, 25, 45, 100}, {100, 115, 135}}; // minutes from the beginning
    for (const std::vector<int>& breaks : cases) {
        LongTransfer transfer;
        const auto start = transfer.Time.Uptime();
        // Leaves aside the minutes of the single reply and goes by the time since the start. The
        // count of past breaks picks the next one that is due.
        transfer.Run([&](int) {
            const size_t next = transfer.Breaks;
            // The size is checked first, since after the last break there is no entry left to
            // read.
            return next < breaks.size() && transfer.Time.Uptime() - start >= std::chrono::minutes(breaks[next]);
        });
        EXPECT_EQ(transfer.Breaks, breaks.size());
        transfer.Sample.ExpectDone();
    }
}

TEST(LongTransfer, EndsWhenTheLineNeverBringsItAll)
{
    LongTransfer transfer;
    // Each attempt starts from nothing and breaks in its own 40th minute, so none comes nearer to
    // the 120 it needs. The transfer gives up at the fourth break.
    EXPECT_EQ(Failure([&] { transfer.Run([](int minutes) { return minutes == 40; }); }), ErrorKind::Network);
    EXPECT_EQ(transfer.Breaks, 4u);
    // Nothing was written to the target, so the reserved coupon is free again.
    EXPECT_EQ(transfer.Sample.Client.Coupons("s", {}).AvailableBalance, 12);
}

TEST(CloudTransfers, LeaveOutWhatIsDeletedBeforeItsTurn)
{
    const TestClock time;
    std::vector<Sample::SampleFile> files;
    // Three folders with ten files each, all of different sizes.
    for (int i = 0; i < 30; i++)
        files.push_back({QString("项目/%1/%2.bin").arg(i / 10).arg(i), i});
    const TransferSample sample("baidu", files, time);
    sample.Begin();
    CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
    // Ten items in a row are deleted, from 12 to 21, after the plan was made. The transfer would
    // meet them one by one.
    const int first = 12;
    for (int index = first; index < first + 10; index++)
        sample.Delete(journal.File(index));
    // Both runs share the journal, so the second knows of the refusal that ended the first.
    const auto run = [&] {
        sample.Client.TransferCloud(sample.Session, journal, sample.Folder, {.Confirm = TransferSample::Agree}, {});
    };
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "CLOUD_ENTRY_EXPIRED");
    EXPECT_EQ(journal.CurrentIndex, first) << "so that the user reads what holds it up";
    // This run lists the source again and finds all ten gone at once. Were they noticed one at a
    // time, it would take ten runs.
    run();
    EXPECT_EQ(journal.Missing.size(), 10);
    sample.ExpectDone();
}

/// The window asks every few seconds, and sends nothing again.
TEST(CloudTransfers, AskWhatBecameOfAnUploadToTheQuarkDrive)
{
    const TestClock time;
    const TransferSample sample("baidu", {{"项目/a.pdf", 1000}}, time);
    sample.Begin();
    // The file has arrived, but the answer that says so is lost.
    sample.Service->FailNext({.Path = "upload/finish", .After = Fault::NoAnswer});
    // Four times the service says that the upload is still going on. The run uses up some of these
    // answers, and the first question after it still meets one.
    for (int asked = 0; asked < 4; asked++) {
        sample.Service->FailNext(
            {.What = Fault::Kind::Reply, .Path = "/tasks/", .Status = 200, .Json = R"({"status":"uploading"})"});
    }
    CloudTransferJournal journal = CloudTransferJournal::Load(sample.Folder);
    const CloudTransferOptions options{.Confirm = TransferSample::Agree, .Patience = Patience(time, {})};
    EXPECT_EQ(ServiceFixture::Refusal([&] {
                  sample.Client.TransferCloud(sample.Session, journal, sample.Folder, options, {});
              }).Code,
              "QUARK_UNCERTAIN");
    EXPECT_EQ(journal.LastErrorCode, "QUARK_UNCERTAIN");
    // Looks up the state of the upload noted in the journal, and leaves the file where it is.
    const auto isDone = [&] {
        return sample.Client.ReconcileQuarkTransfer(sample.Session, journal, sample.Folder, {});
    };
    EXPECT_FALSE(isDone());
    // The prepared answers are used up, so the service tells the truth, and the transfer is
    // finished without a second upload.
    EXPECT_TRUE(isDone());
    sample.ExpectDone();
}

}
