/*
 * Checks that a copy of the process made by RunApart has no part in a lock: the lock stays taken
 * while its owner holds it, and is free once the owner lets go, even though the copy still runs.
 * Two marker files keep both sides in step.
 */
#include "platform/Processes.h"
#include "base/Files.h"
#include "platform/FileLock.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include <thread>

namespace Quillmere {

using namespace std::chrono_literals;

TEST(Processes, HaveCopiesThatNeitherKeepNorReleaseALock)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("lock"), begun = folder.filePath("begun"), done = folder.filePath("done");
    const auto wait = [](const QString& file) {
        // Gives up after 2000 pauses of 5 ms, at least ten seconds.
        for (int i = 0; i < 2000 && !QFile::exists(file); i++)
            std::this_thread::sleep_for(5ms);
    };
    const auto tryLock = [&] { return Failure([&] { FileLock other(path); }); };
    std::optional<FileLock> lock(path);
    RunApart([&] {
        ReplaceFile(begun, "");
        wait(done);
    });
    wait(begun);
    EXPECT_EQ(tryLock(), ErrorKind::InUse);
    lock.reset();
    EXPECT_EQ(tryLock(), std::nullopt) << "the copy still runs";
    ReplaceFile(done, "");
}

}
