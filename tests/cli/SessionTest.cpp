/*
 * Checks how the session is kept on disk for later commands. Saving and clearing take a lock file,
 * so two programs can't change the session at once, while loading works without it. Clearing names
 * the session that it means, so a late sign-out can't remove a newer sign-in. Damaged files are
 * reported as errors, not as a missing session.
 */
#include "base/Files.h"
#include "cli/CliException.h"
#include "platform/FileLock.h"
#include "tests/cli/CliFixture.h"

#include <QDir>

#include <thread>

namespace Quillmere {

namespace {

template <class Action>
QString CodeOf(Action action)
{
    try {
        action();
    } catch (const CliException& error) {
        return error.Code;
    }
    return {};
}

}

TEST_F(CliFixture, KeepsOneSessionForThisUser)
{
    EXPECT_TRUE(Session.Load().isNull());
    // Looking for a session must not create anything, not even the folder.
    EXPECT_EQ(QDir(Home.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList());
    Session.Save("first");
    Session.Save("token 令牌");
    EXPECT_EQ(Session.Load(), "token 令牌");
    const QDir folder(Home.filePath("Cli"));
    EXPECT_EQ(folder.entryList(QDir::Files | QDir::Hidden), QStringList({"session.dat", "session.lock"}));
    // The session must not be readable in the file as plain text.
    EXPECT_FALSE(ReadFile(folder.filePath("session.dat")).contains("token"));

    Session.ClearIfCurrent("first");
    EXPECT_EQ(Session.Load(), "token 令牌");
    Session.ClearIfCurrent("token 令牌");
    EXPECT_TRUE(Session.Load().isNull());
}

TEST_F(CliFixture, WaitsForAnotherSignIn)
{
    Session.Save("old");
    auto other = std::make_unique<FileLock>(Home.filePath("Cli/session.lock"));
    // Declared after `other`, so the thread is joined before the lock's pointer goes away. Saving
    // must outwait the 50 ms.
    const std::jthread ending([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        other.reset();
    });
    Session.Save("new");
    EXPECT_EQ(Session.Load(), "new");
}

TEST_F(CliFixture, RefusesSessionsThatAreInUseOrDamaged)
{
    Session.Save("old");
    const QString file = Home.filePath("Cli/session.dat");
    {
        const FileLock other(Home.filePath("Cli/session.lock"));
        // This lock isn't released within the block, so the wait must end with an error.
        EXPECT_EQ(CodeOf([&] { Session.Save("new"); }), "SESSION_STORAGE_ERROR");
        EXPECT_EQ(CodeOf([&] { Session.ClearIfCurrent("old"); }), "SESSION_STORAGE_ERROR");
        EXPECT_EQ(Session.Load(), "old");
    }
    // Empty, too short, and one byte more than 64 KiB.
    for (const QByteArray& damaged : {QByteArray(""), QByteArray("x"), QByteArray(65'537, 'x')}) {
        ReplaceFile(file, damaged);
        EXPECT_EQ(CodeOf([&] { Session.Load(); }), "SESSION_STORAGE_ERROR") << damaged.size();
    }
    EXPECT_EQ(Run("auth whoami"), 3);
    EXPECT_EQ(Error().Code, "SESSION_STORAGE_ERROR");
    // Signing in again must repair a damaged file.
    Session.Save("new");
    EXPECT_EQ(Session.Load(), "new");
}

}
