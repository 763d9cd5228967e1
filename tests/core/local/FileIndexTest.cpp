/*
 * Tests the index of local files against real folders in a temporary place: what a search finds,
 * in which order, and whether it stays right while files and folders change, disks come and go, or
 * a drive hangs. Most tests write files, search, change something and search again without a
 * pause, so a search has to take in the changes itself. RunningIndex adds the thread that follows
 * changes; a plain FileIndex works without it. Await is for changes that the index learns of
 * later.
 */
#include "core/local/FileIndex.h"

#include "base/Files.h"
#include "tests/base/Failure.h"
#include "tests/platform/HangingDrive.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>

#include <filesystem>
#include <future>
#include <random>
#include <thread>

#include <sys/stat.h>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

class FileIndexes : public testing::Test
{
protected:
    QString Path(const QString& name) const { return m_root + '/' + name; }

    // Makes missing folders first and replaces the content of an existing file in place, so it
    // serves for both new and changed files.
    void Write(const QString& name, const QByteArray& content = {}) const
    {
        MakeFolderOf(Path(name));
        QFile file(Path(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly | QIODevice::Truncate));
        file.write(content);
    }

    void Rename(const QString& from, const QString& to) const { ASSERT_TRUE(QFile::rename(Path(from), Path(to))); }

    void SetAge(const QString& name, int days) const
    {
        QFile file(Path(name));
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        file.setFileTime(QDateTime::currentDateTime().addDays(-days), QFileDevice::FileModificationTime);
    }

    static QStringList Names(const FoundFiles& found)
    {
        QStringList names;
        for (const LocalFile& file : found.Files)
            names += file.Name();
        return names;
    }

    // Searches the whole temporary folder unless the query names its own. The names are sorted, as
    // the index answers by age, which these tests don't control.
    QStringList Find(FileIndex& index, FileQuery query) const
    {
        if (query.AddedFolders.isEmpty())
            query.AddedFolders = {m_root};
        QStringList names = Names(index.Search(query, {}));
        names.sort();
        return names;
    }

    /// Waits for what the index hears of on its own.
    void Await(FileIndex& index, const QStringList& names) const
    {
        // Tries about a thousand times with a millisecond between. The check after the loop
        // searches once more, so a failure shows what was found last.
        for (int i = 0; i < 1000 && Find(index, {}) != names; ++i)
            std::this_thread::sleep_for(1ms);
        EXPECT_EQ(Find(index, {}), names);
    }

    QTemporaryDir m_folder;
    // Links in the path are resolved, as the tests compare full paths with those the index
    // returns. It needs m_folder, which therefore comes first.
    const QString m_root = QDir(m_folder.path()).canonicalPath();
};

/// An index whose changes are followed.
struct RunningIndex
{
    explicit RunningIndex(FileIndex::Limits limits = {}) : Index([this] { ++RestCount; }, limits) {}

    // The order of the members matters. The counter exists before the index that calls back into
    // it, and the thread comes last, so it starts when the index is ready and is stopped and
    // joined before the index is destroyed.
    std::atomic<int> RestCount = 0;
    FileIndex Index;
    std::jthread Thread{[this](const std::stop_token& stop) { Index.Run(stop); }};
};

}

