/*
 * Checks how a place in the drive is put together from what lists and pages tell, and how it is
 * left again by going up, back or to a folder on the path.
 */
#include "desktop/views/cloud/CloudNavigationState.h"

#include <QStringList>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

QString PathOf(const CloudNavigationState& place)
{
    QStringList names;
    // A folder with a null Id stands for a stretch of the path that isn't known yet.
    for (const CloudLocation& folder : place.Path())
        names += folder.Id.isNull() ? "?" : folder.Name;
    return names.join('/');
}

TEST(CloudNavigationState, KnowsThePathAsFarAsTheDriveHasToldIt)
{
    CloudNavigationState place;
    EXPECT_EQ(PathOf(place), "我的网盘");
    EXPECT_FALSE(place.Up());

    place.ObserveDirectChildren({"a"});
    EXPECT_TRUE(place.Enter("a", "甲", true));
    EXPECT_EQ(PathOf(place), "我的网盘/甲") << "it was found here";
    EXPECT_TRUE(place.Enter("c", "丙", false));
    EXPECT_EQ(PathOf(place), "我的网盘/?/丙") << "a search found it somewhere below";
    EXPECT_FALSE(place.Up());
    place.ObserveName("b", "乙");
    place.ObservePage("b");
    EXPECT_EQ(PathOf(place), "我的网盘/?/乙/丙");

    EXPECT_TRUE(place.Up());
    EXPECT_TRUE(place.Jump("root"));
    EXPECT_FALSE(place.Jump("c")) << "not on the path";
    // The places visited are the top, 甲, 丙, 乙 and the top again. Three steps back therefore lead
    // over 乙 and 丙 to 甲; the refused moves have left no trace.
    EXPECT_TRUE(place.Back() && place.Back() && place.Back());
    EXPECT_EQ(PathOf(place), "我的网盘/甲");
    EXPECT_TRUE(place.Back());
    EXPECT_FALSE(place.Back());
}

TEST(CloudNavigationState, SurvivesFoldersThatLieInOneAnother)
{
    CloudNavigationState place;
    place.Enter("a", "甲", false);
    place.ObservePage("b");
    place.Enter("b", "乙", false);
    place.ObservePage("a");
    EXPECT_EQ(PathOf(place), "我的网盘/?/乙");
    place.ObservePage("b");
    EXPECT_EQ(place.ParentId(), QString()) << "none lies in itself";
}

}
}
