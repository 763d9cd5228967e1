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
    EXPECT_EQ(drive->Requests[1], drive->Requests[0]);
    drive->GivenUp = drive->Requests[0];
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    EXPECT_NE(drive->Requests[2], drive->Requests[0]);
}

TEST(LocalUpload, LeavesOutDeletedFilesAsLongAsThereAreOthers)
{
    const QTemporaryDir disk;
    for (const char* const name : {"a.txt", "b.txt", "not chosen.txt"})
        ReplaceFile(disk.filePath(name), "a");
    const auto drive = std::make_shared<UncertainDrive>();
    LocalUpload upload([] { return "s"; }, {drive, "root"}, {disk.filePath("a.txt"), disk.filePath("b.txt")},
                       Patience(SystemClock, {}));
    const auto run = [&] { upload.Run([](const QString&) {}, {}); };

    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    QFile::remove(disk.filePath("a.txt"));
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    EXPECT_EQ(upload.Next(), "b.txt");
    EXPECT_EQ(upload.Deleted(), QStringList("a.txt"));
    QFile::remove(disk.filePath("b.txt"));
    EXPECT_TRUE(Failure(run));
    EXPECT_TRUE(upload.IsUnfinished());
}

TEST(LocalUpload, LeavesOutAFolderThatWasRenamedButNoUnpluggedDisk)
{
    const QTemporaryDir place;
    const QByteArray stick = QFile::encodeName(place.filePath("各盘/U盘"));
    QDir(place.path()).mkpath("各盘/U盘");
    const bool isMounted = OwnMounts::ArePossible() && ::mount("stick", stick, "tmpfs", 0, nullptr) == 0;
    QStringList chosen;
    for (const char* const name : {"a.txt", "图纸/b.txt", "各盘/U盘/c.txt"}) {
        MakeFolderOf(place.filePath(name));
        ReplaceFile(place.filePath(name), "a");
        chosen += place.filePath(QString(name).section('/', 0, 0));
    }
    const auto drive = std::make_shared<UncertainDrive>();
    LocalUpload upload([] { return "s"; }, {drive, "root"}, chosen, Patience(SystemClock, {}));
    const auto run = [&] { upload.Run([](const QString&) {}, {}); };

    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    QDir(place.path()).rename("图纸", "图纸 旧");
    if (isMounted) {
        ::umount2(stick, MNT_DETACH);
        QDir(place.path()).rmdir("各盘/U盘");
    }
    EXPECT_EQ(ServiceFixture::Refusal(run).Code, "QUARK_UNCERTAIN");
    EXPECT_EQ(upload.Deleted(), QStringList("b.txt"));
}

}
