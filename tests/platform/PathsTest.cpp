/*
 * Checks moving without overwriting, the user's data and download folders, and how paths are
 * compared and resolved, with real files in temporary folders. The moves are tried first as single
 * system steps, which return an errno value, then through MoveWithoutReplacing, which throws an
 * error kind. The folder test steers DataFolder and DownloadFolder by environment variables and
 * unsets them again, because later tests run in the same process.
 */
#include "base/Files.h"
#include "platform/Folders.h"
#include "platform/Moves.h"
#include "platform/linux/MoveSteps.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include <cerrno>

namespace Quillmere {

TEST(Moves, NeverReplaceOnAnyWay)
{
    struct Way
    {
        const char* Name;
        int (*Move)(const QByteArray& from, const QByteArray& to);
        // Linux makes no hard links to folders, so the way by link is tried with files alone.
        bool TakesFolders;
    };
    for (const Way& way : {Way{"flag", MoveByFlag, true}, Way{"link", MoveByLink, false},
                           Way{"placeholder", MoveOverPlaceholder, true}}) {
        SCOPED_TRACE(way.Name);
        QTemporaryDir folder;
        const auto path = [&](const char* name) { return folder.filePath(name).toUtf8(); };
        ReplaceFile(path("a"), "a");
        ReplaceFile(path("b"), "b");
        QDir(folder.path()).mkpath("full/inner");
        QDir(folder.path()).mkdir("empty");

        EXPECT_EQ(way.Move(path("a"), path("b")), EEXIST);
        EXPECT_EQ(ReadFile(path("b")), "b");
        EXPECT_EQ(way.Move(path("a"), path("c")), 0);
        EXPECT_EQ(ReadFile(path("c")), "a");
        EXPECT_FALSE(QFile::exists(path("a")));
        // By now "a" has become "c", so the source is missing. A way that creates its target first
        // has to take it away again.
        EXPECT_EQ(way.Move(path("a"), path("d")), ENOENT);
        EXPECT_FALSE(QFile::exists(path("d")));
        if (!way.TakesFolders)
            continue;
        // A plain rename puts a folder in the place of an empty one without an error, so an empty
        // target is the telling case.
        EXPECT_EQ(way.Move(path("full"), path("empty")), EEXIST);
        EXPECT_EQ(way.Move(path("full"), path("moved")), 0);
        EXPECT_TRUE(QFile::exists(path("moved/inner")));
        EXPECT_NE(way.Move(path("moved"), path("moved/inner/own")), 0);
        EXPECT_FALSE(QFile::exists(path("moved/inner/own")));
    }
}

TEST(Moves, TellWhatIsWrong)
{
    QTemporaryDir folder;
    ReplaceFile(folder.filePath("a"), "a");
    const auto move = [&](const char* from, const char* to) {
        return Failure([&] { MoveWithoutReplacing(folder.filePath(from), folder.filePath(to)); });
    };
    EXPECT_EQ(move("a", "a"), ErrorKind::AlreadyExists);
    EXPECT_EQ(move("b", "c"), ErrorKind::NotFound);
    // This move uses up "a" and creates "b", so it must come after the two that fail.
    EXPECT_EQ(move("a", "b"), std::nullopt);
}

TEST(Folders, AreTheUsersOwn)
{
    QTemporaryDir home;
    QDir(home.path()).mkpath("real");
    QFile::link(home.filePath("real"), home.filePath("data"));
    // "data" is a link to "real", and "new" doesn't exist yet. The result must have the link
    // resolved and the missing folders made.
    qputenv("XDG_DATA_HOME", home.filePath("data/new").toUtf8());
    const QString folder = DataFolder();
    EXPECT_EQ(folder, QDir(home.path()).canonicalPath() + "/real/new/Quillmere");
    EXPECT_EQ(DataFolder(), folder);
    EXPECT_NE(DataFolder(DataSet::Sample), folder);
    EXPECT_EQ(QFile::permissions(folder) & (QFile::ReadGroup | QFile::ExeGroup | QFile::ReadOther | QFile::ExeOther),
              0);
    qunsetenv("XDG_DATA_HOME");

    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    ReplaceFile(home.filePath("user-dirs.dirs"), "XDG_DOWNLOAD_DIR=\"$HOME/下载\"\n");
    EXPECT_EQ(DownloadFolder(), QDir::homePath() + "/下载");
    qunsetenv("XDG_CONFIG_HOME");
}

TEST(Paths, CompareAsTheSystemDoes)
{
    EXPECT_TRUE(IsSamePath("/a//b/", "/a/./b"));
    EXPECT_FALSE(IsSamePath("/a/b", "/a/B"));
    EXPECT_TRUE(IsWithin("/a/b", "/a/b/"));
    EXPECT_TRUE(IsWithin("/a/b/c", "/a/b"));
    // "/a/bc" begins with the text "/a/b", so comparing the beginnings alone isn't enough: the
    // match must end at a separator.
    EXPECT_FALSE(IsWithin("/a/bc", "/a/b"));
    EXPECT_TRUE(IsWithin("/a", "/"));
}

TEST(Paths, FromOutsideKeepTheirLastName)
{
    QTemporaryDir folder;
    // The temporary folder may itself lie behind a link, which would spoil the comparison with the
    // expected paths.
    const QString root = QDir(folder.path()).canonicalPath();
    QDir(root).mkpath("real/inner");
    QFile::link(root + "/real/inner", root + "/link");
    const std::pair<const char*, const char*> cases[] = {
        {"/link/a.pdf", "/real/inner/a.pdf"}, // through a link
        {"/link", "/link"},                   // a link itself
        {"/link//", "/link"},
        {"/link/new/a.pdf", "/real/inner/new/a.pdf"}, // a missing folder
        {"/link/../a", "/real/a"},                    // as the system walks it
        {"/link/..", "/real"},
    };
    // For "/link/../a" the link leads to "/real/inner", whose parent is "/real", hence "/real/a".
    // Shortening the text first would give "/a".
    for (const auto& [given, expected] : cases)
        EXPECT_EQ(WithCanonicalParent(root + given), root + expected) << given;
    EXPECT_EQ(WithCanonicalParent("/"), "/");
    EXPECT_EQ(WithCanonicalParent("a"), QDir::current().canonicalPath() + "/a");

    EXPECT_TRUE(HasLink(root + "/link"));
    EXPECT_TRUE(HasLink(root + "/link/missing/a.pdf"));
    EXPECT_FALSE(HasLink(root + "/real/missing/a.pdf"));
}

}
