/*
 * Runs a folder download over a small tree, with a fetch function that writes contents from memory
 * instead of asking a drive. Download passes the tree, the target, the fetch and a receiver to
 * FolderDownload; the tests change those members beforehand and then look at the disk, the reports
 * and the error. Fetched is called at the end of each fetch, which lets a test step in between the
 * fetch and what the download does with the file.
 */
#include "core/quark/FolderDownload.h"
#include "base/Files.h"
#include "tests/core/ServiceFixture.h"

#include <QDir>
#include <QTemporaryDir>

namespace Quillmere {

namespace {

/// root: empty/, a.txt (3 bytes), sub/b.txt (5 bytes)
class FolderDownloadTest : public ServiceFixture
{
public:
    FolderProgress Download()
    {
        const FolderDownload::Fetch fetch = [this](const CloudFile& file, const QString& path,
                                                   const DownloadProgress& progress) {
            // Reports each byte count by itself, so b.txt gives 1 to 5, and the full size is
            // reported before the file has been written.
            for (qint64 bytes = 1; bytes <= file.SizeBytes; bytes++)
                progress(bytes);
            ReplaceFile(path, Contents.at(file.Name));
            // Leaves a second file beside the fetched one. The listings in the tests show that it
            // doesn't stay in the target.
            ReplaceFile(path + ".part.json", "");
            Fetched(file);
        };
        const FolderProgressReceiver receiver = [this](const FolderProgress& report) { Reports.push_back(report); };
        return FolderDownload(Tree, Target, fetch, receiver).Run(Stop.get_token());
    }

    QStringList Saved() const
    {
        // Hidden entries are listed too, so that leftovers can't go unnoticed.
        return QDir(Target).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name);
    }

    QTemporaryDir Folder;
    QString Target = Folder.filePath("new/folder");
    std::map<QString, QByteArray> Contents = {{"a.txt", "123"}, {"b.txt", "12345"}};
    // The first number is the index of the parent in this list, the second the depth: b.txt has 3,
    // the place of "sub", and 2. TotalBytes has to be the sum of the sizes, 3 + 5 = 8.
    FolderTree Tree{.Items = {{.File = {.IsDirectory = true}},
                              {0, 1, {.Name = "empty", .IsDirectory = true}},
                              {0, 1, {.Name = "a.txt", .SizeBytes = 3}},
                              {0, 1, {.Name = "sub", .IsDirectory = true}},
                              {3, 2, {.Name = "b.txt", .SizeBytes = 5}}},
                    .TotalBytes = 8};
    std::function<void(const CloudFile&)> Fetched = [](const CloudFile&) {};
    std::stop_source Stop;
    std::vector<FolderProgress> Reports;
};

}

TEST_F(FolderDownloadTest, CopiesTheTree)
{
    EXPECT_EQ(Download(), (FolderProgress{2, 2, 8, 8, ""}));
    EXPECT_EQ(Saved(), QStringList({"a.txt", "empty", "sub"}));
    EXPECT_EQ(ReadFile(Target + "/a.txt"), "123");
    EXPECT_EQ(ReadFile(Target + "/sub/b.txt"), "12345");

    EXPECT_EQ(Reports.front(), (FolderProgress{0, 2, 0, 8, ""}));
    EXPECT_EQ(Reports.back(), (FolderProgress{2, 2, 8, 8, "b.txt"}));
    // All 8 bytes are there while b.txt still isn't counted as complete, hence 1 of 2 files. This
    // report must come exactly once, apart from the closing one with 2 of 2.
    EXPECT_EQ(std::ranges::count(Reports, FolderProgress{1, 2, 8, 8, "b.txt"}), 1); // the last byte, however soon
}

TEST_F(FolderDownloadTest, KeepsWhatIsCompleteAndNothingElse)
{
    // Four bytes where the tree promises five. The earlier a.txt stays, but nothing of b.txt may
    // be left in "sub".
    Contents["b.txt"] = "1234";
    EXPECT_EQ(Refusal([&] { Download(); }).Code, "QUARK_FILE_CHANGED");
    EXPECT_EQ(Saved(), QStringList({"a.txt", "empty", "sub"}));
    EXPECT_EQ(QDir(Target + "/sub").entryList(QDir::Files), QStringList());

    Target = Folder.filePath("cancelled");
    // The stop comes when a.txt has just been fetched. That file is still kept, and "sub" exists
    // although it follows a.txt in the tree.
    Fetched = [&](const CloudFile&) { Stop.request_stop(); };
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::Cancelled);
    EXPECT_EQ(Saved(), QStringList({"a.txt", "empty", "sub"}));
}

TEST_F(FolderDownloadTest, LooksForRoomForAllFilesFirst)
{
    // This is 1 PiB. The failure has to come before even the target folder is made.
    Tree.TotalBytes = 1LL << 50;
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::DiskFull);
    EXPECT_FALSE(QFile::exists(Target));
}

TEST_F(FolderDownloadTest, DoesntFollowLinksOrReplaceFiles)
{
    QDir().mkpath(Folder.filePath("real"));
    // The target is "new/folder", so the link takes the place of its parent. Following it would
    // create the folder inside "real".
    QFile::link(Folder.filePath("real"), Folder.filePath("new"));
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::Io);
    EXPECT_TRUE(QDir(Folder.filePath("real")).isEmpty());

    Target = Folder.filePath("other");
    // Puts another file at the final path after the fetch, when a check made before it would be
    // out of date.
    Fetched = [&](const CloudFile& file) { ReplaceFile(Target + '/' + file.Name, "mine"); };
    EXPECT_EQ(Failure([&] { Download(); }), ErrorKind::AlreadyExists);
    EXPECT_EQ(ReadFile(Target + "/a.txt"), "mine");
}

}
