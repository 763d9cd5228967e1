#include "desktop/mainwindow/imports/ImportTask.h"

#include "desktop/mainwindow/imports/ImportDrive.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// As many copies of a record as are wanted, written a second apart.
void WriteRecords(const QString& folder, int count)
{
    const ShareImport import{.Owner = "a", .ShareId = "abcdef12", .LocalRoot = folder};
    import.Save(ImportDrive::Quark.Share(), folder);
    QFile first(folder + '/' + import.RequestId + ".json");
    ASSERT_TRUE(first.open(QIODevice::ReadOnly));
    const QByteArray json = first.readAll();
    first.remove();
    for (int i = 0; i < count; i++) {
        const QString id = QString("%1").arg((i * 7919) % 100'003, 32, 10, QChar('0')); // in no order
        QFile file(folder + '/' + id + ".json");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(QByteArray(json).replace(import.RequestId.toLatin1(), id.toLatin1()));
        file.flush();
        file.setFileTime(QDateTime::fromSecsSinceEpoch(1'700'000'000 + i), QFileDevice::FileModificationTime);
    }
}

TEST(ReadImports, TakesTheThousandThatWereWrittenLast)
{
    const QTemporaryDir folder;
    WriteRecords(folder.path(), 1'500);
    const StoredImports stored = ReadImports(ImportDrive::Quark, folder.path(), {});
    ASSERT_EQ(stored.Tasks.size(), 1'000u);
    EXPECT_FALSE(stored.HasUnreadable);
    EXPECT_EQ(stored.Tasks.front().Id.toInt(), 500 * 7919 % 100'003);
    EXPECT_EQ(stored.Tasks.back().Id.toInt(), 1'499 * 7919 % 100'003);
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