TEST_F(FileIndexes, FindWhatIsAskedFor)
{
    // Besides plain names there are hidden files and folders and files that end in .part. Below,
    // neither these nor the links and the pipe are among the results.
    for (const char* name :
         {"GB 50204.pdf", "GB 50205.PDF", "合同/报价 Été.docx", "合同/旧/ЖУРНАЛ.xlsx", "合同/旧/readme",
          "合同/旧/ＡＢＣ.txt", "合同/旧/！.txt", "a.part/b.txt", "c.pdf.PART", ".hidden/d.pdf", "合同/.e.pdf"})
        Write(name);
    QFile::link(Path("GB 50204.pdf"), Path("link.pdf"));
    QFile::link(Path("合同"), Path("link"));
    ::mkfifo(QFile::encodeName(Path("pipe.pdf")), 0600);
    // The name of the added folder itself can be searched for as well, so one case begins with it.
    const QString folder = QFileInfo(m_root).fileName();

    const QStringList documents{"GB 50204.pdf", "GB 50205.PDF"};
    // Text is found in folder names too, regardless of case and in other scripts. A slash stands
    // for the border between names: "/报价" needs a name that begins so, and "同/价" finds nothing
    // since 价 is inside one. A star is an ordinary character. An added folder that is gone doesn't
    // spoil the search in the others.
    const std::pair<FileQuery, QStringList> cases[] = {
        {{.Text = "gb 5020"}, documents},
        {{.Extensions = {"PDF"}}, documents},
        {{.Extensions = {"PDF", "DOCX", "TXT"}, .LeavesExtensionsOut = true}, {"readme", "ЖУРНАЛ.xlsx"}},
        {{.Text = "合同", .Extensions = {"DOCX", "XLSX"}}, {"ЖУРНАЛ.xlsx", "报价 Été.docx"}},
        {{.Text = "合同/旧/RE"}, {"readme"}},
        {{.Text = folder.toUpper() + "/gb"}, documents},
        {{.Text = "/报价"}, {"报价 Été.docx"}},
        {{.Text = "旧/"}, {"readme", "ЖУРНАЛ.xlsx", "！.txt", "ＡＢＣ.txt"}},
        {{.Text = "同/价"}, {}},
        {{.Text = "éTÉ"}, {"报价 Été.docx"}},
        {{.Text = "журнал"}, {"ЖУРНАЛ.xlsx"}},
        {{.Text = "ａ"}, {"ＡＢＣ.txt"}},
        {{.Text = "*"}, {}},
        {{.Folder = Path("合同/旧"), .Text = "ADM"}, {"readme"}},
        {{.Folder = "/elsewhere"}, {}},
        {{.AddedFolders = {Path("合同/旧/"), Path("gone")}, .Extensions = {"XLSX"}}, {"ЖУРНАЛ.xlsx"}},
    };
    RunningIndex running;
    for (const auto& [query, names] : cases)
        EXPECT_EQ(Find(running.Index, query), names)
            << query.Text.toStdString() << query.Extensions.join(';').toStdString();
}

TEST_F(FileIndexes, FindNumbersThatNamesCantHave)
{
    Write("QV_T 1213-2023.pdf");
    Write("a:b a_b.txt");
    FileIndex index;
    // A file name can't hold a slash, so an underscore in the name may stand for it. The rest of
    // the number must still fit, as the next check shows.
    EXPECT_EQ(Find(index, {.Text = "qv/t 1213"}), QStringList("QV_T 1213-2023.pdf"));
    EXPECT_EQ(Find(index, {.Text = "qv/t 1214"}), QStringList());
    // The name matches both as typed and with the underscore, but must be listed a single time.
    EXPECT_EQ(Find(index, {.Text = "a:b"}), QStringList("a:b a_b.txt")) << "once";
}

TEST_F(FileIndexes, AnswerNewestFirst)
{
    for (int i = 0; i < 300; ++i) {
        const QString name = QString("%1/%2.txt").arg(i % 7).arg(i);
        Write(name, QByteArray(i, 'x'));
        // 37 and 300 have no common divisor, so each age from 0 to 299 days occurs once and in an
        // order unlike that of the names: file 1 is 37 days old, file 9 is 333 - 300 = 33.
        SetAge(name, i * 37 % 300);
    }
    RunningIndex running;
    const FoundFiles found = running.Index.Search({.AddedFolders = {m_root}, .Limit = 20}, {});
    ASSERT_EQ(found.Files.size(), 20);
    // The hit at each place must be exactly that many days old. The size must fit too; each file
    // has as many bytes as its number.
    for (int age = 0; age < 20; ++age) {
        const LocalFile& file = found.Files[age];
        const QFileInfo info(file.Path);
        EXPECT_EQ(info.baseName().toInt() * 37 % 300, age);
        EXPECT_EQ(file.Size, info.size());
        EXPECT_EQ(file.ModifiedUtc.ToUnixTime().count(), info.lastModified().toMSecsSinceEpoch());
    }
    // A limit of 0 is raised to one.
    EXPECT_EQ(running.Index.Search({.AddedFolders = {m_root}, .Limit = 0}, {}).Files.size(), 1);
}

