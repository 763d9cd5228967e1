// Only these functions of OpenSSL let one look at a digest that isn't complete.
#define OPENSSL_SUPPRESS_DEPRECATED

#include "base/Digest.h"
#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/baidu/PersonalShareRecords.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/drives/ShareImportRecords.h"
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/TaskRecords.h"
#include "core/quark/UploadRecords.h"
#include "core/service/CloudFiles.h"
#include "sampleservice/SampleService.h"
#include "tests/base/Failure.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

#include <openssl/sha.h>

namespace Quillmere {

namespace {

using namespace std::chrono_literals;
using Sample::ManyFiles;

const QString Baidu = "api/v1/me/cloud/baidu/", Quark = "api/v1/me/cloud/quark/";

QString NewId()
{
    return GuidText(QUuid::createUuid());
}

QString Hex(Digest::Kind kind, const QByteArray& bytes)
{
    return Digest::Of(kind, bytes).toHex();
}

// The digests follow from the bytes, but the request ID is new each time. Announcing a file twice
// makes two uploads, while sending one returned value twice repeats the same upload.
QuarkUploadStart Announce(const QByteArray& file, const QString& name)
{
    return {.RequestId = NewId(),
            .ParentId = "root",
            .Name = name,
            .Size = file.size(),
            .Sha256 = Hex(Digest::Sha256, file),
            .Sha1 = Hex(Digest::Sha1, file),
            .Md5 = Hex(Digest::Md5, file)};
}

// The five words of the state change only when a whole block of 64 bytes is done; the rest waits
// in a buffer that isn't returned. So they stand for all of `bytes` only at multiples of 64, such
// as 128 or 256. Before the first byte the list is empty, rather than holding SHA-1's starting
// words.
List<quint32> Sha1StateAfter(const QByteArray& bytes)
{
    SHA_CTX state;
    SHA1_Init(&state);
    SHA1_Update(&state, bytes.constData(), size_t(bytes.size()));
    return bytes.isEmpty() ? List<quint32>::Empty() : List<quint32>{state.h0, state.h1, state.h2, state.h3, state.h4};
}

template <class Action>
QString Refused(Action action)
{
    return ServiceFixture::Refusal(action).Code;
}

// Gives each test its own service, folder and clock, with "s" as the session. Requests to the
// service go through Frame, while the addresses in tickets are called on a bare connection.
// Calling Start() again puts a new service on the same folder, as if the program had been
// restarted.
class Drives : public testing::Test
{
public:
    Drives() { Start({}); }

    /// Starts the service with what is in the folder, and binds the Quark drive.
    void Start(const Sample::DriveOptions& options)
    {
        Service = std::make_shared<SampleService>(
            Deployment::OfBuild(), SampleOptions{.Drives = options, .Folder = Folder.path(), .Session = "s"}, Time);
        Frame = std::make_unique<RequestFrame>(Service->Connect(), Deployment::OfBuild(), Time);
        // The folder may hold the bound account from an earlier start; signing in again isn't
        // needed then.
        if (Get<QuarkAccount>(Quark + "account").Status == "bound")
            return;
        const QString flow =
            Frame->AuthRequest<QuarkAuthorization>("POST", Quark + "auth/start?qr=true", "s", {}).FlowId;
        while (Get<QuarkAuthorization>(Quark + "auth/status?flow_id=" + flow).Status != "authorized") {
        }
    }

    template <class Reply>
    Reply Get(const QString& path) const
    {
        return Frame->AuthRequest<Reply>("GET", path, "s", {});
    }

    // Pages count from 1, and the next page takes the cursor of the one before it. Only the search
    // text is escaped; folder and cursor go into the address as they are.
    QuarkPage QuarkFiles(const QString& folder, const QString& text = "", int page = 1,
                         const QString& cursor = "") const
    {
        return Get<QuarkPage>(Quark + "files?parent_id=" + folder + "&q=" + EscapeData(text) +
                              "&page=" + QString::number(page) + "&cursor=" + cursor);
    }

    CloudPage BaiduFiles(const QString& folder, const QString& text = "", int offset = 0) const
    {
        return Get<CloudPage>("api/v1/me/drive/files?folder=" + folder + "&q=" + EscapeData(text) +
                              "&offset=" + QString::number(offset));
    }

