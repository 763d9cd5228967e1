/*
 * Checks how a download record chooses its file, how a task moves between its phases and when a
 * progress meter reports. No network takes part: the tests call the task directly and write files
 * where received bytes would lie. Steps within a test build on each other, since they share one
 * task and one temporary folder.
 */
#include "desktop/mainwindow/downloads/DownloadTask.h"

#include "base/Files.h"
#include "core/service/Documents.h"
#include "tests/core/ServiceFixture.h"

#include <QDateTime>
#include <QFileInfo>
#include <QTemporaryDir>

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

class DownloadTaskTest : public testing::Test
{
protected:
    DownloadRecord FileFor(const FileVersion& version) const
    {
        return DownloadRecord::Of(Document, version).In(Folder.path(), Now);
    }
    void Restore(const DownloadRecord& file) { Task.Restore(file, file.IsComplete(), file.DownloadedBytes()); }
    QString NameFor(const QString& filename) { return QFileInfo(FileFor({.Filename = filename}).Target).fileName(); }

    const QTemporaryDir Folder;
    const QUuid Document = QUuid::createUuid();
    const FileVersion Version{.Id = QUuid::createUuid(), .Filename = "a.pdf", .SizeBytes = 8};
    const QDateTime Now{{2026, 3, 4}, {5, 6, 7, 8}};
    DownloadTask Task;
};

TEST_F(DownloadTaskTest, GivesFilesNamesThatFit)
{
    const QString prefix = "20260304-050607-008-";
    // What stands before the slash goes, the colon and angle brackets become underscores, and the
    // dot and space at the end are dropped.
    EXPECT_EQ(NameFor("XB/T 1:2026 <甲>.pdf. "), prefix + "T 1_2026 _甲_.pdf");
    EXPECT_EQ(NameFor("..\\..\\甲.pdf"), prefix + "甲.pdf");
    EXPECT_EQ(NameFor(" . ."), prefix + "资料");
    // Of 200 characters 160 remain; the stem shrinks from 196 to 156, so that the extension
    // survives.
    EXPECT_EQ(NameFor(QString(196, 'a') + ".pdf"), prefix + QString(156, 'a') + ".pdf");
    // Each of these characters takes three bytes in UTF-8, so here bytes are the limit, with .part
    // counted in. Fewer than three may stay unused, as otherwise one more character would have
    // fitted.
    const QByteArray chinese = NameFor(QString(120, QChar(0x6807)) + ".pdf").toUtf8() + ".part";
    EXPECT_LE(chinese.size(), LongestNameBytes);
    EXPECT_GT(chinese.size(), LongestNameBytes - 3);
}

TEST_F(DownloadTaskTest, GoesOnInTheSameFileUntilItIsDone)
{
    const DownloadRecord file = FileFor(Version);
    Task.Begin(file);
    Task.Pause();
    Task.Cancel(); // by a user who leaves
    Task.Interrupt();
    EXPECT_EQ(Task.View().Phase, DownloadPhase::Canceled);
    Task.Begin(file);
    Task.Pause();
    EXPECT_TRUE(Task.Stop().stop_requested());
    Task.Interrupt();
    EXPECT_EQ(Task.View().Phase, DownloadPhase::Paused);
    Restore(file);
    EXPECT_TRUE(Task.IsWaiting());

    const auto next = [&](const QString& folder) {
        return file.In(Folder.filePath(folder), QDateTime::currentDateTime()).GoOnFrom(file);
    };
    EXPECT_EQ(next(""), file);
    EXPECT_TRUE(next("b").Target.startsWith(Folder.filePath("b/"))) << "there is nothing to go on with";
    ReplaceFile(file.PartialPath(), "half");
    EXPECT_EQ(next("b"), file);
    ReplaceFile(file.Target, "another");
    Restore(file);
    EXPECT_TRUE(Task.IsWaiting());
    // Asking for the next record also moves the partial file: another file has taken the old
    // target, so the bytes go on under a new one.
    EXPECT_EQ(ReadFile(next("b").PartialPath()), "half");
    EXPECT_FALSE(QFile::exists(file.PartialPath()));
    EXPECT_EQ(ReadFile(file.Target), "another");

    Restore(file);
    EXPECT_TRUE(Task.IsWaiting()) << "it isn't as large as the document";
    ReplaceFile(file.Target, "complete");
    Restore(file); // the program ended between the file's end and its own
    EXPECT_FALSE(Task.IsWaiting());
    EXPECT_TRUE(Task.View().CanOpen);
    EXPECT_TRUE(next("b").Target.startsWith(Folder.filePath("b/"))) << "a new file";
}

TEST(ProgressMeter, ReportsSometimesAndAtTheEnd)
{
    const TestClock clock;
    ProgressMeter meter(1000, clock);
    QStringList told;
    for (const qint64 bytes : {500, 510, 520, 530, 540, 1000}) { // it goes on from 500
        if (const auto report = meter.Take(bytes))
            told += QString("%1 at %2/s").arg(report->Bytes).arg(report->BytesPerSecond);
        clock.Time = clock.Time + 50ms;
    }
    // The calls are 50 ms apart. 530 comes 150 ms after the first report, and 30 bytes in 0.15 s
    // make 200/s. The end is told after only 100 ms: 470 bytes in 0.1 s make 4700/s.
    EXPECT_EQ(told, QStringList({"500 at 0/s", "530 at 200/s", "1000 at 4700/s"}));
}

}
}
