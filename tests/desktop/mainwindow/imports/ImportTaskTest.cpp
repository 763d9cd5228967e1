/*
 * Checks how ReadImports turns a folder of stored records into tasks: which completed ones it
 * keeps, in what order, how it shortens old ones, and how it copes with a damaged record or a disk
 * that doesn't answer. The tests save a ShareImport into a temporary folder, change the files
 * directly where Save wouldn't give the wanted state, and read the folder back.
 */
#include "desktop/mainwindow/imports/ImportTask.h"

#include "core/drives/ShareImport.h"
#include "desktop/mainwindow/imports/ImportDrive.h"
#include "tests/platform/HangingDrive.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// Writes `count` copies of a completed record, whose files' times are a second apart. The first one is paused.
void WriteRecords(const QString& folder, int count)
{
    const ShareImport import{.Owner = "a", .ShareId = "abcdef12", .LocalRoot = folder, .Status = "completed"};
    import.Save(ImportDrive::Quark.Share(), folder);
    // The saved record serves as the template for the copies and is removed, so that it isn't
    // counted with them.
    QFile first(folder + '/' + import.RequestId + ".json");
    ASSERT_TRUE(first.open(QIODevice::ReadOnly));
    const QByteArray json = first.readAll();
    first.remove();
    for (int i = 0; i < count; i++) {
        // The modulus is prime, so the ids stay distinct below 100,003 records. For i = 1 the id
        // is 7919 and for i = 13 it is 2944, so the order of names isn't that of the times.
        const QString id = QString("%1").arg((i * 7919) % 100'003, 32, 10, QChar('0')); // in no order
        QFile file(folder + '/' + id + ".json");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        // The id is replaced inside the record too, so that it agrees with the file's name.
        file.write(QByteArray(json)
                       .replace(import.RequestId.toLatin1(), id.toLatin1())
                       .replace("completed\",", i == 0 ? "paused\"," : "completed\","));
        // Flushed before the time is set, since writing buffered data later would set the
        // modification time anew.
        file.flush();
        file.setFileTime(QDateTime::fromSecsSinceEpoch(1'700'000'000 + i), QFileDevice::FileModificationTime);
    }
}

TEST(ReadImports, TakesTheThousandThatWereCompletedLastAndAllOthers)
{
    const QTemporaryDir folder;
    // One record is paused and 1,499 are completed. The newest thousand of those are i = 500 to
    // 1,499, which makes 1,001 tasks with the paused one. That one is also the oldest and comes
    // first, as the tasks run from old to new.
    WriteRecords(folder.path(), 1'500);
    const StoredImports stored = ReadImports(ImportDrive::Quark, folder.path(), {});
    ASSERT_EQ(stored.Tasks.size(), 1'001u);
    EXPECT_FALSE(stored.HasUnreadable);
    EXPECT_EQ(stored.Tasks[0].Status, "paused");
    EXPECT_EQ(stored.Tasks[1].Id.toInt(), 500 * 7919 % 100'003);
    EXPECT_EQ(stored.Tasks.back().Id.toInt(), 1'499 * 7919 % 100'003);
}

TEST(ReadImports, ShortensWhatEarlierVersionsHaveCompleted)
{
    const QTemporaryDir folder;
    ShareImport import{.ShareId = "abcdef12", .LocalRoot = folder.path(), .Status = "saving"};
    import.Cloud = {.RequestId = import.RequestId, .Files = 1, .Items = {ShareItem{.Parent = -1, .Name = "a.pdf"}}};
    import.Save(ImportDrive::Quark.Share(), folder.path());
    // Changing the status in the text leaves the cloud's items in a completed record, which is the
    // long form that is to be shortened.
    QFile file(folder.filePath(import.RequestId + ".json"));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    const QByteArray json = file.readAll().replace("saving", "completed");
    file.resize(0);
    file.seek(0);
    file.write(json);
    file.flush();
    const QDateTime written = QDateTime::fromSecsSinceEpoch(1'700'000'000);
    file.setFileTime(written, QFileDevice::FileModificationTime);
    // The first reading shortens the file, and the second shows that the short form can still be
    // read. The file's time must survive this, because it decides which completed records are the
    // latest.
    for (int start = 0; start < 2; start++)
        EXPECT_EQ(ReadImports(ImportDrive::Quark, folder.path(), {}).Tasks.size(), 1u);
    const QFileInfo now(file.fileName());
    EXPECT_LT(now.size(), json.size());
    EXPECT_EQ(now.lastModified(), written);
}

TEST(ReadImports, WaitsForNoDisk)
{
    const QTemporaryDir folder;
    QDir(folder.path()).mkdir("drive");
    const ShareItem file{.Index = 0, .Parent = -1, .Name = "a.pdf.quark.part", .SizeBytes = 1};
    ShareImport import{.ShareId = "abcdef12", .LocalRoot = folder.filePath("drive"), .Hashes = {{0, QString(64, 'a')}}};
    import.Cloud = {
        .RequestId = import.RequestId, .Status = "cloud_saved", .TotalBytes = 1, .Files = 1, .Items = {file}};
    import.Save(ImportDrive::Quark.Share(), folder.path());
    // Only the import's target lies on the hanging drive, while its record is in the folder above.
    // Reading ends only if it leaves the target alone. The drive is mounted after the record has
    // been saved.
    HangingDrive drive(folder.filePath("drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    EXPECT_EQ(ReadImports(ImportDrive::Quark, folder.path(), {}).Tasks.size(), 1u);
}

TEST(ReadImports, LeavesADamagedRecordWhereItIs)
{
    const QTemporaryDir folder;
    WriteRecords(folder.path(), 3);
    QFile damaged(folder.filePath("damaged.json"));
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly));
    damaged.write("{");
    damaged.close();
    const StoredImports stored = ReadImports(ImportDrive::Quark, folder.path(), {});
    EXPECT_EQ(stored.Tasks.size(), 3u);
    EXPECT_TRUE(stored.HasUnreadable);
    EXPECT_TRUE(damaged.exists());
}

}
}
