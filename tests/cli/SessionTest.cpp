#include "base/Files.h"
#include "cli/CliException.h"
#include "platform/FileLock.h"
#include "tests/cli/CliFixture.h"

#include <QDir>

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
    EXPECT_EQ(QDir(Home.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), QStringList());
    Session.Save("first");
    Session.Save("token 令牌");
    EXPECT_EQ(Session.Load(), "token 令牌");
    const QDir folder(Home.filePath("Cli"));
    EXPECT_EQ(folder.entryList(QDir::Files | QDir::Hidden), QStringList({"session.dat", "session.lock"}));
    EXPECT_FALSE(ReadFile(folder.filePath("session.dat")).contains("token"));

    Session.ClearIfCurrent("first");
    EXPECT_EQ(Session.Load(), "token 令牌");
    Session.ClearIfCurrent("token 令牌");
    EXPECT_TRUE(Session.Load().isNull());
}

TEST_F(CliFixture, RefusesSessionsThatAreInUseOrDamaged)
{
    Session.Save("old");
    const QString file = Home.filePath("Cli/session.dat");
    {
        const FileLock other(Home.filePath("Cli/session.lock"));
        EXPECT_EQ(CodeOf([&] { Session.Save("new"); }), "SESSION_STORAGE_ERROR");
        EXPECT_EQ(CodeOf([&] { Session.ClearIfCurrent("old"); }), "SESSION_STORAGE_ERROR");
        EXPECT_EQ(Session.Load(), "old");
    }
    for (const QByteArray& damaged : {QByteArray(""), QByteArray("x"), QByteArray(65'537, 'x')}) {
        ReplaceFile(file, damaged);
        EXPECT_EQ(CodeOf([&] { Session.Load(); }), "SESSION_STORAGE_ERROR") << damaged.size();
    }
    EXPECT_EQ(Run("auth whoami"), 3);
    EXPECT_EQ(Error().Code, "SESSION_STORAGE_ERROR");
    Session.Save("new");
    EXPECT_EQ(Session.Load(), "new");
}

}
