/*
 * Runs the program's downloads from the Quark and Baidu drives against a sample service and looks
 * at what the user sees and what lies on the disk. A test queues a fault that halts or breaks a
 * transfer, acts as the user through the panel or the account, and then compares the saved file
 * with one that the client fetches by itself. Service and folder outlive a restart of the program,
 * so a paused download can be found again by the next run. Faults must be queued before the
 * request that they are to hit.
 */
#include "base/Digest.h"
#include "base/ErrorSink.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/quark/FileRecords.h"
#include "tests/core/QuarkBinding.h"
#include "tests/desktop/mainwindow/downloads/ProgramRun.h"

#include <QApplication>
#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>

namespace Quillmere {
namespace {

/// A user who downloads from their own drives.
class DriveDownload : public testing::Test
{
protected:
    DriveDownload()
    {
        // The tests provoke failures on purpose, so errors that are reported here are dropped.
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        BindQuark(Client->Requests(), "s");
        Start({.Id = "a"});
    }

    void Start(const AccountUser& user)
    {
        // The old run must be gone before the new one is made. A plain assignment would build the
        // new program first, and for a while two would work in the same folder.
        Program.reset();
        Program = std::make_unique<ProgramRun>(Service, Folder.path(), user);
        Program->State.DownloadEnabled = false; // that is about the library
        Program->State.User.SignInWanted += [this] { SignIns++; };
    }

    // Looks only at the direct children of one folder; a file further down needs the id of its own
    // folder. A missing name throws, which ends the test at once.
    CloudFile InQuark(const QString& name, const QString& folder = "root") const
    {
        for (const QuarkEntry& entry : Client->QuarkFiles("s", {.Folder = folder}, {}).Items) {
            if (entry.Name == name)
                return ToCloudFile(entry);
        }
        throw std::runtime_error("There is no such file");
    }
    CloudFile InBaidu(const QString& name) const
    {
        for (const CloudFile& file : Client->CloudFiles("s", "root", "", 0, {}).Items) {
            if (file.Name == name)
                return file;
        }
        throw std::runtime_error("There is no such file");
    }

    /// What lies in the download folder, with all folders below it.
    QStringList Files() const
    {
        QStringList files;
        QDirIterator entries(DownloadFolder(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
        while (entries.hasNext())
            files += entries.next();
        // Sorted, because the order of a directory's entries isn't defined and the tests pick the
        // first.
        files.sort();
        return files;
    }
    QString DownloadFolder() const { return Program->State.Settings.DownloadDirectory; }
    // The record of an unfinished download, by which the next run finds it again. It lies beside
    // the download folder and not in it, so Files() doesn't count it.
    bool IsKept() const { return QFile::exists(Folder.filePath("download.json")); }

    /// Begins a download that comes to a halt after `size` bytes.
    void DownloadUntil(const CloudFile& file, qint64 size)
    {
        // The path begins with the file's id, so that requests for other things don't use up the
        // fault.
        Service->FailNext({.What = Fault::Kind::Silence, .Path = GuidText(file.Id).toLatin1() + "/", .After = size});
        Program->Downloads.DownloadFromDrive(file);
        // Measures the first file only, so the download folder has to be empty before this is
        // called.
        EXPECT_TRUE(WaitFor([&] { return !Files().isEmpty() && QFileInfo(Files()[0]).size() >= size; }));
        Program->Await("正在下载");
    }
    void ExpectSaved(const CloudFile& file)
    {
        Program->Await("下载完成");
        ASSERT_EQ(Files().size(), 1) << qPrintable(Files().join('\n'));
        // Fetched by the client alone into a place outside the download folder, so that it doesn't
        // count among the files. Download returns the SHA-256 in hex, which is compared with that
        // of the file the program has put together from its pieces.
        const QString same =
            Client->DriveOf(file.Provider)
                .Download([] { return "s"; }, file, Folder.filePath("same"), {}, {}, std::stop_token());
        EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(Files()[0])).toHex(), same.toLatin1());
        EXPECT_FALSE(IsKept());
    }

