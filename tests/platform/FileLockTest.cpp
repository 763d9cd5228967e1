#include "platform/FileLock.h"
#include "base/Files.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include <thread>

#include <sys/file.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

static bool HasLocks = true; // the disk

/// Takes the place of the system's function.
int flock(int file, int operation) noexcept
{
    errno = ENOLCK;
    return HasLocks ? int(::syscall(SYS_flock, file, operation)) : -1;
}

namespace Quillmere {

namespace {

class FileLocks : public testing::Test
{
protected:
    QTemporaryDir m_folder;
    QString m_path = m_folder.filePath("报告.part");
};

std::span<const char> Bytes(const char* text)
{
    return {text, strlen(text)};
}

}

TEST_F(FileLocks, ReadWriteCutAndTakeTheFinalNameWhileHeld)
{
    ReplaceFile(m_path, "first half");
    FileLock file(m_path);
    char buffer[64];
    EXPECT_EQ(file.Read(buffer), 10u);
    EXPECT_EQ(file.Read(buffer), 0u);
    file.Write(Bytes(", second"));
    EXPECT_EQ(file.Size(), 18);
    file.Truncate(5);
    file.Write(Bytes("!"));
    file.Flush();

    const QString taken = m_folder.filePath("taken");
    ReplaceFile(taken, "mine");
    EXPECT_EQ(Failure([&] { file.Rename(taken); }), ErrorKind::AlreadyExists);
    EXPECT_EQ(ReadFile(taken), "mine");

    const QString target = m_folder.filePath("报告.pdf");
    file.Rename(target);
    EXPECT_EQ(ReadFile(target), "first!");
    EXPECT_EQ(Failure([&] { FileLock other(target); }), ErrorKind::InUse);
}

TEST_F(FileLocks, LeaveNothingOnADiskThatHasNone)
{
    HasLocks = false;
    for (const bool isNew : {true, false}) {
        EXPECT_EQ(Failure([&] { FileLock file(m_path); }), ErrorKind::Io);
        EXPECT_EQ(QFile::exists(m_path), !isNew);
        ReplaceFile(m_path, "mine");
    }
    HasLocks = true;
}

TEST_F(FileLocks, TakeRoomBeforeThereIsContent)
{
    FileLock file(m_path);
    file.Write(Bytes("begun"));
    EXPECT_EQ(Failure([&] { file.Reserve(1LL << 50); }), ErrorKind::DiskFull);
    file.Reserve(1 << 20);
    EXPECT_EQ(file.Size(), 5);
    struct stat status;
    ASSERT_EQ(stat(QFile::encodeName(m_path), &status), 0);
    EXPECT_GE(status.st_blocks * 512, 1 << 20);
}

TEST_F(FileLocks, RefuseASecondOwnerUntilTheFirstHasGone)
{
    std::optional<FileLock> first(m_path);
    EXPECT_EQ(Failure([&] { FileLock second(m_path); }), ErrorKind::InUse);
    first.reset();
    EXPECT_EQ(Failure([&] { FileLock second(m_path); }), std::nullopt);
    EXPECT_EQ(QFile::permissions(m_path) & (QFile::ReadGroup | QFile::ReadOther | QFile::WriteOther), 0);

    QFile::link(m_path, m_folder.filePath("link"));
    EXPECT_TRUE(Failure([&] { FileLock link(m_folder.filePath("link")); }));
    EXPECT_EQ(Failure([&] { FileLock none(m_folder.filePath("none/a")); }), ErrorKind::NotFound);
    EXPECT_EQ(Failure([&] { FileLock device("/dev/null"); }), ErrorKind::Io);
}

TEST_F(FileLocks, NeverTakeAnothersFileForTheirOwn)
{
    FileLock first(m_path);
    QFile::remove(m_path);
    FileLock second(m_path);
    EXPECT_EQ(Failure([&] { first.Rename(m_folder.filePath("done")); }), ErrorKind::NotFound);
    EXPECT_EQ(Failure([&] { first.Remove(); }), ErrorKind::NotFound);
    EXPECT_TRUE(QFile::exists(m_path));
}

TEST_F(FileLocks, AreNeverHeldOnAFileThatItsLastOwnerRemoved)
{
    std::atomic<int> owned = 0, foreign = 0;
    const auto work = [&] {
        for (int round = 0; round < 5000; ++round)
            Failure([&] {
                FileLock file(m_path);
                ++owned;
                foreign += file.Size() != 0;
                file.Write(Bytes("x"));
                file.Remove();
            });
    };
    std::thread other(work);
    work();
    other.join();
    EXPECT_GT(owned, 0);
    EXPECT_EQ(foreign, 0);
}

}
