#include "tests/core/drives/DriveTest.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"

namespace Quillmere {

const DriveCalls BaiduCalls{
    .Provider = "baidu",
    .List =
        [](const LibraryClient& client, const QString& folder, const QString& text, const QString& cursor, int) {
            const int offset = cursor.toInt();
            const CloudPage page = client.CloudFiles("s", folder, text, offset, {});
            return FolderPage{page.Items, page.HasMore, QString::number(offset + int(page.Items.size()))};
        },
    .Rename =
        [](const LibraryClient& client, const CloudFile& file, const QString& name, const QString& requestId) {
            const PersonalManageCommand command{
                .RequestId = requestId, .DocumentId = GuidText(file.Id), .Operation = "rename", .Name = name};
            return client.ManageBaidu("s", command, {}).Status;
        },
};

const DriveCalls QuarkCalls{
    .Provider = "quark",
    .List =
        [](const LibraryClient& client, const QString& folder, const QString& text, const QString& cursor, int page) {
            return ToFolderPage(
                client.QuarkFiles("s", {.Folder = folder, .Text = text, .Page = page, .Cursor = cursor}, {}));
        },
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
    const QString flow = Client.StartQuarkAuthorization("s", {}).FlowId;
    while (Client.PollQuarkAuthorization("s", flow, {}).Status == "pending") {
    }
}

std::vector<CloudFile> DriveFixture::List(const QString& folder, const QString& text) const
{
    std::vector<CloudFile> files;
    const FolderListing listing{
        .Read = [&](const QString& id, int page,
                    const QString& cursor) { return Drive.List(Client, id, text, cursor, page); },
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

TEST_P(DriveTest, CreatesAndRenamesFolders)
{
    const QString id = Client.CreatePersonalFolder("s", NewFolder("新建"), {});
    const CloudFile folder = Find("新建");
    EXPECT_EQ(GuidText(folder.Id), id);
    EXPECT_TRUE(folder.IsDirectory);
    EXPECT_TRUE(List(id).empty());

    EXPECT_EQ(Drive.Rename(Client, folder, "改名", "r1"), "completed");
    EXPECT_EQ(Find("改名").Id, folder.Id);

    // A name that is taken is a clear no, and changes nothing.
    EXPECT_EQ(Drive.Rename(Client, folder, "many", "r2"), "rejected");
    const QString code = ServiceFixture::Refusal([&] { Client.CreatePersonalFolder("s", NewFolder("改名"), {}); }).Code;
    EXPECT_TRUE(code.endsWith("_REJECTED")) << code.toStdString();
    EXPECT_EQ(Find("改名").Id, folder.Id);
}

TEST_P(DriveTest, RepeatsAWriteWhoseAnswerIsLost)
{
    NewCloudFolder folder = NewFolder("新建");
    folder.RequestId = GuidText(QUuid::createUuid());
    LoseAnswer("/folders");
    EXPECT_EQ(Failure([&] { Client.CreatePersonalFolder("s", folder, {}); }), ErrorKind::Network);
    EXPECT_EQ(Client.CreatePersonalFolder("s", folder, {}), GuidText(Find("新建").Id));
}

TEST_P(DriveTest, DownloadsFiles)
{
    const CloudFile file = List(GuidText(Find("many").Id))[0];
    const QString path = Disk.filePath("新/文件");
    qint64 bytes = -1;
    const SavedFile saved = Client.DownloadCloud(Session, file, path, "", [&](qint64 value) { bytes = value; }, {});
    EXPECT_EQ(saved.Path, path);
    const QByteArray content = ReadFile(path);
    EXPECT_EQ(content.size(), file.SizeBytes);
    EXPECT_EQ(bytes, file.SizeBytes);
    EXPECT_EQ(saved.Sha256.toLatin1(), Digest::Of(Digest::Sha256, content).toHex());
    EXPECT_EQ(Failure([&] { Client.DownloadCloud(Session, file, path, "", {}, {}); }), ErrorKind::AlreadyExists);
}

}
