/*
 * Publishes releases one after another into one temporary folder and checks that neither a lower
 * sequence nor other content under the same sequence replaces the feed.
 */
#include "tests/base/Failure.h"
#include "tests/updates/TestInstallation.h"

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Release, NeverTakesTheFeedFromALaterOne)
{
    const QTemporaryDir folder;
    const auto publish = [&](qint64 sequence, const QByteArray& script = "#!/bin/sh\n") {
        return Failure([&] { MakeRelease(sequence, script).Publish(folder.path()); });
    };
    EXPECT_EQ(publish(8), std::nullopt);
    EXPECT_EQ(publish(3), ErrorKind::Argument);
    EXPECT_EQ(publish(8), std::nullopt) << "the same again, before its feed ends";
    EXPECT_EQ(publish(8, "other programs"), ErrorKind::Argument);
    ReplaceFile(folder.filePath("updates/stable/linux-x64/latest.json"), "damaged");
    // Once the feed is unreadable, its 8 no longer bars 3.
    EXPECT_EQ(publish(3), std::nullopt);
}

}
