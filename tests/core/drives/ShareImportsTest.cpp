/*
 * Runs whole downloads of a share against the test service, once for each drive, and checks what
 * lies on the disk afterwards. The constructor brings the import to the point where the share is
 * saved in the drive; each test then downloads, disturbs the files, the record or the service, and
 * downloads again. Import is the state in memory and Jobs the folder of its record, so Reload
 * between two downloads stands for a restart of the program.
 */
#include "base/Files.h"
#include "base/Text.h"
#include "core/drives/ShareImport.h"
#include "tests/core/drives/DriveTest.h"

#include <QDir>

namespace Quillmere {

/// A share of three files that was saved into each of the drives, on its way into a folder here.
class ShareImportsTest : public DriveTest
{
public:
    ShareImportsTest()
    {
        // The binding must be known before Inspect, which is given it together with the ids of the
        // import.
        Import.BindingId = Imports.Context("s", {}).BindingId;
        Import.LocalRoot = Disk.path();
        Take(Imports.Inspect("s", {Import.RequestId, Import.ShareId, "1111", "root", Import.BindingId}, {}));
        // A job that is ready is started; in other states it is asked for again. Take stores the
        // new status, on which the loop depends to end.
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
        // The progress of an earlier run must go, as the tests look at the last entry and search
        // the whole list.
        Progress.clear();
        Imports.Download(Session, Import, Jobs,
                         [this](const FolderProgress& progress) { Progress.push_back(progress); }, {});
    }
    QString Refusal()
    {
        return ServiceFixture::Refusal([&] { Download(); }).Code;
    }

    QString Path(const QString& name) const { return Import.Destination(Imports.Drive()) + "/" + name; }
    // Lists one folder without its subfolders. Hidden files count, so leftovers would show up in
    // the comparisons.
    QStringList Files(const QString& folder = "") const
    {
        return QDir(Path(folder)).entryList(QDir::Files | QDir::Hidden);
    }
    /// Loads the import as the next start of the program finds it.
    void Reload() { Import = ShareImport::Load(Imports.Drive(), Jobs + "/" + Import.RequestId + ".json"); }

    static constexpr qint64 Large = 10'000'000;
    const ShareImports& Imports = Client.ImportsInto(Drive.Provider);
    const QString Jobs = Disk.filePath("jobs");
    ShareImport Import{.ShareId = SharedId};
    std::vector<FolderProgress> Progress;
};

INSTANTIATE_TEST_SUITE_P(, ShareImportsTest, testing::Values(BaiduCalls, QuarkCalls),
                         [](const auto& drive) { return std::string(drive.param.Provider); });

TEST_P(ShareImportsTest, BringAllFilesAndGoOnWhereTheyWereCut)
{
    constexpr qint64 cut = 9'000'000;
    // Faults are used up in order: this one goes to the first file and does no harm, so the cut
    // hits the second.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .Duration = {}}); // the first file comes
    Service->FailNext({.Path = "/file/", .After = cut});
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::Network);
    EXPECT_EQ(Files("资料"), QStringList("a.pdf"));
    // From here on only what was written to the record counts: one file is completed, and b.bin
    // lies under its partial name with 9,000,000 bytes.
    Reload();
    EXPECT_EQ(Import.Completed.size(), 1u);
    EXPECT_EQ(QFileInfo(Path("b.bin" + Imports.Drive().PartialSuffix)).size(), cut);

    Download();
    EXPECT_EQ(Files(), QStringList({"b.bin", "空.txt"}));
    // The 1,000 bytes of a.pdf and the 9,000,000 that were kept give 9,001,000 of 10,001,000. A
    // download that began b.bin anew might never report this number.
    const auto isHalf = [](const FolderProgress& each) { return each.Bytes == 1000 + cut; };
    EXPECT_TRUE(std::ranges::any_of(Progress, isHalf)) << "the bytes that were there count";
    EXPECT_EQ(Progress.back(), (FolderProgress{3, 3, Large + 1000, Large + 1000, "空.txt"}));
    Reload();
    EXPECT_EQ(Import.Completed.size(), 3u);
}