TEST_F(FileIndexes, BeginWhereTheUserSearchesFirst)
{
    // i % 25 settles i % 5 as well, so there are 25 inner folders with 500 / 25 = 20 files each.
    for (int i = 0; i < 500; ++i)
        Write(QString("%1/%2/%3.txt").arg(i % 5).arg(i % 25).arg(i));
    // A new index each time, so that the first search meets one that has read nothing. It must
    // give all 20 files of the inner folder at once, and the next search the remaining ones.
    for (int i = 0; i < 10; ++i) {
        RunningIndex running;
        EXPECT_EQ(Find(running.Index, {.Folder = Path(QString("%1/%2").arg(i % 5).arg(i))}).size(), 20);
        EXPECT_EQ(Find(running.Index, {}).size(), 500);
    }
}

/// Changes are noticed with watches and without, as on network drives and beyond the system's limit.
class ChangingFolders : public FileIndexes, public testing::WithParamInterface<std::optional<int>>
{};

// No value leaves the number of watches to the index, 0 allows none, and 2 runs out in this test,
// so watched and unwatched folders are mixed.
INSTANTIATE_TEST_SUITE_P(Watches, ChangingFolders, testing::Values(std::nullopt, 0, 2));

TEST_P(ChangingFolders, AreFollowed)
{
    Write("a/b/c/1.txt");
    Write("a/2.txt");
    RunningIndex running({.LaterReadings = 1min, .Watches = GetParam()});
    const auto find = [&](const QString& text) { return Find(running.Index, {.Text = text}); };
    EXPECT_EQ(find({}), QStringList({"1.txt", "2.txt"}));

    Write("a/b/3.txt");
    Write("new/inner/4.txt");
    EXPECT_EQ(find({}), QStringList({"1.txt", "2.txt", "3.txt", "4.txt"}));
    // The folder doesn't change when a file in it is written to, so the new size of 16 bytes has
    // to be noticed at the file itself.
    Write("a/2.txt", "written in place");
    EXPECT_EQ(running.Index.Search({.AddedFolders = {m_root}, .Text = "2.txt"}, {}).Files[0].Size, 16);

    // Files deep inside move along without being touched: 1.txt lies in the subfolder c. They must
    // be found under the new path and no longer under the old one.
    Rename("a/b", "new/moved");
    EXPECT_EQ(find("new/moved/"), QStringList({"1.txt", "3.txt"}));
    EXPECT_EQ(find("a/b"), QStringList());
    // Changes within the moved folder must be filed under its new path, not the one under which it
    // was first read.
    Write("new/moved/c/5.txt");
    Rename("new/moved/3.txt", "new/moved/c/6.txt");
    EXPECT_EQ(find("moved/c/"), QStringList({"1.txt", "5.txt", "6.txt"}));

    // another folder takes the place of one that was renamed
    Rename("new/moved", "old");
    Write("new/moved/7.txt");
    EXPECT_EQ(find("moved/"), QStringList("7.txt"));
    // The folder now called old must not be mixed up with the new one that has its former path,
    // even two levels down.
    Write("old/c/8.txt");
    EXPECT_EQ(find("old/"), QStringList({"1.txt", "5.txt", "6.txt", "8.txt"}));

    // A folder that gets a hidden name takes its files out of the index like one that is removed.
    Rename("old", ".old");
    QDir(Path("new/inner")).removeRecursively();
    QFile::remove(Path("a/2.txt"));
    EXPECT_EQ(find({}), QStringList("7.txt"));
}

