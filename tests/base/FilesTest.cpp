#include "base/Files.h"
#include "tests/base/Failure.h"
#include "tests/base/FullDisk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

/// Each flushed file or folder, with what a folder held at that moment.
static std::vector<QStringList> Flushed;

/// Takes the place of the system's function.
extern "C" int fsync(int file)
{
    const QString path = QFile::symLinkTarget("/proc/self/fd/" + QString::number(file));
    Flushed.push_back(QStringList(path) + QDir(path).entryList(QDir::Files));
    return int(syscall(SYS_fsync, file));
}

namespace Quillmere {

TEST(Files, NamesFitTheFileSystem)
{
    const QString title = QString("标准").repeated(60);
    const QString fitted = FitFileName(title + ".pdf", 5);
    EXPECT_TRUE(fitted.endsWith("标.pdf") || fitted.endsWith("准.pdf"));
    EXPECT_LE(fitted.toUtf8().size() + 5, LongestNameBytes);
    EXPECT_GT(fitted.toUtf8().size() + 5, LongestNameBytes - 3);
    EXPECT_EQ(FitFileName("标准.pdf"), "标准.pdf");
    EXPECT_EQ(FitFileName("abcdef.pdf", 0, 7), "abc.pdf");
}

TEST(Files, ReplaceWholeAndTellWhatIsWrong)
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.json");
    ReplaceFile(path, "one");
    ReplaceFile(path, "two");
    EXPECT_EQ(ReadFile(path), "two");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("a.json"));
    EXPECT_EQ(Failure([&] { ReadFile(path, 2); }), ErrorKind::InvalidData);
    EXPECT_EQ(Failure([&] { ReadFile(folder.filePath("none")); }), ErrorKind::NotFound);
    EXPECT_EQ(Failure([&] { ReplaceFile(folder.filePath("none/a"), "x"); }), ErrorKind::NotFound);
    EXPECT_EQ(Failure([&] { ReplaceFile(folder.filePath(QString(256, 'a')), "x"); }), ErrorKind::PathTooLong);
}

/// Else the program would wait for the other end of the pipe, or read for ever.
TEST(Files, AreNeitherPipesNorDevices)
{
    QTemporaryDir folder;
    const QString pipe = folder.filePath("pipe");
    ASSERT_EQ(mkfifo(pipe.toLocal8Bit(), 0600), 0);
    for (const QString& path : {pipe, QString("/dev/zero"), folder.path()})
        EXPECT_EQ(Failure([&] { ReadFile(path); }), ErrorKind::Io) << path.toStdString();
    ReplaceFile(pipe, "one");
    EXPECT_EQ(ReadFile(pipe), "one");
}

/// A job's file that announces a move must not be older than the move after a power cut.
TEST(Files, AreOnTheDiskUnderTheirNameBeforeAnythingElseHappens)
{
    QTemporaryDir folder;
    Flushed.clear();
    ReplaceFile(folder.filePath("a.json"), "one");
    ASSERT_FALSE(Flushed.empty());
    EXPECT_EQ(Flushed.back(), QStringList({folder.path(), "a.json"}));
}

TEST(Files, KeepTheOldContentWhenTheNewOneDoesNotFit)
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.json");
    ReplaceFile(path, "one");
    EXPECT_EQ(Failure([&] {
                  const FullDisk disk;
                  ReplaceFile(path, "two");
              }),
              ErrorKind::Io);
    EXPECT_EQ(ReadFile(path), "one");
}

}