    QuarkTask AddQuarkFolder(const QString& name, const QString& requestId) const
    {
        return Frame->QuarkPost<QuarkTask>("s", "folders",
                                           QuarkCommand{.Name = name, .Confirmed = true, .RequestId = requestId}, {});
    }

    PersonalUploadTask Manage(const PersonalManageCommand& command) const
    {
        return Frame->PersonalPost<PersonalUploadTask>("s", "manage", command, {});
    }

    QuarkTask StartUpload(const QuarkUploadStart& start) const
    {
        return Frame->QuarkPost<QuarkTask>("s", "upload/start", start, {});
    }

    /// Returns the part's entity tag.
    QString SendPart(const QuarkPartTicket& ticket, const QByteArray& part) const
    {
        // The ticket brings the address and the headers for this part, so the request goes past
        // Frame and without the session.
        HttpRequest request{.Method = "PUT", .Url = ticket.UploadUrl.toUtf8(), .Body = part};
        for (const auto& [name, value] : ticket.Headers)
            request.Headers.push_back({name.toUtf8(), value.toUtf8()});
        return Service->Connect()->Send(request, {})->Header("ETag");
    }

    /// `tamper` changes what is said of a part.
    QuarkTask SendParts(const QuarkTask& task, const QByteArray& file,
                        const std::function<void(QuarkUploadPart&)>& tamper = {}) const
    {
        std::vector<QuarkPartReceipt> receipts;
        // The part size comes from the task, so an upload begun in an earlier run keeps its parts.
        // With 128, a file of 300 bytes gives part 1 at 0, part 2 at 128 and part 3 at 256 with
        // the last 44 bytes. Each part carries the SHA-1 state of all bytes before it, which needs
        // part sizes that are multiples of 64.
        for (qsizetype offset = 0; offset < file.size(); offset += task.PartSize) {
            const QByteArray bytes = file.mid(offset, task.PartSize);
            QuarkUploadPart part{.TaskId = task.Id,
                                 .Number = int(receipts.size()) + 1,
                                 .Offset = offset,
                                 .Size = int(bytes.size()),
                                 .Sha1State = Sha1StateAfter(file.first(offset))};
            if (tamper)
                tamper(part);
            const auto ticket = Frame->QuarkPost<QuarkPartTicket>("s", "upload/parts", part, {});
            receipts.push_back({part.Number, SendPart(ticket, bytes)});
        }
        return Frame->QuarkPost<QuarkTask>("s", "upload/finish", QuarkUploadFinish{task.Id, std::move(receipts)}, {});
    }

    QByteArray FetchFromQuark(const QString& documentId) const
    {
        const auto ticket =
            Frame->QuarkPost<QuarkTicket>("s", "download-ticket", QuarkCommand{.DocumentId = documentId}, {});
        return Fetch(ticket.DownloadUrl, {{"Cookie", ticket.Headers.at("Cookie").toUtf8()}});
    }

    /// Fetches a file, also over the redirect of Baidu's first server.
    QByteArray Fetch(const QString& address, std::vector<HttpHeader> headers, int* status = nullptr) const
    {
        const auto reply = Service->Connect()->Send({.Url = address.toUtf8(), .Headers = headers}, {});
        // The redirect is followed with the same headers, so the next server also gets the agent
        // and the range. `status` is set from the last reply only, never from the 302.
        if (reply->Status == 302)
            return Fetch(reply->Header("Location"), headers, status);
        if (status)
            *status = reply->Status;
        return ReadAll(*reply, {});
    }

