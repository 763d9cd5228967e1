/*
 * Submits files from a cloud drive by way of a local copy and checks when that copy is made, used
 * again, refused or removed. The fixture runs each case for two drives; it records the stages that
 * a submission reports and lets a test act in the middle of one. The plain tests at the end check
 * which drive files are accepted and how much the cache may hold.
 */
#include "base/Files.h"
#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionCache.h"
#include "core/pipelines/submissions/SubmittedFile.h"
#include "tests/core/pipelines/submissions/SubmissionSample.h"

#include <QDir>

namespace Quillmere {

namespace {

class CloudSubmissionTest : public SubmissionSample, public testing::WithParamInterface<DriveCalls>
{
public:
    CloudSubmissionTest() : SubmissionSample(GetParam()) {}

    SubmissionRecord Submit(const CloudFile& file)
    {
        // Holds the stages of the latest call only, so a test can tell whether that call has
        // downloaded anything.
        Stages.clear();
        const SubmittedFile copy{.Path = Folder + "/" + CachedName(file.Name),
                                 .RightsConfirmed = true,
                                 .Stage = [this](const QString& stage) {
                                     // The stage is recorded before the hook runs, so it is listed
                                     // even if the hook makes the submission fail.
                                     Stages.push_back(stage);
                                     AtStage(stage);
                                 }};
        return Library.SubmitCloudFile(Session, file, copy, Root, {});
    }
    QString RefusalOf(const CloudFile& file)
    {
        return ServiceFixture::Refusal([&] { Submit(file); }).Code;
    }

    // Hidden files count too, so a temporary file left behind would show up.
    QStringList Kept() const { return QDir(Folder).entryList(QDir::Files | QDir::Hidden); }

