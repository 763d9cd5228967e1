/*
 * Lets one disk hang and checks that a transfer on another disk is still found. The data folder
 * holds one file per transfer, whose text is the path of that transfer's folder: one points to the
 * hanging disk, the other to the sample.
 */
#include "core/pipelines/TransferTasks.h"

#include "tests/base/Failure.h"
#include "tests/core/pipelines/TransferSample.h"
#include "tests/platform/HangingDrive.h"

#include <QDir>

namespace Quillmere {

using namespace std::chrono_literals;

TEST(TransferTasks, GoOnWithoutADiskThatDoesntAnswer)
{
    const TransferSample sample("baidu", {{"项目/a", 1}});
    sample.Begin();
    const QString data = sample.Disk.filePath("data"), dead = sample.Disk.filePath("dead");
    MakeFolder(data + "/transfers");
    MakeFolder(dead);
    ReplaceFile(data + "/transfers/1", (dead + "/.Tarvane互传缓存/1").toUtf8());
    ReplaceFile(data + "/transfers/任务", sample.Folder.toUtf8());
    HangingDrive drive(dead);
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";

    const TransferTasks tasks(data, 100ms);
    const CloudFile folder = sample.Find("baidu", "项目");
    const auto find = [&](const CloudFile& source) {
        return tasks.Find(CloudTransferJournal::Load(sample.Folder).Owner, source, dead);
    };
    const TransferTasks::Task unfinished = find(folder).Unfinished;
    ASSERT_TRUE(unfinished);
    EXPECT_EQ(unfinished->Folder, sample.Folder);
    // No journal belongs to a new id, so the result has to name the disk that gave no answer.
    const TransferTasks::Finding other = find({.Id = QUuid::createUuid()});
    EXPECT_FALSE(other.Unfinished);
    EXPECT_EQ(other.Silent, QStringList(dead));
    // Puts the task on the hanging disk, so that the space check meets the silence itself.
    unfinished->Folder = TransferTasks::NewFolder(dead);
    EXPECT_EQ(Failure([&] { tasks.CheckSpace(unfinished); }), ErrorKind::Io);
}

}
