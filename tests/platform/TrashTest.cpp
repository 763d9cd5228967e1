/*
 * Checks MoveToTrash against the trash layout of the freedesktop.org standard, where "files" holds
 * the items and "info" a note on each. Files on the first disk go to the user's trash below
 * XDG_DATA_HOME, those on the second to a trash at the top of that disk. Content reads a trash
 * back as pairs of origin and content, so the tests don't depend on the names chosen inside it.
 */
#include "platform/Trash.h"

#include "base/Files.h"
#include "tests/base/Failure.h"
#include "tests/platform/Volumes.h"

#include <QUrl>

#include <set>

#include <sys/stat.h>

namespace Quillmere {

namespace {

/// The path that each recycled item came from, and what it holds.
using Items = std::set<std::pair<QString, QByteArray>>;

class Trash : public Volumes
{
protected:
    void SetUp() override
    {
        // A skip in there leaves only that function: the next line still runs, but the test body
        // doesn't.
        Volumes::SetUp();
        qputenv("XDG_DATA_HOME", (First + "/data").toUtf8());
    }
    void TearDown() override
    {
        qunsetenv("XDG_DATA_HOME");
        Volumes::TearDown();
    }

    static Items Content(const QString& trash)
    {
        Items content;
        for (const QFileInfo& note : QDir(trash + "/info").entryInfoList(QDir::Files)) {
            // The second line is "Path=" and the encoded origin, hence the 5 characters cut below.
            // The 10 cut from the note's name are ".trashinfo", so "a.pdf.trashinfo" belongs to
            // "a.pdf".
            const QByteArray line = ReadFile(note.filePath()).split('\n')[1];
            const QString file = trash + "/files/" + note.fileName().chopped(10);
            content.emplace(QUrl::fromPercentEncoding(line.sliced(5)),
                            QFileInfo(file).isDir() ? "folder" : ReadFile(file));
        }
        return content;
    }
};

}

TEST_F(Trash, TakesEveryNameAndTellsWhereItCameFrom)
{
    // Each of the 83 characters takes three bytes, which makes 253 with ".pdf". That fits the
    // limit of 255, but ".trashinfo" would exceed it, so the name in the trash has to be
    // shortened.
    const QString longName = First + '/' + QString(83, QChar(0x6807)) + ".pdf";
    QDir().mkpath(First + "/a folder/inner");
    for (const QString& content : {"1", "2"}) {
        ReplaceFile(longName, content.toUtf8());
        MoveToTrash(longName);
    }
    MoveToTrash(First + "/a folder");
    const Items expected{{longName, "1"}, {longName, "2"}, {First + "/a folder", "folder"}};
    EXPECT_EQ(Content(First + "/data/Trash"), expected);
    EXPECT_EQ(QDir(First).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList("data"));
}

TEST_F(Trash, IsThatOfTheFilesDisk)
{
    const QString user = QString::number(::getuid()), file = Second + "/inner/a.pdf";
    MakeFolderOf(file);
    ReplaceFile(file, "1");
    MoveToTrash(file);
    EXPECT_EQ(Content(Second + "/.Trash-" + user), (Items{{"inner/a.pdf", "1"}}));

    ASSERT_EQ(::mkdir(QFile::encodeName(Second + "/.Trash"), 0), 0);
    // The umask takes bits away from what mkdir is given, but not from chmod. The shared trash
    // needs its sticky bit to be used.
    ASSERT_EQ(::chmod(QFile::encodeName(Second + "/.Trash"), 01777), 0);
    ReplaceFile(file, "2");
    MoveToTrash(file);
    EXPECT_EQ(Content(Second + "/.Trash/" + user), (Items{{"inner/a.pdf", "2"}}));
}

TEST_F(Trash, TellsOfAFullDisk)
{
    const QString file = Second + "/a.pdf";
    ReplaceFile(file, "1");
    const char* full = "nr_inodes=2"; // the top folder and the file
    // The remount keeps the file but leaves no inode for a trash folder or a note.
    ASSERT_EQ(::mount("none", QFile::encodeName(Second), "tmpfs", MS_REMOUNT, full), 0);
    EXPECT_EQ(Failure([&] { MoveToTrash(file); }), ErrorKind::DiskFull);
    EXPECT_EQ(ReadFile(file), "1");
}

TEST_F(Trash, LeavesTheFileWhereThereIsNone)
{
    const QString file = Second + "/a.pdf";
    ReplaceFile(file, "1");
    // Following this link would take the file to the other disk.
    QFile::link(First, Second + "/.Trash-" + QString::number(::getuid())); // would lead the file astray
    EXPECT_EQ(Failure([&] { MoveToTrash(file); }), ErrorKind::AccessDenied);
    EXPECT_EQ(ReadFile(file), "1");
    EXPECT_FALSE(QFile::exists(First + "/files"));
}

}