    const QTemporaryDir Folder;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Drives = {.Files = {{"大文件.zip", 9'000'000},
                                                                  {"工程/一.pdf", 1'000},
                                                                  {"工程/图/二.pdf", 2'000'000},
                                                                  {"工程/图/三.pdf", 3'000}}},
                                             .Session = "s"});
    const std::shared_ptr<LibraryClient> Client = ProgramRun::Connect(Service);
    int SignIns = 0;
    std::unique_ptr<ProgramRun> Program;
};

TEST_F(DriveDownload, GoesOnAfterAPauseAndARestartForItsUserOnly)
{
    const CloudFile file = InQuark("大文件.zip");
    DownloadUntil(file, 5'000'000);
    EXPECT_EQ(Program->State.Work.RefusingReconnect(), nullptr) << "it doesn't concern the library";
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    ASSERT_EQ(Files().size(), 2) << "the file and its checkpoint";

    // A new run for the same user: it finds the record and the partial file, and stays paused
    // until the user clicks.
    Start({.Id = "a"});
    Program->Await("已暂停");
    Program->ClickInPanel("继续下载");
    ExpectSaved(file);

    // The finished file has to go first, or DownloadUntil would measure it instead of the new
    // partial file.
    QFile::remove(Files()[0]);
    DownloadUntil(file, 5'000'000);
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    Start({.Id = "b"});
    // The record belongs to user a. For user b the bytes and the record are both removed, and the
    // name isn't shown either.
    EXPECT_TRUE(WaitFor([&] { return Files().isEmpty() && !IsKept(); }));
    EXPECT_FALSE(Program->Shown().contains("大文件"));
}

TEST_F(DriveDownload, WaitsWhileItsUsersSessionHasExpired)
{
    const CloudFile file = InQuark("大文件.zip");
    Account& user = Program->State.User;
    DownloadUntil(file, 5'000'000);
    Program->ClickInPanel("暂停");
    Program->Await("已暂停");
    // Refuses the next ticket, so the session turns out to be expired just when the download is to
    // go on. The program asks for one sign-in and keeps both files.
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "download-ticket", .Status = 401, .Code = "UNAUTHORIZED"});
    Program->ClickInPanel("继续下载");
    EXPECT_TRUE(WaitFor([&] { return SignIns == 1; }));
    EXPECT_EQ(Files().size(), 2);
    user.GrantWishes(); // the user has only closed the dialog
    Settle();
    EXPECT_FALSE(Program->State.Work.AnyRunning());
    // The same user id as before, so the download goes on by itself, without another click.
    user.SignIn("s", {.Id = "a"});
    ExpectSaved(file);
}

TEST_F(DriveDownload, EndsWithItsUser)
{
    const CloudFile file = InQuark("大文件.zip");
    // Covers two ways to lose the user: first a sign-out during the transfer, then a change from b
    // to c while the download is paused. Both delete the bytes and the record.
    for (const bool isWaiting : {false, true}) {
        DownloadUntil(file, 5'000'000);
        if (isWaiting) {
            Program->ClickInPanel("暂停");
            Program->Await("已暂停");
        }
        if (isWaiting)
            Program->State.User.SignIn("s", {.Id = "c"});
        else
            Program->State.User.SignOut();
        Program->Await("已取消");
        EXPECT_TRUE(Files().isEmpty());
        EXPECT_FALSE(IsKept());
        // Gives the next round a user again, one who is neither the former nor the coming one.
        Program->State.User.SignIn("s", {.Id = "b"});
    }
}

TEST_F(DriveDownload, BeginsAnewWhereTheDriveCanOnlyDoThat)
{
    const CloudFile file = InBaidu("大文件.zip");
    const QByteArray path = GuidText(file.Id).toLatin1() + "/" + GuidText(file.VersionId).toLatin1();
    for (int request = 0; request < 2; request++) // the first is led on to another server
        Service->FailNext({.Path = path, .After = 5'000'000});
    Program->Downloads.Entries().OpenPanel();
    Program->Downloads.DownloadFromDrive(file);
    // Five of nine million bytes had arrived, but the share shown is 0%, as none of them can be
    // used again. For the same reason no pause is offered.
    Program->Await("下载失败 · 0%");
    EXPECT_FALSE(Program->Shown().contains("暂停"));
    Program->ClickInPanel("重试下载");
    ExpectSaved(file);
}

TEST_F(DriveDownload, GoesOnWhenTheQuarkDriveIsBoundAgain)
{
    const CloudFile file = InQuark("大文件.zip");
    Client->QuarkUnbind("s", {});
    Program->Downloads.DownloadFromDrive(file);
    AwaitShown("夸克网盘授权");
    Press(Qt::Key_Escape);
    Program->Await("下载失败");
    // Gives a retry the chance to start before the check that none does: after the closed dialog,
    // the program waits for the user.
    Settle();
    EXPECT_FALSE(Program->State.Work.AnyRunning()) << "the drive isn't bound";
    Program->ClickInPanel("重试下载");
    AwaitShown("夸克网盘授权");
    ExpectSaved(file); // the user scans the code
}

TEST_F(DriveDownload, FetchesAFolderAndKeepsWhatIsComplete)
{
    const CloudFile folder = InQuark("工程");
    Program->Downloads.Entries().OpenPanel();
    const QString drawings = GuidText(InQuark("图", GuidText(folder.Id)).Id);
    // Only the file of 2'000'000 bytes gets stuck, at 1'000. The two small ones can finish, which
    // gives 2 of 3.
    Service->FailNext({.What = Fault::Kind::Silence,
                       .Path = GuidText(InQuark("二.pdf", drawings).Id).toLatin1() + "/",
                       .After = 1'000});
    Program->Downloads.DownloadFromDrive(folder);
    Program->Await("已下载 2/3 个文件");
    EXPECT_TRUE(WaitFor([this] { return Files().filter(".part").size() == 1; })) << "the third has begun";
    Program->ClickInPanel("取消");
    Program->Await("下载已取消；已完成的文件予以保留。");
    EXPECT_EQ(Files().size(), 2) << qPrintable(Files().join('\n'));

    Program->Downloads.DownloadFromDrive(folder);
    Program->Await("已下载 3 个文件，文件夹已保存到 ");
    // The two files kept from the first attempt stay where they are, and the second attempt puts
    // its three into a folder of its own, hence two folders.
    EXPECT_EQ(Files().size(), 2 + 3);
    EXPECT_EQ(QDir(DownloadFolder()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 2);
    EXPECT_FALSE(IsKept());
}

}
}
