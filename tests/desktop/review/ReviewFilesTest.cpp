/*
 * Checks that publishing a review file on a full disk reports failure and leaves the file's
 * earlier content whole, so that readers never lose it.
 */
#include "desktop/review/ReviewFiles.h"

#include "base/Files.h"
#include "tests/base/FullDisk.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(ReviewFiles, KeepTheOldContentWhenTheNewOneDoesNotFit)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.json");
    ReviewFiles::Publish(path, "one");
    {
        const FullDisk disk;
        EXPECT_FALSE(ReviewFiles::TryPublish(path, "two"));
    }
    EXPECT_EQ(ReadFile(path), "one");
}

}