    // Folder is built from Root and must stay behind it, as members are initialised in the order
    // of their declaration.
    const QString Root = Disk.filePath(".Tarvane投稿缓存"), Folder = Root + "/user/file";
    QStringList Stages;
    std::function<void(const QString&)> AtStage = [](const QString&) {};
    const QString Downloads = "正在从网盘下载到本机";
};

INSTANTIATE_TEST_SUITE_P(, CloudSubmissionTest, testing::Values(BaiduCalls, QuarkCalls),
                         [](const auto& drive) { return std::string(drive.param.Provider); });

}

TEST_P(CloudSubmissionTest, LeavesNoCopyBehind)
{
    // Five characters of three bytes each, 40 times, and the extension make 604 bytes in UTF-8.
    const QString name = QString("很长的名称").repeated(40) + ".txt"; // more bytes than a file's name can have here
    const CloudFile file = Upload(Drive, name, "标准");
    EXPECT_EQ(Submit(file).Manifest->Filename, name);
    EXPECT_TRUE(Stages.contains(Downloads));
    EXPECT_EQ(Kept(), QStringList("source.json"));

    EXPECT_EQ(Submit(file).Status, "pending_review");
    // The second call ends at the check before the download, since the service has the content
    // already.
    EXPECT_EQ(Stages, QStringList({"正在检查源文件与历史记录", "正在下载前查重"}));
    EXPECT_EQ(Submissions().size(), 1u);
}

TEST_P(CloudSubmissionTest, GoesOnWithTheCopy)
{
    const CloudFile file = Upload(Drive, "a.txt", "a");
    // The fault comes at the last request, when the copy has been downloaded and its parts sent.
    Service->FailNext({.Path = "complete"});
    EXPECT_EQ(Failure([&] { Submit(file); }), ErrorKind::Network);
    EXPECT_EQ(Kept(), QStringList({"a.txt", "source.json"}));
    EXPECT_EQ(Submit(file).Status, "pending_review");
    EXPECT_FALSE(Stages.contains(Downloads));

    const CloudFile other = Upload(Drive, "b.txt", "b");
    Service->FailNext({.Path = "complete"});
    EXPECT_EQ(Failure([&] { Submit(other); }), ErrorKind::Network);
    // "x" is as long as "b", so the size alone does not give the change away.
    ReplaceFile(Folder + "/b.txt", "x");
    EXPECT_EQ(Submit(other).Status, "pending_review");
    EXPECT_TRUE(Stages.contains(Downloads)) << "the copy isn't what it was";
}

TEST_P(CloudSubmissionTest, SubmitsOnlyWhatTheUserHasChosen)
{
    const auto rename = [this](const CloudFile& file, const QString& name) {
        Drive.Rename(Client, file, name, GuidText(QUuid::createUuid()));
    };
    CloudFile file = Upload(Drive, "a.txt", "标准");
    // Renames the file on the drive after the submission has begun, so the name it was given is
    // out of date by the time of the download.
    AtStage = [&](const QString& stage) {
        if (stage == Downloads)
            rename(file, "b.txt");
    };
    EXPECT_TRUE(RefusalOf(file).endsWith("_CHANGED"));
    EXPECT_TRUE(Submissions().empty());

    // Without this, the next download would rename the file again.
    AtStage = [](const QString&) {};
    file.Name = "b.txt";
    Service->FailNext({.Path = "complete"});
    EXPECT_EQ(Failure([&] { Submit(file); }), ErrorKind::Network);
    // Now a whole copy lies in the cache under the old name. It must not spare the submission the
    // question whether the drive's file is still the chosen one.
    rename(file, "c.txt");
    EXPECT_TRUE(RefusalOf(file).endsWith("_CHANGED"));
    file.Name = "c.txt";
    EXPECT_EQ(Submit(file).Status, "pending_review");
    EXPECT_FALSE(Kept().contains("b.txt")) << "the copy under the old name";
}

TEST_P(CloudSubmissionTest, KeepsToItsCache)
{
    const CloudFile file = Upload(Drive, "a.txt", "标准");
    const auto failure = [&](const SubmittedFile& copy) {
        return Failure([&] { Library.SubmitCloudFile(Session, file, copy, Root, {}); });
    };
    // This path begins with the text of Root but leads into a sibling folder whose name has one
    // more "s". Comparing the paths as plain text would let it through.
    EXPECT_EQ(failure({.Path = Root + "s/a/a.txt", .RightsConfirmed = true}), ErrorKind::Io);
    // The copy's name has to fit the name of the drive file, which is "a.txt".
    EXPECT_EQ(failure({.Path = Folder + "/b.txt", .RightsConfirmed = true}), ErrorKind::Service);
    EXPECT_EQ(failure({.Path = Folder + "/a.txt"}), ErrorKind::Service);

    MakeFolder(Folder);
    {
        // Stands for another submission at work in the same cache; the block ends the lock before
        // the next check.
        const FileLock other(Root + "/.submission.lock");
        EXPECT_EQ(failure({.Path = Folder + "/a.txt", .RightsConfirmed = true}), ErrorKind::InUse);
    }
    // The record of the copy's source is now a link that leads out of the cache, which must be
    // refused and not followed.
    QFile::link(Write("elsewhere", "{}"), Folder + "/source.json");
    EXPECT_EQ(failure({.Path = Folder + "/a.txt", .RightsConfirmed = true}), ErrorKind::Io);
    EXPECT_TRUE(Submissions().empty());
}

TEST_P(CloudSubmissionTest, HasRoomOfItsOwnForEachUser)
{
    const auto fill = [](const QString& path) {
        MakeFolderOf(path);
        // 512 MiB is the whole limit, so one such file leaves no room for even one byte more.
        EXPECT_TRUE(QFile(path).open(QFile::WriteOnly) && QFile::resize(path, 512 * 1024 * 1024)); // takes no room
    };
    fill(Root + "/other/file/a.zip");
    EXPECT_EQ(Submit(Upload(Drive, "a.txt", "a")).Status, "pending_review");
    // The limit counts everything below a user's folder, not just the folder of the file in
    // question. The full folder of "other" above did not matter.
    fill(Root + "/user/other/a.zip");
    EXPECT_EQ(RefusalOf(Upload(Drive, "b.txt", "b")), "CLOUD_CACHE_LIMIT");
}

TEST(SubmissionCache, TakesWhatTheLibraryTakes)
{
    const CloudFile valid{.Id = QUuid::createUuid(), .Name = "a.zip", .SizeBytes = 524'288'000, .Provider = "quark"};
    EXPECT_TRUE(CanSubmitCloudFile(valid));
    // Each change spoils one property of a valid file. The size is at its limit, so one byte more
    // is too much; the last change makes a name of 251 + 5 = 256 characters.
    const std::function<void(CloudFile&)> changes[] = {
        [](CloudFile& file) { file.Provider = "Baidu"; },
        [](CloudFile& file) { file.Id = {}; },
        [](CloudFile& file) { file.IsDirectory = true; },
        [](CloudFile& file) { file.SizeBytes = 0; },
        [](CloudFile& file) { file.SizeBytes++; },
        [](CloudFile& file) { file.Name = "a.exe"; },
        [](CloudFile& file) { file.Name = "a:b.zip"; },
        [](CloudFile& file) { file.Name = "a/b.zip"; },
        [](CloudFile& file) { file.Name = "a.zip "; },
        [](CloudFile& file) { file.Name = "a.zip."; },
        [](CloudFile& file) {
            // The literal is split because "b" is a hexadecimal digit and would otherwise become
            // part of the escape.
            file.Name = "a\x7F"
                        "b.zip";
        },
        [](CloudFile& file) { file.Name.prepend(QString(251, 'a')); },
    };
    for (const auto& change : changes) {
        CloudFile file = valid;
        change(file);
        EXPECT_FALSE(CanSubmitCloudFile(file)) << &change - changes;
    }
}

TEST(SubmissionCache, HasALimit)
{
    const QTemporaryDir folder;
    constexpr qint64 most = 536'870'912;
    const auto isFull = [&](qint64 incoming) {
        return ServiceFixture::Refusal([&] { CheckCloudSubmissionCacheSpace(folder.path(), incoming); }).Code ==
               "CLOUD_CACHE_LIMIT";
    };
    // Exactly the limit still fits into an empty cache.
    EXPECT_FALSE(isFull(most));
    EXPECT_TRUE(isFull(most + 1));
    MakeFolder(folder.filePath(".user/file"));
    // Two hidden bytes in a hidden folder leave room for most - 2.
    ReplaceFile(folder.filePath(".user/file/.a"), "12");
    // If links were followed, the two bytes would count twice and most - 2 would no longer fit.
    QFile::link(folder.filePath(".user"), folder.filePath("link"));
    EXPECT_FALSE(isFull(most - 2));
    EXPECT_TRUE(isFull(most - 1));
}

}
