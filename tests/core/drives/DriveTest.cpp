#include "tests/core/drives/DriveTest.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/quark/TaskRecords.h"
#include "tests/core/QuarkBinding.h"

namespace Quillmere {

const DriveCalls BaiduCalls{
    .Provider = "baidu",
    .Rename =
        [](const LibraryClient& client, const CloudFile& file, const QString& name, const QString& requestId) {
            const PersonalManageCommand command{
                .RequestId = requestId, .DocumentId = GuidText(file.Id), .Operation = "rename", .Name = name};
            return client.ManageBaidu("s", command, {}).Status;
        },
};

const DriveCalls QuarkCalls{
    .Provider = "quark",
    .Rename =
        [](const LibraryClient& client, const CloudFile& file, const QString& name, const QString& requestId) {
            const QuarkCommand command{
                .DocumentId = GuidText(file.Id), .Name = name, .Confirmed = true, .RequestId = requestId};
            return client.QuarkWrite("s", "rename", command, {}).Status;
        },
};

namespace {

std::shared_ptr<SampleService> StartService(const Clock& clock)
{
    SampleOptions options{.Drives = {.Files = Sample::ManyFiles("many", 250)}, .Session = "s"};
    options.Drives.Shares = {
        {.Id = SharedId, .Files = {{"资料/a.pdf", 1000}, {"b.bin", 10'000'000}, {"空.txt", 0}}, .Passcode = "1111"}};
    for (const char* name : {"a:b", "a?b"})
        options.Drives.Files.push_back({QString("clash/") + name}); // the same on the disk
    return std::make_shared<SampleService>(Deployment::OfBuild(), options, clock);
}

}

INSTANTIATE_TEST_SUITE_P(, DriveTest, testing::Values(BaiduCalls, QuarkCalls),
                         [](const auto& drive) { return std::string(drive.param.Provider); });

DriveFixture::DriveFixture(const DriveCalls& drive)
    : Drive(drive), Service(StartService(Time)), Client(Service->ConnectAll(), Deployment::OfBuild(), Time)
{
    BindQuark(Client.Requests(), "s");
}

std::vector<CloudFile> DriveFixture::List(const QString& folder, const QString& text) const
{
    std::vector<CloudFile> files;
    const FolderListing listing{
        .Read =
            [&](const QString& id, int page, const QString& cursor) {
                return Client.DriveOf(Drive.Provider).Read("s", {id, text, page, cursor}, {"INCOMPLETE", ""}, {});
            },
        .TooMany = {"TOO_MANY", ""},
        .BrokenPages = {"BROKEN_PAGES", ""},
    };
    ForEachInFolder(folder, listing, [&](const CloudFile& file) { files.push_back(file); });
    return files;
}

CloudFile DriveFixture::Find(const QString& name, const QString& folder) const
{
    std::vector<CloudFile> files = List(folder);
    std::erase_if(files, [&](const CloudFile& file) { return file.Name != name; });
    EXPECT_EQ(files.size(), 1u) << name.toStdString();
    return files.empty() ? CloudFile() : files[0];
}

TEST_P(DriveTest, ListsEveryPage)
{
    const QString folder = GuidText(Find("many").Id);
    std::set<QUuid> ids;
    for (const CloudFile& file : List(folder)) {
        EXPECT_EQ(file.Provider, Drive.Provider);
        ids.insert(file.Id);
    }
    EXPECT_EQ(ids.size(), 250u);

    const QString name = List(folder)[7].Name;
    const std::vector<CloudFile> found = List("root", name.toUpper());
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].Name, name);
}

