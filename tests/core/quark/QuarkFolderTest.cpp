/*
 * Downloads whole folders from the test drive to the disk through the client, and compares what
 * was saved with what the drive lists. One test goes through pauses that the service asks for, the
 * other through refusals that must leave the disk as it was.
 */
#include "base/Text.h"
#include "tests/core/drives/DriveTest.h"

#include <QDirIterator>

namespace Quillmere {

namespace {

class QuarkFolderTest : public DriveFixture
{
public:
    QuarkFolderTest() : DriveFixture(QuarkCalls) {}

    FolderProgress Download(const CloudFile& folder) const
    {
        return Client.QuarkDownloadDirectory(Session, folder.Id, Target, {}, {});
    }

    /// Names of what lies in the folder on the disk, and sizes of the files.
    std::map<QString, qint64> Saved() const
    {
        std::map<QString, qint64> saved;
        QDirIterator walk(Target, QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
        while (walk.hasNext()) {
            const QFileInfo file = walk.nextFileInfo();
            // The key is the bare name without its path, so equal names in different subfolders
            // would share one entry.
            saved[file.fileName()] = file.isDir() ? 0 : file.size();
        }
        return saved;
    }

    const QString Target = Disk.filePath("saved");
};

}

TEST_F(QuarkFolderTest, ComesWithAllThatItHoldsAlsoWhenTheServiceWantsAPause)
{
    const CloudFile folder = Find("工程资料");
    for (const char* path : {"/files", "/download-ticket"})
        Refuse(path, 429);
    // The wait is measured on the fixture's own clock.
    const DateTime start = Time.Time;
    const FolderProgress result = Download(folder);
    EXPECT_GE(Time.Time - start, std::chrono::seconds(122));

    std::map<QString, qint64> expected;
    // Lists only what lies directly in the folder, whereas Saved also walks through the
    // subfolders. Therefore the saved entries need only include these. Both maps are sorted by
    // name, as std::ranges::includes requires, and an entry matches only if name and size are
    // equal.
    for (const CloudFile& file : List(GuidText(folder.Id)))
        expected[file.Name] = file.SizeBytes;
    const std::map<QString, qint64> saved = Saved();
    EXPECT_TRUE(std::ranges::includes(saved, expected));
    EXPECT_GT(saved.size(), expected.size()); // the folders in it aren't empty
    EXPECT_EQ(result.Completed, result.Files);
    EXPECT_EQ(result.Bytes, result.Total);
}

TEST_F(QuarkFolderTest, IsRefusedBeforeAnythingIsWritten)
{
    EXPECT_EQ(ServiceFixture::Refusal([&] { Download(Find("clash")); }).Code, "QUARK_NAME_CONFLICT");
    EXPECT_FALSE(QFileInfo::exists(Target));
    // The target exists now, and being empty doesn't help: the download wants to create it itself.
    QDir().mkdir(Target);
    EXPECT_EQ(Failure([&] { Download(Find("空文件夹")); }), ErrorKind::AlreadyExists);
}

}
