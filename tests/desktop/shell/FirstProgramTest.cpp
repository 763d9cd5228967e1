/*
 * Two objects over the same folder stand for two runs of the program: the second becomes the first
 * only when the earlier one is destroyed, and asking in between changes nothing for either.
 */
#include "desktop/shell/FirstProgram.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(FirstProgramTest, IsFollowedByTheNextOnceItHasEnded)
{
    const QTemporaryDir folder;
    std::optional<FirstProgram> first(folder.path());
    FirstProgram second(folder.path());
    EXPECT_TRUE(first->IsThis());
    EXPECT_FALSE(second.IsThis());
    EXPECT_TRUE(first->IsThis());
    first.reset();
    EXPECT_TRUE(second.IsThis());
}

}
}