TEST_F(ServiceFixture, CreatesFoldersInBothDrives)
{
    const LibraryClient client({Http, Http, Http, Http}, Settings, Time);
    const QString id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";
    Answer = {.Body = R"({"status":"completed","document_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee"})"};
    const auto create = [&](const QString& provider) {
        return client.DriveOf(provider).MakeFolder(
            "s", {.ParentId = "p", .Name = "n", .RequestId = "r", .CouponOperationId = "o", .CouponItemId = "i"}, {});
    };
    ExpectRequests({
        {[&] { EXPECT_EQ(create("baidu"), id); },
         R"(POST /api/v1/me/drive/folders Bearer s {"request_id":"r","parent_id":"p","name":"n","size":0,)"
         R"("blocks":[],"coupon_operation_id":"o","coupon_item_id":"i"})"},
        {[&] { EXPECT_EQ(create("quark"), id); },
         R"(POST /api/v1/me/cloud/quark/folders Bearer s {"flow_id":"","document_id":"","parent_id":"p",)"
         R"("name":"n","confirmed":true,"request_id":"r","coupon_operation_id":"o","coupon_item_id":"i"})"},
    });

    client.DriveOf("baidu").MakeFolder("s", {.Name = "n"}, {});
    const QByteArray first = Last.Body;
    client.DriveOf("baidu").MakeFolder("s", {.Name = "n"}, {});
    EXPECT_NE(Last.Body, first);

    const struct
    {
        const char *Task, *Baidu, *Quark, *QuarkMessage;
    } failures[] = {
        {R"({"status":"rejected"})", "UPLOAD_REJECTED", "QUARK_WRITE_REJECTED", "夸克明确拒绝写入"},
        {R"({"status":"failed"})", "UPLOAD_UNCERTAIN", "QUARK_UNCERTAIN", "新建目录结果待核验"},
        {R"({"status":"completed","document_id":"x"})", "UPLOAD_UNCERTAIN", "QUARK_UNCERTAIN",
         "目录标识尚未返回，请刷新后重试"},
    };
    for (const auto& failure : failures) {
        Answer = {.Body = failure.Task};
        EXPECT_EQ(Refusal([&] { create("baidu"); }).Code, failure.Baidu);
        EXPECT_EQ(Refusal([&] { create("quark"); }).Code, failure.Quark);
        EXPECT_EQ(Refusal([&] { create("quark"); }).Message(), failure.QuarkMessage);
    }
}

TEST_P(DriveTest, CreatesAndRenamesFolders)
{
    const QString id = Client.DriveOf(Drive.Provider).MakeFolder("s", NewFolder("新建"), {});
    const CloudFile folder = Find("新建");
    EXPECT_EQ(GuidText(folder.Id), id);
    EXPECT_TRUE(folder.IsDirectory);
    EXPECT_TRUE(List(id).empty());

    EXPECT_EQ(Drive.Rename(Client, folder, "改名", "r1"), "completed");
    EXPECT_EQ(Find("改名").Id, folder.Id);

    // A name that is taken is a clear no, and changes nothing.
    EXPECT_EQ(Drive.Rename(Client, folder, "many", "r2"), "rejected");
    const QString code =
        ServiceFixture::Refusal([&] { Client.DriveOf(Drive.Provider).MakeFolder("s", NewFolder("改名"), {}); }).Code;
    EXPECT_TRUE(code.endsWith("_REJECTED")) << code.toStdString();
    EXPECT_EQ(Find("改名").Id, folder.Id);
}

TEST_P(DriveTest, RepeatsAWriteWhoseAnswerIsLost)
{
    NewCloudFolder folder = NewFolder("新建");
    folder.RequestId = GuidText(QUuid::createUuid());
    LoseAnswer("/folders");
    EXPECT_EQ(Failure([&] { Client.DriveOf(Drive.Provider).MakeFolder("s", folder, {}); }), ErrorKind::Network);
    EXPECT_EQ(Client.DriveOf(Drive.Provider).MakeFolder("s", folder, {}), GuidText(Find("新建").Id));
}

/// Quark does. Baidu can't tell, and takes up each again.
TEST_P(DriveTest, TellsOnWhichWritesItHasGivenUp)
{
    const auto hasGivenUp = [&](const QString& requestId) {
        return Client.DriveOf(Drive.Provider).HasGivenUp("s", requestId, {});
    };
    NewCloudFolder folder = NewFolder("many"); // which is there
    const auto make = [&] { Client.DriveOf(Drive.Provider).MakeFolder("s", folder, {}); };
    EXPECT_FALSE(hasGivenUp(folder.RequestId)) << "not begun";
    ServiceFixture::Refusal(make);
    EXPECT_EQ(hasGivenUp(folder.RequestId), Drive.Provider == QString("quark"));
    folder = NewFolder("新建");
    make();
    EXPECT_FALSE(hasGivenUp(folder.RequestId)) << "done";
}

TEST_P(DriveTest, DownloadsFiles)
{
    const CloudFile file = List(GuidText(Find("many").Id))[0];
    const QString path = Disk.filePath("新/文件");
    qint64 bytes = -1;
    const QString saved =
        Client.DriveOf(Drive.Provider).Download(Session, file, path, "", [&](qint64 value) { bytes = value; }, {});
    const QByteArray content = ReadFile(path);
    EXPECT_EQ(content.size(), file.SizeBytes);
    EXPECT_EQ(bytes, file.SizeBytes);
    EXPECT_EQ(saved.toLatin1(), Digest::Of(Digest::Sha256, content).toHex());
    EXPECT_EQ(Failure([&] { Client.DriveOf(Drive.Provider).Download(Session, file, path, "", {}, {}); }),
              ErrorKind::AlreadyExists);
}

}
