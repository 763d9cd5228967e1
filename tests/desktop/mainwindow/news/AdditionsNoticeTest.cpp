/*
 * Checks when the notice about new catalog documents appears, what a click on it opens and how its
 * dates are worded. The fixture hands AdditionsNotice callbacks that note their calls and answer
 * with CanShow and IsTaken. Notices made from the same State share a checkpoint file, whose date
 * and cursor decide whether another notice is due and which additions it covers.
 */
#include "desktop/mainwindow/news/AdditionsNotice.h"

#include "base/Files.h"
#include "core/service/News.h"
#include "tests/desktop/mainwindow/FrameFixture.h"

namespace Quillmere {
namespace {

class AdditionsNoticeTest : public FrameFixture
{
protected:
    // Each call gives a further notice on the same data folder, as if another copy of the program
    // had started.
    std::unique_ptr<AdditionsNotice> Start()
    {
        return std::make_unique<AdditionsNotice>(
            State, AdditionsNotice::Setup{.CanShow = [this] { return CanShow; },
                                          .Show =
                                              [this](const QString&, const QString& text, std::function<void()> click) {
                                                  // The text is noted even if the notice is then
                                                  // refused, so Texts counts the attempts and
                                                  // ShownCount those that succeeded.
                                                  Texts << text;
                                                  Click = click;
                                                  return IsTaken;
                                              },
                                          .Shown = [this](const AdditionsRange&) { ShownCount++; },
                                          .Open = [this](const AdditionsRange& range) { Opened = range; }});
    }
    /// Gives it the time to do what it shouldn't.
    static void CheckInVain(AdditionsNotice& notice)
    {
        notice.Check();
        // That nothing happens can't be awaited, so events are handled for 50 ms, in which an
        // unwanted notice would turn up.
        QTest::qWait(50);
    }

    bool CanShow = true, IsTaken = true;
    int ShownCount = 0;
    QStringList Texts;
    std::function<void()> Click;
    AdditionsRange Opened;
};

TEST_F(AdditionsNoticeTest, TellsOnceADayHoweverManyProgramsRun)
{
    const auto first = Start(), second = Start();
    // A check at a time when nothing can be shown must not use up the day.
    CanShow = false;
    CheckInVain(*first);
    EXPECT_TRUE(Texts.isEmpty());
    CanShow = true;
    // Both checks are started before the test waits, so they compete for the same day and just one
    // may win it.
    first->Check();
    second->Check();
    Await([this] { return ShownCount == 1; });
    CheckInVain(*first);
    CheckInVain(*second);
    CheckInVain(*Start());
    ASSERT_EQ(Texts.size(), 1);
    EXPECT_TRUE(Texts[0].contains(" 份可下载资料\n")) << qPrintable(Texts[0]);
    Click();
    EXPECT_FALSE(Opened.After.isEmpty() || Opened.Through.isEmpty());

    // The next day it tells what has come since.
    const QString file = Folder.filePath("catalog-additions-checkpoint.txt");
    const CatalogAdditionsCheckpoint last = *CatalogAdditionsCheckpoint::Read(file);
    // Dates the checkpoint a day back, which makes a notice due again. The cursor marks where the
    // additions begin: nothing follows the last one, while "1" has some after it and comes back as
    // Opened.After.
    const auto startAfter = [&](const QString& cursor) {
        ReplaceFile(file, (last.Date.addDays(-1).toString(Qt::ISODate) + "\n" + cursor).toUtf8());
        return Start();
    };
    CheckInVain(*startAfter(last.Cursor));
    ASSERT_EQ(Texts.size(), 1) << "nothing came after the last one";
    const auto next = startAfter("1");
    next->Check();
    Await([this] { return ShownCount == 2; });
    Click();
    EXPECT_EQ(Opened.After, "1");
}

TEST_F(AdditionsNoticeTest, TriesAgainLaterWhereNoticesAreRefused)
{
    IsTaken = false;
    const auto notice = Start();
    notice->Check();
    Await([this] { return Texts.size() == 1; });
    CheckInVain(*notice);
    EXPECT_EQ(Texts.size(), 1) << "not at once";
    EXPECT_EQ(ShownCount, 0);
    // The refused notice hasn't used up the day, so a newly started one can still show it.
    IsTaken = true;
    const auto next = Start();
    next->Check();
    Await([this] { return ShownCount == 1; });
}

TEST(CatalogAdditionsDateLabel, IsAsShortAsItIsClear)
{
    const auto label = [](const char* first, const char* last) {
        return CatalogAdditionsDateLabel({.FirstAt = DateTime::FromText(first), .LastAt = DateTime::FromText(last)});
    };
    // What both ends have in common is said once: the day, then the month. The year appears only
    // where the two differ, and an empty range gets a general wording.
    EXPECT_EQ(label("2026-03-09T08:00", "2026-03-09T23:00"), "3 月 9 日");
    EXPECT_EQ(label("2026-03-03", "2026-03-09"), "3 月 3–9 日");
    EXPECT_EQ(label("2026-02-28", "2026-03-09"), "2 月 28 日至3 月 9 日");
    EXPECT_EQ(label("2025-12-31", "2026-01-02"), "2025 年 12 月 31 日至2026 年 1 月 2 日");
    EXPECT_EQ(CatalogAdditionsDateLabel({}), "近 7 天");
}

}
}