    // Declared before the service, so that the folder and the clock are destroyed after it.
    QTemporaryDir Folder;
    TestClock Time;
    std::shared_ptr<SampleService> Service;
    std::unique_ptr<RequestFrame> Frame;
};

}

TEST_F(Drives, ListTheirFoldersInPages)
{
    Sample::DriveOptions options{.Files = ManyFiles("many", 250)};
    options.Files.push_back({"many/inner/Deep.pdf", 10});
    Start(options);

    const CloudPage root = BaiduFiles("root");
    EXPECT_EQ(root.Location, "我的网盘");
    EXPECT_FALSE(root.CanUpload);
    const auto many = std::ranges::find(root.Items, "many", &CloudFile::Name);
    ASSERT_NE(many, root.Items.end());
    const QString id = GuidText(many->Id);
    std::set<QUuid> seen;
    // HasMore starts as true to get the first page. The number of different entries seen is the
    // next offset, so a repeated entry would fail the insertion and also shift the pages after it.
    // The 251 are the 250 files and the folder "inner".
    CloudPage page{.HasMore = true};
    while (page.HasMore) {
        page = BaiduFiles(id, "", int(seen.size()));
        for (const CloudFile& file : page.Items)
            EXPECT_TRUE(seen.insert(file.Id).second);
    }
    EXPECT_EQ(seen.size(), 251);
    EXPECT_EQ(page.ParentId, "root");
    EXPECT_TRUE(BaiduFiles(id, "资料").Truncated);
    EXPECT_EQ(BaiduFiles("root", "deep").Items.size(), 1) << "a search goes into folders";

    const QuarkPage first = QuarkFiles("root", "资料_0");
    ASSERT_TRUE(first.HasMore);
    // A cursor leads only to the page after its own: the first page's cursor opens page 2, but not
    // page 3.
    EXPECT_FALSE(QuarkFiles("root", "资料_0", 2, first.Cursor).Items[0] == first.Items[0]);
    EXPECT_EQ(Refused([&] { QuarkFiles("root", "资料_0", 3, first.Cursor); }), "INVALID_ARGUMENT") << "a page skipped";
}

// The folder is made although the answer is lost. The client can then look for the task by its
// request ID or send the request again, and neither makes a second folder. The same ID with
// another name is refused.
TEST_F(Drives, WriteOnceForEachRequestId)
{
    const QString id = NewId();
    Service->FailNext({.Path = "quark/folders", .After = Fault::NoAnswer});
    EXPECT_EQ(Failure([&] { AddQuarkFolder("new", id); }), ErrorKind::Network);
    const QuarkTask task = Get<QuarkTask>(Quark + "tasks/by-request/" + id);
    EXPECT_EQ(task.Status, "completed");
    EXPECT_EQ(AddQuarkFolder("new", id).DocumentId, task.DocumentId);
    EXPECT_EQ(QuarkFiles("root", "new").Items.size(), 1);
    EXPECT_EQ(Refused([&] { AddQuarkFolder("another", id); }), "REQUEST_MISMATCH");
    EXPECT_EQ(AddQuarkFolder("new", NewId()).Status, "rejected") << "the name is taken";
    EXPECT_EQ(Refused([&] { Get<QuarkTask>(Quark + "tasks/by-request/" + NewId()); }), "QUARK_TASK_NOT_FOUND");
    // These are the completed task and the rejected one; requests refused with an error leave no
    // task.
    EXPECT_EQ(Get<QuarkTaskPage>(Quark + "tasks").Items.size(), 2);
}

TEST_F(Drives, RearrangeWhatTheyHold)
{
    const auto find = [&](const QString& name) { return GuidText(BaiduFiles("root", name).Items[0].Id); };
    const auto count = [&](const QString& name) { return BaiduFiles("root", name).Items.size(); };
    const auto manage = [&](const QString& operation, const QString& id, const QString& parent, const QString& name) {
        return Manage(
                   {.RequestId = NewId(), .DocumentId = id, .Operation = operation, .ParentId = parent, .Name = name})
            .Status;
    };
    // The IDs are looked up before anything changes, since after the copy two folders are called
    // 技术资料 and find() would take whichever comes first.
    const QString folder = find("设计阶段"), inner = find("技术资料"), empty = find("空文件夹");
    EXPECT_EQ(manage("move", folder, inner, ""), "rejected") << "into itself";
    EXPECT_EQ(manage("copy", folder, empty, ""), "completed");
    EXPECT_EQ(count("技术资料"), 2) << "with all that it holds";
    EXPECT_EQ(manage("copy", folder, empty, ""), "rejected") << "there is one now";
    EXPECT_EQ(manage("rename", folder, "", "施工阶段"), "completed");
    EXPECT_EQ(BaiduFiles(inner).Location, "我的网盘/工程资料/施工阶段/技术资料");
    EXPECT_EQ(manage("move", inner, "root", ""), "completed");
    EXPECT_EQ(BaiduFiles(inner).ParentId, "root");
    // The copy of 技术资料 lies in this folder and goes with it, so the count falls from two to one.
    // The other was moved to the root before.
    EXPECT_EQ(manage("delete", empty, "", ""), "completed");
    EXPECT_EQ(count("技术资料"), 1);
    EXPECT_EQ(Refused([&] { BaiduFiles(empty); }), "CLOUD_ENTRY_EXPIRED");
}

TEST_F(Drives, TakeQuarksPartsAndCheckThem)
{
    Start({.PartSize = 128});
    const QByteArray file = QByteArray("0123456789").repeated(30);
    const QuarkUploadStart start = Announce(file, "a.bin");
    const QuarkTask task = StartUpload(start);
    EXPECT_EQ(task.Status, "uploading");
    EXPECT_EQ(
        Refused([&] { Frame->QuarkPost<QuarkTask>("s", "upload/finish", QuarkUploadFinish{.TaskId = task.Id}, {}); }),
        "QUARK_INCOMPLETE_UPLOAD");

    // The same request gets the old task back unchanged, even from a service set to 64 bytes a
    // part, so the 300 bytes still go in three parts of up to 128.
    Start({.PartSize = 64}); // another run
    EXPECT_EQ(StartUpload(start), task);
    const QuarkTask done = SendParts(task, file);
    EXPECT_EQ(done.Status, "completed");
    Start({});
    EXPECT_EQ(FetchFromQuark(done.DocumentId), file);
    EXPECT_EQ(StartUpload(start).DocumentId, done.DocumentId);

    EXPECT_EQ(StartUpload(Announce(file, "b.bin")).Status, "completed") << "the drive knows the file already";
    EXPECT_EQ(StartUpload(Announce("other", "b.bin")).Status, "rejected") << "the name is taken";
}

TEST_F(Drives, NoticeWrongUploads)
{
    Start({.PartSize = 128});
    const QByteArray file(300, 'a');
    // Each try announces the file anew and so has its own request ID and task. The name is "a.bin"
    // throughout: a failed upload must not take it, or the last one couldn't complete.
    const auto send = [&](const std::function<void(QuarkUploadStart&)>& tamper,
                          const std::function<void(QuarkUploadPart&)>& tamperPart) {
        QuarkUploadStart start = Announce(file, "a.bin");
        tamper(start);
        return SendParts(StartUpload(start), file, tamperPart).Status;
    };
    const auto nothing = [](auto&) {};
    EXPECT_EQ(send([](QuarkUploadStart& start) { start.Sha256[0] = 'x'; }, nothing), "failed");
    EXPECT_EQ(send([](QuarkUploadStart& start) { start.Md5[0] = 'x'; }, nothing), "failed");
    EXPECT_EQ(send(nothing,
                   [](QuarkUploadPart& part) {
                       // Five words have the right shape, so only a comparison with the true state
                       // after 256 bytes can show that they are wrong.
                       if (part.Number == 3)
                           part.Sha1State = {1, 2, 3, 4, 5};
                   }),
              "failed");
    // The first part now claims to begin at 1 instead of 0. Such a request is refused, whereas
    // wrong digests end the task as failed.
    EXPECT_EQ(Refused([&] { send(nothing, [](QuarkUploadPart& part) { part.Offset++; }); }), "INVALID_ARGUMENT");
    EXPECT_EQ(send(nothing, nothing), "completed");
}

TEST_F(Drives, TakeTheBlocksThatBaiduLacks)
{
    constexpr int blockSize = 4 * 1024 * 1024;
    const QByteArray first(blockSize, 'a'), last("end");
    const PersonalUploadCommand command{.RequestId = NewId(),
                                        .ParentId = "root",
                                        .Name = "a.bin",
                                        .Size = blockSize + 3,
                                        .Blocks = {Hex(Digest::Md5, first), Hex(Digest::Md5, last)}};
    // The command keeps its request ID, so each start() returns the same task. The helpers below
    // use it to get the task's ID, and the test to ask which blocks are still missing.
    const auto start = [&] { return Frame->PersonalPost<PersonalUploadTask>("s", "upload/start", command, {}); };
    const auto finish = [&] {
        return Frame->PersonalPost<PersonalUploadTask>("s", "upload/finish", PersonalFinishCommand{start().Id}, {});
    };
    const auto send = [&](int number, const QByteArray& block) {
        const auto ticket = Frame->PersonalPost<PersonalPartTicket>("s", "upload/part-ticket",
                                                                    PersonalPartCommand{start().Id, number}, {});
        // The form is put together by hand around the boundary "x", which must agree with the
        // Content-Type header below.
        const QByteArray form =
            "--x\r\nContent-Disposition: form-data; name=\"file\"; filename=\"part\"\r\n\r\n" + block + "\r\n--x--\r\n";
        const auto reply = Service->Connect()->Send({.Method = "POST",
                                                     .Url = ticket.UploadUrl.toUtf8(),
                                                     .Headers = {{"Content-Type", "multipart/form-data; boundary=x"}},
                                                     .Body = form},
                                                    {});
        EXPECT_EQ(ReadAll(*reply, {}), "{\"errno\":0,\"md5\":\"" + ticket.Md5.toLatin1() + "\"}");
    };
    // Blocks count from 0, unlike Quark's parts, and needn't come in order: the three bytes of
    // block 1 go first.
    EXPECT_EQ(start().Missing, (List<int>{0, 1}));
    send(1, last);
    EXPECT_EQ(start().Missing, List<int>{0});
    EXPECT_EQ(Refused(finish), "UPLOAD_INCOMPLETE");
    send(0, first);
    const QString id = finish().DocumentId;
    EXPECT_EQ(finish().DocumentId, id);

    const CloudFile file = BaiduFiles("root", "a.bin").Items[0];
    const auto ticket = Frame->AuthRequest<CloudDownloadTicket>(
        "POST", "api/v1/me/drive/files/" + id + "/download-ticket?version_id=" + GuidText(file.VersionId), "s", {});
    const HttpHeader agent{"User-Agent", Deployment::OfBuild().FileServerUserAgent};
    int status = 0;
    // The file has 4194304 + 3 = 4194307 bytes, so seven are left from 4194300 on: four of the
    // first block and the three of "end".
    EXPECT_EQ(Fetch(ticket.DownloadUrl, {agent, {"Range", "bytes=4194300-"}}, &status), "aaaaend");
    EXPECT_EQ(status, 206);
    // The same agent was served above, so the 403 is due to the added header.
    for (const char* secret : {"Cookie", "Authorization"}) {
        Fetch(ticket.DownloadUrl, {agent, {secret, "s"}}, &status);
        EXPECT_EQ(status, 403) << secret;
    }
}

/// What share links hold comes into both drives in the same way.
static void ImportShare(const Drives& drives, const QString& drive)
{
    // Follows one job from the locked link to the saved files. Each state is expected in turn, so
    // requests can't be added or left out: every observe() here finds the job one step further,
    // while a second start() still finds it "saving".
    const QString binding = drives.Get<ShareContext>(drive + "shares/context").BindingId;
    ShareInspect request{
        .RequestId = "1", .ShareId = "share1", .Passcode = "", .ParentId = "root", .BindingId = binding};
    // `request` is held by reference, so the passcode and the binding changed below reach the next
    // inspect().
    const auto inspect = [&] {
        return drives.Frame->Post<ShareJob>(drive + "shares/inspect", "s", request, {"null", ""}, {});
    };
    const auto observe = [&] { return drives.Get<ShareJob>(drive + "shares/1"); };
    const auto start = [&] { return drives.Frame->AuthRequest<ShareJob>("POST", drive + "shares/1/start", "s", {}); };

    EXPECT_EQ(inspect().Status, "access_required");
    request.Passcode = "abcd";
    EXPECT_EQ(inspect().Status, "inspecting");
    const ShareJob ready = observe();
    EXPECT_EQ(ready.Status, "ready");
    // The bytes are 10 + 20. The four entries are the folder "share", its two files and its empty
    // folder. Parent is an index into this same list, so a.pdf points to entry 0.
    EXPECT_EQ(ready.TotalBytes, 30);
    ASSERT_EQ(ready.Items.size(), 4);
    EXPECT_EQ(ready.Items[1].Parent, 0);
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(start().Status, "saving");
    EXPECT_EQ(observe().Status, "verifying");
    const ShareJob saved = observe();
    EXPECT_EQ(saved.Status, "cloud_saved");
    EXPECT_EQ(saved.Items, ready.Items);
    EXPECT_EQ(saved.DownloadItems[1].Name, "a.pdf");
    EXPECT_FALSE(saved.DownloadItems[1].DocumentId.isEmpty());
    EXPECT_EQ(saved.DownloadItems[1].Version.size(), drive == Baidu ? 64 : 0);
    request.BindingId = "other";
    EXPECT_TRUE(Refused(inspect).endsWith("SHARE_BINDING_CHANGED"));
}

TEST_F(Drives, SaveWhatShareLinksHold)
{
    // A path that ends with a slash is a folder with nothing in it. Both drives import the link
    // under the same request ID, "1", and each keeps its own job.
    Start({.Shares = {{"share1", {{"share/a.pdf", 10}, {"share/b.pdf", 20}, {"share/empty/"}}, "abcd"}}});
    ImportShare(*this, Baidu);
    ImportShare(*this, Quark);
    EXPECT_EQ(QuarkFiles("root", "b.pdf").Items.size(), 1);
}

TEST_F(Drives, MakeLinksForCouponsAndNotTooFast)
{
    Start({.FreeLinks = 1, .LinkCallsPerMinute = 5});
    const LibraryClient client(Service->ConnectAll(), Deployment::OfBuild(), Time);
    const List<CloudFile> files = BaiduFiles("root").Items;
    const auto share = [&](const PersonalBaiduShareCommand& command) {
        return Frame->PersonalPost<PersonalBaiduShareResult>("s", "shares", command, {});
    };
    const PersonalBaiduShareCommand first{.RequestId = QUuid::createUuid(), .DocumentId = files[0].Id};
    PersonalBaiduShareCommand second{.RequestId = QUuid::createUuid(), .DocumentId = files[1].Id};
    // With one free link, the first of the two requests is free and only the second needs a
    // coupon.
    const auto quote = client.QuoteCoupons("s", {.ServiceType = "share", .Units = 2, .RequestIds = {"1", "2"}}, {});
    EXPECT_EQ(quote.CouponRequestIds, List<QString>{"2"});

    const PersonalBaiduShareResult result = share(first);
    EXPECT_EQ(result.Share->ExtractionCode.size(), 4);
    EXPECT_EQ(share(first), result);
    EXPECT_EQ(Refused([&] { share(second); }), "COUPON_CONFIRM_REQUIRED");
    second.AllowCoupon = true;
    // The free link went to `first`, so this one takes a coupon. Sending it twice still takes only
    // one, which leaves 11 of the 12 at the start.
    share(second);
    share(second);
    EXPECT_EQ(client.Coupons("s", {}).Balance, 11);
    EXPECT_EQ(Refused([&] { share({.RequestId = first.RequestId, .DocumentId = files[1].Id}); }),
              "SHARE_REQUEST_MISMATCH");

    share(first);
    // Five calls have been answered by now, repeats included: three for `first` and two for
    // `second`. That is the minute's allowance, so this one is refused. The two calls refused
    // earlier don't count, or the limit would have come sooner.
    const LibraryException limit = ServiceFixture::Refusal([&] { share(first); });
    EXPECT_EQ(limit.Code, "SHARE_RATE_LIMITED");
    EXPECT_EQ(limit.RetryAfterSeconds, 60);
    Time.Time = Time.Time + 60s;
    EXPECT_EQ(share(first), result);

    const auto reusable = Frame->PersonalPost<ReusablePersonalShares>(
        "s", "shares/reusable",
        ReusablePersonalSharesRequest{{{.DocumentId = files[0].Id}, {.DocumentId = files[2].Id}}}, {});
    // Only files[0] comes back, as files[2] never got a link; files[1] has one but isn't asked
    // for.
    ASSERT_EQ(reusable.Items.size(), 1);
    EXPECT_EQ(reusable.Items[0].Share, result.Share);
}

}
