/*
 * Checks the paging of a document list and the gate that lets only its newest request count. A
 * feed hands out one request at a time through NextPage and expects it back through Take or Fail.
 * Reset starts a new query and stops the request under way, after which the late result has no
 * effect.
 */
#include "core/service/IncrementalDocumentFeed.h"

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

// The total is what the service claims and needn't match the number of ids, which may also repeat.
DocumentPage PageOf(std::initializer_list<quint32> ids, int total)
{
    std::vector<DocumentSummary> items;
    for (const quint32 id : ids)
        items.push_back({.Id = QUuid(id, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0)});
    return {.Items = items, .Total = total};
}

}

TEST(RequestGate, LetsTheNewestRequestWin)
{
    RequestGate gate;
    const RequestGate::Request first = gate.Begin();
    bool wasCurrent = true;
    // The callback runs inside the second Begin, while the first request is being stopped. The
    // gate must already have moved on by then, or this would still see the first one as current.
    const std::stop_callback onStop(first.Stop, [&] { wasCurrent = gate.IsCurrent(first.Generation); });
    const RequestGate::Request second = gate.Begin();
    EXPECT_TRUE(first.Stop.stop_requested());
    EXPECT_FALSE(wasCurrent);
    EXPECT_FALSE(second.Stop.stop_requested());
    EXPECT_TRUE(gate.IsCurrent(second.Generation));
    gate.Dispose();
    EXPECT_TRUE(second.Stop.stop_requested());
}

TEST(IncrementalDocumentFeed, GrowsWithoutRepetitionsUntilTheLastPage)
{
    IncrementalDocumentFeed feed;
    EXPECT_FALSE(feed.NextPage());

    // The given page is ignored, as a feed starts at page 1.
    feed.Reset({.Text = "a", .Page = 7, .PageSize = 2});
    auto request = feed.NextPage();
    EXPECT_EQ(request->Query, (SearchQuery{.Text = "a", .Page = 1, .PageSize = 2}));
    // No second request is handed out while the first is open.
    EXPECT_FALSE(feed.NextPage());
    EXPECT_TRUE(feed.Take(*request, PageOf({1, 2}, 5)));

    // A failure leaves the page count as it was, so page 2 is asked for until it arrives.
    request = feed.NextPage();
    feed.Fail(*request, std::make_exception_ptr(1));
    EXPECT_TRUE(feed.Error());
    request = feed.NextPage();
    // A default page isn't accepted and counts as a failure.
    EXPECT_FALSE(feed.Take(*request, DocumentPage()));
    EXPECT_TRUE(feed.Error());
    request = feed.NextPage();
    EXPECT_FALSE(feed.Error());
    EXPECT_EQ(request->Query.Page, 2);
    // Document 2 is known from page 1 and 3 comes twice, so just one is added.
    const auto added = feed.Take(*request, PageOf({2, 3, 3}, 5));
    EXPECT_TRUE(added && List(*added) == PageOf({3}, 5).Items);
    EXPECT_TRUE(feed.HasMore());

    // Three pages of 2 cover the new total of 6, so the feed ends although repetitions left it
    // only four documents.
    EXPECT_TRUE(feed.Take(*feed.NextPage(), PageOf({4}, 6)));
    EXPECT_FALSE(feed.HasMore());
    EXPECT_FALSE(feed.NextPage());
}

TEST(IncrementalDocumentFeed, DropsWhatAnEarlierQueryBrings)
{
    IncrementalDocumentFeed feed;
    feed.Reset({.PageSize = 250});
    const auto late = feed.NextPage();
    EXPECT_EQ(late->Query.PageSize, 100);
    feed.Reset({});
    EXPECT_TRUE(late->Request.Stop.stop_requested());
    const auto current = feed.NextPage();
    // The late page is dropped, and the late failure neither ends the loading of the current
    // request nor shows as its error.
    EXPECT_FALSE(feed.Take(*late, PageOf({1}, 1)));
    feed.Fail(*late, std::make_exception_ptr(1));
    EXPECT_TRUE(feed.IsLoading());
    EXPECT_FALSE(feed.Error());
    // An empty page ends the list even though 90 were promised, or the feed would go on asking.
    EXPECT_TRUE(feed.Take(*current, PageOf({}, 90)));
    EXPECT_FALSE(feed.HasMore());
    feed.Clear();
    EXPECT_EQ(feed.Page(), 0);
}

}
