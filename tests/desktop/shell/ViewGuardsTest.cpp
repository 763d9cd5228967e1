/*
 * Checks three small guards for views: one against a selection that answers itself, one against
 * late answers, and one that keeps a search text per workspace. Each test has its own object and
 * needs no window.
 */
#include "desktop/shell/ViewGuards.h"

#include "base/Errors.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(SelectionCommit, TakesBackWhatCannotBeApplied)
{
    SelectionCommit commit;
    int applied = 0;
    // Taking the choice back chooses again, as a control does when its selection is set by code.
    // That inner Run must not apply anything, or the calls would never end. The count of 2 also
    // shows that the guard is released after a failure.
    const std::function<void()> choose = [&] {
        commit.Run(
            [&] {
                applied++;
                throw Exception(ErrorKind::Io, "full");
            },
            [&] { choose(); });
    };
    EXPECT_THROW(choose(), Exception);
    EXPECT_THROW(choose(), Exception);
    EXPECT_EQ(applied, 2);
}

TEST(StandardUpdatesRequestState, OnlyTheNewestRequestAnswersAndOnce)
{
    StandardUpdatesRequestState state;
    const int first = state.Begin();
    const int second = state.Begin();
    // The second Begin has outdated the first number, so neither its result nor its failure
    // counts, and loading goes on.
    EXPECT_FALSE(state.Complete(first, {.Total = 1}));
    EXPECT_FALSE(state.Fail(first));
    EXPECT_TRUE(state.IsLoading());
    EXPECT_TRUE(state.Complete(second, {.Total = 2}));
    EXPECT_FALSE(state.Fail(second));
    EXPECT_EQ(state.Result()->Total, 2);
    // The failure of a newer request also drops the result with Total 2.
    EXPECT_TRUE(state.Fail(state.Begin()));
    EXPECT_TRUE(state.Failed());
    EXPECT_FALSE(state.Result());
}

TEST(WorkspaceSearchState, EachWorkspaceKeepsItsText)
{
    // SwitchTo stores the given text for the workspace being left and returns that of the one
    // entered, beginning in workspace 0. Switching to the current one gives back the text just
    // passed, so "阀门 2" isn't replaced by the older "阀门".
    WorkspaceSearchState searches;
    EXPECT_EQ(searches.SwitchTo(1, "阀门"), "");
    EXPECT_EQ(searches.SwitchTo(0, "图纸"), "阀门");
    EXPECT_EQ(searches.SwitchTo(0, "阀门 2"), "阀门 2");
    EXPECT_EQ(searches.SwitchTo(1, "阀门"), "图纸");
}

}
}
