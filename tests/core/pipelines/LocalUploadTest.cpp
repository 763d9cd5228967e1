/*
 * Runs a LocalUpload against a drive that fails each upload with an open outcome, and checks what
 * the object keeps from one run to the next. The drive records the request id of each upload, so
 * that a test can tell a repeated request from a new one. The files lie in a temporary folder,
 * where tests delete, rename or unmount them between two runs to see which ones the next run
 * leaves out.
 */
#include "core/pipelines/LocalUpload.h"
#include "base/Files.h"
#include "tests/core/ServiceFixture.h"
#include "tests/platform/OwnMounts.h"

#include <QTemporaryDir>

namespace Quillmere {
namespace {

/// Takes uploads only, and leaves their outcome open.
class UncertainDrive : public Drive
{
public:
    FolderPage Read(const QString&, const FolderPart&, const LibraryException&, std::stop_token) const override
    {
        return {};
    }
    QString MakeFolder(const QString&, const NewCloudFolder&, std::stop_token) const override { return ""; }
    void Upload(const CurrentSession&, const FileUpload& upload, std::stop_token) const override
    {
        // Recorded before the throw, so that a test knows the id although the call fails.
        Requests.push_back(upload.RequestId);
        throw LibraryException("QUARK_UNCERTAIN", "");
    }
    bool HasGivenUp(const QString&, const QString& requestId, std::stop_token) const override
    {
        return requestId == GivenUp;
    }
    QString VersionOf(const QString&, const CloudFile&, std::stop_token) const override { return ""; }
    QString Download(const CurrentSession&, const CloudFile&, const QString&, const QString&, const DownloadProgress&,
                     std::stop_token) const override
    {
        return "";
    }

    // Mutable because Upload is const in the interface but has to record its calls.
    mutable QStringList Requests;
    QString GivenUp;
};

}

TEST(LocalUpload, SendsAFileAnewOnlyWhenTheDriveHasGivenUpOnIt)
{
    const QTemporaryDir disk;
    ReplaceFile(disk.filePath("a.txt"), "a");
    const auto drive = std::make_shared<UncertainDrive>();
    LocalUpload upload([] { return "s"; }, {drive, "root"}, {disk.filePath("a.txt")}, Patience(SystemClock, {}));
    const auto run = [&] { upload.Run([](const QString&) {}, {}); };

    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    // While the outcome is open, the second run repeats the first id. The third takes a new one,
    // because the drive has by then reported the first as given up.
    EXPECT_EQ(drive->Requests[1], drive->Requests[0]);
    drive->GivenUp = drive->Requests[0];
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    EXPECT_NE(drive->Requests[2], drive->Requests[0]);
}

TEST(LocalUpload, TellsWhichFileIsOnItsWay)
{
    const QTemporaryDir disk;
    MakeFolder(disk.filePath("图纸"));
    ReplaceFile(disk.filePath("图纸/a.txt"), "a");
    LocalUpload upload([] { return "s"; }, {std::make_shared<UncertainDrive>(), "root"}, {disk.filePath("图纸")},
                       Patience(SystemClock, {}));
    // The upload throws, so the last text is that of the file on its way. One folder with one file
    // makes a total of 2, so the folder counts too.
    QString last;
    EXPECT_TRUE(Failure([&] { upload.Run([&](const QString& text) { last = text; }, {}); }));
    EXPECT_EQ(last, "正在上传 1/2 · 图纸/a.txt");
}

TEST(LocalUpload, LeavesOutDeletedFilesAsLongAsThereAreOthers)
{
    const QTemporaryDir disk;
    MakeFolder(disk.filePath("图纸"));
    const QString a = disk.filePath("图纸/a.txt"), b = disk.filePath("b.txt"); // as in "全部文件"
    for (const QString& file : {a, b})
        ReplaceFile(file, "a");
    const auto drive = std::make_shared<UncertainDrive>();
    LocalUpload upload([] { return "s"; }, {drive, "root"}, {a, b}, Patience(SystemClock, {}));
    const auto run = [&] { upload.Run([](const QString&) {}, {}); };

    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    QFile::remove(a);
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    EXPECT_EQ(upload.Next(), "b.txt");
    EXPECT_EQ(upload.Deleted(), QStringList("a.txt"));
    QFile::remove(b);
    // With b.txt gone as well, nothing is left to send. The run has to fail and stay unfinished
    // instead of passing for a completed upload.
    EXPECT_TRUE(Failure(run));
    EXPECT_TRUE(upload.IsUnfinished());
}

TEST(LocalUpload, LeavesOutAFolderThatWasRenamedButNoUnpluggedDisk)
{
    // The stick is reached once through a chosen folder above its mount point, and once through a
    // chosen file deep inside it.
    for (const char* const onStick : {"各盘", "各盘/U盘/一/二/c.txt"}) {
        const QTemporaryDir place;
        const QByteArray stick = QFile::encodeName(place.filePath("各盘/U盘"));
        QDir(place.path()).mkpath("各盘/U盘");
        const bool isMounted = OwnMounts::ArePossible() && ::mount("stick", stick, "tmpfs", 0, nullptr) == 0;
        // Written only after the mount, so that c.txt lies on the stick and disappears with it.
        // Where mounting is not possible, c.txt stays and the test covers the renaming alone.
        for (const char* const name : {"a.txt", "图纸/b.txt", "各盘/U盘/一/二/c.txt"}) {
            MakeFolderOf(place.filePath(name));
            ReplaceFile(place.filePath(name), "a");
        }
        const QStringList chosen{place.filePath("a.txt"), place.filePath("图纸"), place.filePath(onStick)};
        const auto drive = std::make_shared<UncertainDrive>();
        LocalUpload upload([] { return "s"; }, {drive, "root"}, chosen, Patience(SystemClock, {}));
        const auto run = [&] { upload.Run([](const QString&) {}, {}); };

        EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
        QDir(place.path()).rename("图纸", "图纸 旧");
        if (isMounted)
            ::umount2(stick, MNT_DETACH);
        EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
        // After the unmounting c.txt is missing just like b.txt, but must not be listed as
        // deleted. The file a.txt is still there, so the run gets as far as the drive.
        EXPECT_EQ(upload.Deleted(), QStringList("b.txt"));
    }
}

}