TEST_P(ShareImportsTest, FinishWhatWasCutOffBeforeItHadItsName)
{
    Download();
    const QString path = Path("b.bin"), partial = path + Imports.Drive().PartialSuffix;
    // Sets back the last step: all bytes are there, but under the partial name, and the item isn't
    // marked as completed. Its hash stays recorded.
    ASSERT_TRUE(QFile::rename(path, partial));
    const auto item = std::ranges::find(Import.Cloud->Items, "b.bin", &ShareItem::Name);
    Import.Completed.erase(item->Index);
    // A request for a ticket would fail, so the download succeeds just when the finished bytes are
    // recognised and renamed.
    Service->FailNext({.Path = "ticket"}); // nothing is asked for
    Download();
    EXPECT_EQ(Files(), QStringList({"b.bin", "空.txt"}));
}

TEST_P(ShareImportsTest, LeaveAloneWhatTheUserHasChanged)
{
    Download();
    // As long as the original a.pdf, so the size alone doesn't give the change away.
    const QByteArray mine(1000, 'x');
    ReplaceFile(Path("资料/a.pdf"), mine);
    EXPECT_TRUE(QFile::remove(Path("b.bin")));
    // The empty file is made to look as if it had never come, so that there is still something to
    // do.
    const int rest = std::ranges::find(Import.Cloud->Items, "空.txt", &ShareItem::Name)->Index;
    Import.Completed.erase(rest);
    Import.Hashes.erase(rest);
    EXPECT_TRUE(QFile::remove(Path("空.txt")));
    std::stop_source stop; // the program ends before it could tell
    // Stops at the first progress, after the changed files could be noticed but before a message
    // reaches the user. The next run must therefore still tell.
    const auto end = [&](const FolderProgress&) { stop.request_stop(); };
    EXPECT_EQ(Failure([&] { Imports.Download(Session, Import, Jobs, end, stop.get_token()); }), ErrorKind::Cancelled);
    Reload();
    try {
        Download();
        ADD_FAILURE() << "the user isn't told";
    } catch (const Exception& refusal) {
        EXPECT_TRUE(refusal.IsForUser());
        EXPECT_TRUE(refusal.Message().contains("a.pdf、b.bin。")) << refusal.what();
    }
    // The message comes before the rest is fetched: neither b.bin nor the empty file is there.
    EXPECT_EQ(Files(), QStringList());

    Reload();
    // Once told, the user can go on. The changed a.pdf stays, the deleted b.bin isn't brought
    // back, and both count among the three that are completed.
    Download();
    EXPECT_EQ(ReadFile(Path("资料/a.pdf")), mine);
    EXPECT_EQ(Files(), QStringList("空.txt"));
    EXPECT_EQ(Progress.back().Completed, 3);
}

TEST_P(ShareImportsTest, RefuseCopiesThatAreNotThoseOfTheList)
{
    const ShareJob job = *Import.Cloud;
    // Each change spoils the first copy in the drive or the job: another name, no id, an id of
    // zeros, the id of another copy, or a status that says the saving still goes on.
    const std::function<void(ShareJob&, ShareItem&)> changes[] = {
        [](ShareJob&, ShareItem& copy) { copy.Name = "other"; },
        [](ShareJob&, ShareItem& copy) { copy.DocumentId = ""; },
        [](ShareJob&, ShareItem& copy) { copy.DocumentId = GuidText(QUuid()); },
        [&](ShareJob&, ShareItem& copy) { copy.DocumentId = job.DownloadItems[1].DocumentId; },
        [](ShareJob& changed, ShareItem&) { changed.Status = "saving"; },
    };
    for (const auto& change : changes) {
        // Starts from the unchanged job each time, so that the changes don't add up.
        ShareJob changed = job;
        std::vector<ShareItem> copies(job.DownloadItems.begin(), job.DownloadItems.end());
        change(changed, copies[0]);
        changed.DownloadItems = copies;
        Import.Cloud = changed;
        EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::Io);
        // The refusal comes before the destination folder is made.
        EXPECT_FALSE(QFile::exists(Import.Destination(Imports.Drive())));
    }
}

}
