/*
 * Checks the folder that holds a transfer's content: whether the disk has room, whether the folder
 * is fit for use, and how an interrupted download goes on. Free space comes from a probe that
 * returns the fixture's Free, so a test can set it to the byte. Links, owners and permissions are
 * real ones in a temporary folder.
 */
#include "core/pipelines/TransferCache.h"

#include "base/Files.h"
#include "tests/core/ServiceFixture.h"

#include <QDir>
#include <QTemporaryDir>

#include <limits>

#include <unistd.h>

namespace Quillmere {

namespace {

// Has to stay free on top of the content: 5 bytes need Margin + 5.
constexpr qint64 Margin = 128 * 1024 * 1024;

class TransferCache : public testing::Test
{
public:
    const QTemporaryDir Disk;
    // Both paths derive from members declared before them, so the order of declaration matters.
    const QString Folder = Disk.filePath("缓存/任务"), Content = Folder + "/content";
    qint64 Free = Margin;
    const FreeSpaceProbe FreeSpace = [this](const QString&) { return Free; };
};

}

TEST_F(TransferCache, KeepsSomeSpaceFree)
{
    EXPECT_EQ(CheckTransferSpace(Folder, 0, FreeSpace), Margin);
    Free = Margin + 5;
    EXPECT_EQ(CheckTransferSpace(Folder, 5, FreeSpace), Margin + 5);
    try {
        CheckTransferSpace(Folder, 6, FreeSpace);
        FAIL();
    } catch (const TransferSpaceException& refusal) {
        EXPECT_EQ(refusal.Code, "CLOUD_INSUFFICIENT_SPACE");
        EXPECT_EQ(refusal.AvailableBytes, Margin + 5);
        EXPECT_EQ(refusal.RequiredBytes, Margin + 6);
    }
    // The largest size plus Margin would overflow, so it is refused as an argument, like a
    // negative one.
    for (const qint64 size : {qint64(-1), std::numeric_limits<qint64>::max()})
        EXPECT_EQ(Failure([&] { CheckTransferSpace(Folder, size, FreeSpace); }), ErrorKind::Argument);
    EXPECT_GT(CheckTransferSpace(Folder, 0), 0) << "of the disk itself";
}

TEST_F(TransferCache, IsAFolderOfItsOwn)
{
    ValidateTransferCache(Folder);
    EXPECT_TRUE(QDir(Folder).isEmpty());

    QFile::link(Disk.path(), Content);
    EXPECT_EQ(Failure([&] { ValidateTransferCache(Folder); }), ErrorKind::Io);
    QFile::link(Folder, Disk.filePath("link"));
    // A link higher up in the path is refused too, and before anything is created behind it.
    EXPECT_EQ(Failure([&] { ValidateTransferCache(Disk.filePath("link/new")); }), ErrorKind::Io);
    EXPECT_FALSE(QFile::exists(Folder + "/new"));
    ReplaceFile(Disk.filePath("file"), "");
    EXPECT_TRUE(Failure([&] { ValidateTransferCache(Disk.filePath("file")); }));
}

/// Others may use the same disk. A cache that an older program has left open to them is closed.
TEST_F(TransferCache, BelongsToItsUserAlone)
{
    const QString own = Disk.filePath(".Tarvane互传缓存"), task = own + "/任务";
    const auto all = QFile::Permissions(0x7777);
    MakeFolder(task);
    for (const QString& folder : {Disk.path(), own, task})
        QFile::setPermissions(folder, all);
    ValidateTransferCache(Disk.path());
    ValidateTransferCache(task);
    const auto others = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;
    // The folder around the cache keeps its permissions, since others may use it. The cache and
    // the task inside are closed.
    EXPECT_EQ(QFile::permissions(Disk.path()) & others, others);
    EXPECT_FALSE(QFile::permissions(own) & others);
    EXPECT_FALSE(QFile::permissions(task) & others);

    constexpr uid_t nobody = 65'534;
    // The task's own owner is unchanged; a foreign owner of the folder above it is enough for a
    // refusal.
    if (::chown(QFile::encodeName(own), nobody, nobody) == 0) // as root
        EXPECT_EQ(Failure([&] { ValidateTransferCache(task); }), ErrorKind::Io);
}

/// 19 of 20 GB must not come again, and need no second place.
TEST_F(TransferCache, GoesOnWithWhatADownloadHasLeft)
{
    ValidateTransferCache(Folder);
    ReplaceFile(Content, "old");
    ReplaceFile(Content + ".quark.part", QByteArray(90, 'x'));
    // 90 of 100 bytes are there, so the remaining 10 and the margin just fit.
    Free = Margin + 10;
    EXPECT_EQ(DownloadIntoCache(Content, 100, FreeSpace,
                                [&] {
                                    // The old content has to be gone before the download starts,
                                    // while the partial file must survive.
                                    EXPECT_FALSE(QFile::exists(Content));
                                    EXPECT_EQ(PartialBytes(Content), 90);
                                    return "digest";
                                }),
              "digest");
    // One byte less no longer holds the missing 10.
    Free--;
    EXPECT_EQ(Failure([&] { DownloadIntoCache(Content, 100, FreeSpace, [] { return ""; }); }), ErrorKind::Service);
}

}
