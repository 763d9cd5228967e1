/*
 * Checks the file that holds the day and cursor of the last notice, and how copies of the program
 * compete for a day through it. TryDispatch goes ahead only if the stored checkpoint is the one
 * the caller expects, and keeps the new one only if the show function returns true. Its outcome
 * tells whether that happened and what is stored now. The fixture runs the coroutine to its end
 * and counts the calls of Show.
 */
#include "desktop/mainwindow/news/CatalogAdditionsCheckpoint.h"

#include "base/Files.h"
#include "platform/FileLock.h"
#include "tests/ui/Hands.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

using Checkpoint = CatalogAdditionsCheckpoint;

struct CatalogAdditionsCheckpointTest : testing::Test
{
    std::optional<Checkpoint> Stored() const { return Checkpoint::Read(Path); }
    Checkpoint::Outcome TryDispatch(const std::optional<Checkpoint>& expected, const Checkpoint& next,
                                    const std::function<bool()>& show)
    {
        // The coroutine writes to this local variable, so events are handled here until it has
        // done so.
        std::optional<Checkpoint::Outcome> outcome;
        Spawn(&Owner,
              [&]() -> Task<> { outcome = co_await Checkpoint::TryDispatch(&Owner, Path, expected, next, show); });
        EXPECT_TRUE(WaitFor([&] { return outcome.has_value(); }));
        return outcome.value_or(Checkpoint::Outcome());
    }

    QObject Owner;
    const QTemporaryDir Folder;
    // Path is made from Folder and must be declared after it. Its "data" folder doesn't exist at
    // first.
    const QString Path = Folder.filePath("data/checkpoint.txt");
    const Checkpoint Yesterday{QDate(2026, 3, 8), "a"}, Today{QDate(2026, 3, 9), "b"};
    int Shown = 0;
    const std::function<bool()> Show = [this] { return ++Shown > 0; };
};

TEST_F(CatalogAdditionsCheckpointTest, ReadsOnlyWhatIsWhole)
{
    const std::string cursor(256, 'c');
    // Either line ending, a byte order mark and one final line break are accepted, and a cursor
    // may have up to 256 characters. The text after the mark is a literal of its own, since its
    // first digit would otherwise be read as part of the hex escape.
    const struct
    {
        std::string Text;
        bool IsUsable;
    } files[] = {
        {"2026-03-09\r\nb\r\n", true},
        {"\xEF\xBB\xBF"
         "2026-03-09\nb",
         true},
        {"2026-03-09\n" + cursor, true},
        {"2026-03-09\n" + cursor + "c", false},
        {"2026-03-09\nb\n\n", false},
        {"2026-03-09\n\n", false},
        {"2026-3-9\nb", false},
        {"2026-02-30\nb", false},
        {"2026-03-09", false},
        {"", false},
    };
    EXPECT_FALSE(Stored());
    MakeFolderOf(Path);
    for (const auto& file : files) {
        ReplaceFile(Path, QByteArray::fromStdString(file.Text));
        EXPECT_EQ(Stored().has_value(), file.IsUsable) << file.Text;
    }
}

TEST_F(CatalogAdditionsCheckpointTest, ClaimsADayOnce)
{
    EXPECT_TRUE(TryDispatch({}, Yesterday, Show).IsDispatched);
    // A copy of the program that has seen nothing of it, and one that has.
    for (const auto& known : {std::optional<Checkpoint>(), std::optional(Yesterday)}) {
        // The second copy expects just what is stored, yet is turned down because that day has
        // already been claimed.
        const Checkpoint::Outcome late = TryDispatch(known, Yesterday, Show);
        EXPECT_FALSE(late.IsDispatched);
        EXPECT_EQ(late.Stored, Yesterday);
    }
    {
        // While another holds the lock, the attempt fails without calling Show, so the count below
        // is still 1.
        const FileLock another(Path + ".lock");
        EXPECT_FALSE(TryDispatch(Yesterday, Today, Show).IsDispatched);
    }
    EXPECT_EQ(Shown, 1);
    EXPECT_EQ(TryDispatch(Yesterday, Today, Show).Stored, Today);
    EXPECT_EQ(Stored(), Today);
    EXPECT_EQ(Shown, 2);
    EXPECT_TRUE(TryDispatch(Today, Yesterday, Show).IsDispatched) << "the clock was wrong for a time";
}

TEST_F(CatalogAdditionsCheckpointTest, GivesTheDayBackWhenNothingWasShown)
{
    const auto refuse = [] { return false; };
    EXPECT_FALSE(TryDispatch({}, Yesterday, refuse).Stored);
    EXPECT_FALSE(Stored());
    TryDispatch({}, Yesterday, Show);
    // A refused notice brings back the checkpoint that was there before, or none if there was
    // none.
    EXPECT_EQ(TryDispatch(Yesterday, Today, refuse).Stored, Yesterday);
    EXPECT_EQ(Stored(), Yesterday);
    // Read would not accept these cursors: one is empty, one has a line break and one is a
    // character too long. They are turned down before Show is called.
    for (const QString& cursor : {QString(), QString("a\nb"), QString(257, 'c')})
        EXPECT_FALSE(TryDispatch(Yesterday, {Today.Date, cursor}, Show).IsDispatched);

    ASSERT_TRUE(QDir(Folder.filePath("data")).removeRecursively());
    // With a file where the folder should be, nothing can be stored. Then nothing may be shown
    // either, and the count stays at the one call made above.
    ReplaceFile(Folder.filePath("data"), "in the way");
    EXPECT_FALSE(TryDispatch({}, Today, Show).IsDispatched);
    EXPECT_EQ(Shown, 1);
}

}
}
