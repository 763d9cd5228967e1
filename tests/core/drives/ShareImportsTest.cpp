#include "base/Files.h"
#include "base/Text.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/base/Failure.h"
#include "tests/core/ServiceFixture.h"

#include <QDir>
#include <QTemporaryDir>

namespace Quillmere {

/// A share of three files on its way into each of the drives, and from there into a folder here.
class ShareImportsTest : public testing::TestWithParam<const char*>
{
public:
    ShareImportsTest()
    {
        if (Client.GetQuarkAccount("s", {}).Status != "bound") {
            const QString flow = Client.StartQuarkAuthorization("s", {}).FlowId;
            while (Client.PollQuarkAuthorization("s", flow, {}).Status != "authorized") {
            }
        }
        Import.BindingId = Imports.Context("s", {}).BindingId;
        Import.LocalRoot = Folder.path();
        Take(Imports.Inspect("s", {Import.RequestId, Import.ShareId, "1111", "root", Import.BindingId}, {}));
        while (Import.Status != "cloud_saved")
            Take(Import.Status == "ready" ? Imports.Start("s", Import.JobId, {}) : Imports.Job("s", Import.JobId, {}));
    }

    void Take(const ShareJob& job)
    {
        Import.JobId = job.Id;
        Import.Status = job.Status;
        Import.Cloud = job;
    }

    void Download()
    {
        Progress.clear();
        Imports.Download([] { return "s"; }, Import, Jobs,
                         [this](const FolderProgress& progress) { Progress.push_back(progress); }, {});
    }
    QString Refusal()
    {
        return ServiceFixture::Refusal([&] { Download(); }).Code;
    }

    QString Path(const QString& name) const { return Import.Destination(Imports.Drive()) + "/" + name; }
    QStringList Files(const QString& folder = "") const
    {
        return QDir(Path(folder)).entryList(QDir::Files | QDir::Hidden);
    }
    /// As the next start of the program finds it.
    void Reload() { Import = ShareImport::Load(Imports.Drive(), Jobs + "/" + Import.RequestId + ".json"); }

    static constexpr qint64 Large = 10'000'000;
    const TestClock Time;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(),
        SampleOptions{.Drives = {.Shares = {{.Id = "abcdef12",
                                             .Files = {{"资料/a.pdf", 1000}, {"资料/空.txt", 0}, {"b.bin", Large}},
                                             .Passcode = "1111"}}},
                      .Session = "s"},
        Time);
    const LibraryClient Client{Service->ConnectAll(), Deployment::OfBuild(), Time};
    const ShareImports& Imports = Client.ImportsInto(GetParam());
    const QTemporaryDir Folder;
    const QString Jobs = Folder.filePath("jobs");
    ShareImport Import{.ShareId = "abcdef12"};
    std::vector<FolderProgress> Progress;
};

INSTANTIATE_TEST_SUITE_P(Drives, ShareImportsTest, testing::Values("baidu", "quark"),
                         [](const auto& drive) { return drive.param; });

TEST_P(ShareImportsTest, BringAllFilesAndGoOnWhereTheyWereCut)
{
    Service->FailNext({.Path = "/", .After = 9'000'000}); // the small files are shorter
    EXPECT_NE(Failure([&] { Download(); }), ErrorKind::Argument);
    EXPECT_EQ(Files("资料"), QStringList({"a.pdf", "空.txt"}));
    Reload();
    EXPECT_EQ(Import.Completed.size(), 2u);
    const QString partial = Path("b.bin" + Imports.Drive().PartialSuffix);
    EXPECT_EQ(QFileInfo(partial).size(), 9'000'000);

    Download();
    EXPECT_EQ(Files("资料"), QStringList({"a.pdf", "空.txt"}));
    EXPECT_EQ(Files(), QStringList({"b.bin"}));
    const auto resumed =
        std::ranges::find_if(Progress, [](const FolderProgress& each) { return each.Bytes >= 9'000'000; });
    ASSERT_NE(resumed, Progress.end());
    EXPECT_EQ(Progress.back(), (FolderProgress{3, 3, Large + 1000, Large + 1000, "b.bin"}));
    Reload();
    EXPECT_EQ(Import.Completed.size(), 3u);
}

TEST_P(ShareImportsTest, FinishWhatWasCutOffBeforeItHadItsName)
{
    Download();
    const QString path = Path("b.bin"), partial = path + Imports.Drive().PartialSuffix;
    ASSERT_TRUE(QFile::rename(path, partial));
    const int index = int(Import.Cloud->Items.size()) - 1;
    Import.Completed.erase(index);
    Service->FailNext({.Path = "ticket"}); // nothing is asked for
    Download();
    EXPECT_EQ(Files(), QStringList({"b.bin"}));
}

TEST_P(ShareImportsTest, TakeNoFileForTheirsThatTheUserHasChanged)
{
    Download();
    const QByteArray code = Imports.Drive().IntegrityCode.toUtf8();
    ReplaceFile(Path("资料/a.pdf"), QByteArray(1000, 'x'));
    EXPECT_EQ(Refusal(), code);
    EXPECT_TRUE(QFile::remove(Path("资料/a.pdf")));
    EXPECT_EQ(Refusal(), code);
    EXPECT_EQ(Files("资料"), QStringList("空.txt"));
}

TEST_P(ShareImportsTest, RefuseCopiesThatAreNotThoseOfTheList)
{
    const ShareJob job = *Import.Cloud;
    const std::function<void(ShareJob&, ShareItem&)> changes[] = {
        [](ShareJob&, ShareItem& copy) { copy.Name = "other"; },
        [](ShareJob&, ShareItem& copy) { copy.DocumentId = ""; },
        [](ShareJob&, ShareItem& copy) { copy.DocumentId = GuidText(QUuid()); },
        [&](ShareJob&, ShareItem& copy) { copy.DocumentId = job.DownloadItems[1].DocumentId; },
        [](ShareJob& changed, ShareItem&) { changed.Status = "saving"; },
    };
    for (const auto& change : changes) {
        ShareJob changed = job;
        std::vector<ShareItem> copies(job.DownloadItems.begin(), job.DownloadItems.end());
        change(changed, copies[0]);
        changed.DownloadItems = copies;
        Import.Cloud = changed;
        EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::Io);
        EXPECT_FALSE(QFile::exists(Import.Destination(Imports.Drive())));
    }
}

}