TEST_P(ChangingFolders, AreRightAfterAnyChanges)
{
    // A fixed seed gives the same changes in each run, so a failure can be repeated.
    std::mt19937 random(1);
    // Just three letters for each level, so that the changes often hit the same paths, move
    // folders onto others or into places that were removed before.
    const auto name = [&](int depth) {
        QString path = m_root;
        for (int i = 0; i < depth; ++i)
            path += '/' + QString(QChar('a' + int(random() % 3)));
        return path;
    };
    const auto size = [](const QString& path) { return ' ' + QString::number(QFileInfo(path).size()); };
    RunningIndex running({.LaterReadings = 1min, .Watches = GetParam()});
    for (int round = 0; round < 20; ++round) {
        // Many of these steps fail, for example when a path doesn't exist. That does no harm, as
        // the expected list is read from the disk afterwards.
        for (int i = 0; i < 100; ++i) {
            const QString path = name(1 + int(random() % 4));
            switch (random() % 8) {
            case 0: QDir(path).removeRecursively(); break;
            case 1: QFile::remove(path + ".txt"); break;
            case 2:
            case 3: QDir().rename(path, name(1 + int(random() % 4))); break;
            case 4: QFile::rename(path + ".txt", name(2) + ".txt"); break;
            default:
                QDir().mkpath(QFileInfo(path).path());
                QFile file(path + ".txt");
                if (file.open(QIODevice::WriteOnly))
                    file.write(QByteArray(int(random() % 100), 'x'));
            }
        }
        QStringList expected, found;
        // Paths and sizes are compared, so a stale size counts as an error as well. Each step
        // writes at most one file, at most 2,000 in all, so the limit of 20,000 cuts nothing off.
        for (QDirIterator files(m_root, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            expected += files.next() + size(files.filePath());
        for (const LocalFile& file : running.Index.Search({.AddedFolders = {m_root}, .Limit = 20'000}, {}).Files)
            found += file.Path + ' ' + QString::number(file.Size);
        expected.sort();
        found.sort();
        ASSERT_EQ(found, expected) << round;
    }
}

TEST_F(FileIndexes, LookAgainWhenTheyMissedSomething)
{
    Write("a/0.txt");
    FileIndex index; // nobody takes its changes until the next search
    EXPECT_EQ(Find(index, {}), QStringList("0.txt"));
    // Opening for reading and writing by turns keeps equal events from being merged. By default
    // Linux holds 16,384 waiting events of inotify and drops those that follow.
    for (int i = 0; i < 20'000; ++i)
        QFile(Path("a/x")).open(i % 2 ? QIODevice::WriteOnly : QIODevice::ReadOnly); // one event each, if not the same
    for (int i = 0; i < 9'000; ++i) {
        Write("a/x");
        Write("a/y");
    }
    // Made last, when its event is likely to be lost. It is found if the index notices the gap and
    // reads the folders anew.
    Write("a/b/1.txt");
    EXPECT_EQ(Find(index, {}), QStringList({"0.txt", "1.txt", "x", "y"}));
}

TEST_F(FileIndexes, NoticeThatTheAddedFolderItselfIsAnother)
{
    Write("outer/added/1.txt");
    const QString added = Path("outer/added");
    RunningIndex running;
    const auto find = [&] { return Find(running.Index, {.AddedFolders = {added}}); };
    EXPECT_EQ(find(), QStringList("1.txt"));
    // Nothing changes inside the added folder, only the path to it breaks.
    Rename("outer", "renamed");
    EXPECT_EQ(find(), QStringList());
    // Another folder now has the same path. It must be read and then followed like the first,
    // which the third file checks.
    Write("outer/added/2.txt");
    EXPECT_EQ(find(), QStringList("2.txt"));
    Write("outer/added/3.txt");
    EXPECT_EQ(find(), QStringList({"2.txt", "3.txt"}));
}

TEST_F(FileIndexes, CountNamesThatNobodyCanType)
{
    const auto write = [&](const QByteArray& name) {
        // Written with the C library, since these bytes are no valid UTF-8 and a QString couldn't
        // carry them to the disk unchanged.
        std::fclose(std::fopen((QFile::encodeName(m_root) + name).constData(), "w"));
    };
    write("/\xb1\xea\xd7\xbc.pdf");
    write("/a.pdf");
    RunningIndex running;
    const auto count = [&] {
        // The count doesn't depend on the text: the search is for a.pdf, yet the unreadable names
        // are counted.
        return running.Index.Search({.AddedFolders = {m_root}, .Text = "a.pdf"}, {}).UnreadableNames;
    };
    EXPECT_EQ(count(), 1);
    write("/\xb1\xea.pdf");
    EXPECT_EQ(count(), 2);
    std::filesystem::remove_all(m_root.toStdString());
    EXPECT_EQ(count(), 0);
}

TEST_F(FileIndexes, DontWaitForADriveThatHangs)
{
    Write("good/1.txt");
    QDir(m_root).mkpath("good/inner/drive");
    QDir(m_root).mkpath("drive");
    // One drive hangs inside an added folder, the other is an added folder itself.
    HangingDrive inner(Path("good/inner/drive")), drive(Path("drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    RunningIndex running({.FirstReading = 200ms});
    const FileQuery all{.AddedFolders = {Path("good"), Path("drive")}};
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 20; ++i) { // only the first one waits
        const FoundFiles found = running.Index.Search(all, {});
        EXPECT_EQ(Names(found), QStringList("1.txt"));
        EXPECT_FALSE(found.IsComplete);
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);
    // The folder around the hanging drive is still followed, so a new file in it turns up.
    Write("good/inner/2.txt");
    while (Find(running.Index, all) != QStringList({"1.txt", "2.txt"}))
        ASSERT_LT(std::chrono::steady_clock::now() - start, 10s);
    // When the search is confined to the drive that hangs, an empty answer would mislead, so it
    // fails instead.
    EXPECT_EQ(Failure([&] { running.Index.Search({.AddedFolders = all.AddedFolders, .Folder = Path("drive")}, {}); }),
              ErrorKind::Io);
    // The rest has not come, so nobody may be told that it has.
    EXPECT_EQ(running.RestCount, 0);

    running.Thread.request_stop();
    // Joining has no time limit, so it happens in another thread whose result can be waited for
    // briefly.
    std::future<void> end = std::async([&] { running.Thread.join(); });
    EXPECT_EQ(end.wait_for(200ms), std::future_status::timeout); // so that the program's end notices
    // Both drives must let go before get, or the join would never end.
    inner.End();
    drive.End();
    end.get();
}

TEST_F(FileIndexes, TellWhenTheRestIsThere)
{
    // Written before the drive is mounted over the folder, which hides the file until the drive
    // has gone.
    Write("drive/1.txt");
    HangingDrive drive(Path("drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    RunningIndex running({.FirstReading = 50ms});
    EXPECT_FALSE(running.Index.Search({.AddedFolders = {m_root}}, {}).IsComplete);
    drive.End();
    // Waits for the call that tells of the rest; after it, a new search can find the file.
    while (running.RestCount == 0)
        std::this_thread::sleep_for(1ms);
    Await(running.Index, {"1.txt"});
}

TEST_F(FileIndexes, NoticeDisksThatComeAndGo)
{
    Write("stick/below.txt");
    Write("1.txt");
    const QByteArray place = QFile::encodeName(Path("stick"));
    const bool canMount = OwnMounts::ArePossible();
    RunningIndex running;
    Await(running.Index, {"1.txt", "below.txt"});
    if (!canMount || ::mount("stick", place, "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "needs the right to mount";
    // Goes to the mounted disk, which covers below.txt for as long as it is there.
    Write("stick/2.txt");
    Await(running.Index, {"1.txt", "2.txt"});
    ::umount2(place, MNT_DETACH);
    // With the disk gone, its file must vanish and the covered one come back, though neither was
    // changed.
    Await(running.Index, {"1.txt", "below.txt"});
}

}
