/*
 * Checks the notes that keep a command from being sent twice, even by another program or after a
 * restart. Keep claims a subject for a user and fails while another command holds it, Renew marks
 * it as sent again, and Settle or Abandon frees it. The notes live in files, so two instances over
 * the same folder must see the same state. A test clock decides how old a note is.
 */
#include "core/local/PendingCommands.h"

#include "base/Files.h"
#include "tests/base/Failure.h"
#include "tests/core/ServiceFixture.h"

#include <QDir>
#include <QTemporaryDir>

#include <atomic>
#include <thread>

namespace Quillmere {

using namespace std::chrono_literals;

class PendingCommandsTest : public testing::Test
{
protected:
    // Each call draws a new request id, so two commands for the same user and subject are still
    // different ones.
    static PendingCommand Command(const QString& user, const QString& subject)
    {
        return {.User = user, .Subject = subject, .RequestId = QUuid::createUuid()};
    }

    const QTemporaryDir Folder;
    const TestClock Time;
    // Folder and Time are declared first because this member is built from them.
    const PendingCommands Commands{Folder.filePath("数据"), Time};
};

TEST_F(PendingCommandsTest, OutliveTheirSenderAndStayOneForEachSubject)
{
    const PendingCommand first = Command("a", "membership:monthly");
    ASSERT_TRUE(Commands.Keep(first));
    const PendingCommands others(Folder.filePath("数据"), Time); // of another program
    EXPECT_EQ(others.Find("a", "membership:monthly")->RequestId, first.RequestId);
    EXPECT_EQ(others.Find("a", "membership:monthly")->SentAt, Time.Now());
    EXPECT_FALSE(others.Keep(Command("a", "membership:monthly")));
    EXPECT_TRUE(others.Keep(Command("b", "membership:monthly")));
    EXPECT_TRUE(others.Keep(Command("a", "membership:yearly")));

    others.Settle(Command("a", "membership:monthly"));
    EXPECT_TRUE(Commands.Renew(first)) << "that was about another command";
    others.Settle(first);
    EXPECT_FALSE(Commands.Renew(first));
    EXPECT_FALSE(Commands.Find("a", "membership:monthly"));
    EXPECT_TRUE(Commands.Keep(Command("a", "membership:monthly")));
}

TEST_F(PendingCommandsTest, AreAbandonedOnlyAsTheyWereFound)
{
    const PendingCommand command = Command("a", "x");
    Commands.Keep(command);
    // This copy holds the time of the first sending. Renew moves the kept time on by a minute, so
    // the copy no longer matches and can't be abandoned, while a fresh one can.
    const auto found = Commands.Find("a", "x");
    Time.Time = Time.Time + 1min;
    Commands.Renew(command);
    EXPECT_FALSE(Commands.Abandon(*found)) << "it is on its way again";
    EXPECT_TRUE(Commands.Abandon(*Commands.Find("a", "x")));
    EXPECT_FALSE(Commands.Find("a", "x"));
}

/// Whoever pays again for what may be on its way pays twice.
TEST_F(PendingCommandsTest, StandInTheWayForADayWhenTheyAreDamaged)
{
    Commands.Keep(Command("a", "x"));
    const QDir folder(Folder.filePath("数据/commands"));
    ReplaceFile(folder.filePath(folder.entryList({"*.json"})[0]), "");
    // The emptied file tells no time of sending, so its age must come from the file itself, which
    // the system's clock has stamped. The test clock has to start from there for the 25 hours to
    // count.
    Time.Time = SystemClock.Now();
    EXPECT_FALSE(Commands.Find("a", "x"));
    EXPECT_FALSE(Commands.Keep(Command("a", "x")));
    Time.Time = Time.Time + 25h;
    EXPECT_TRUE(Commands.Keep(Command("a", "x")));
}

TEST_F(PendingCommandsTest, RefuseWhatTheyCannotKeep)
{
    // A file now lies where the folder should be, so nothing can be written below it. Keep must
    // throw then, since a mere false would mean that another command is on its way.
    ReplaceFile(Folder.filePath("数据"), "no folder");
    EXPECT_TRUE(IsFileError(*Failure([&] { Commands.Keep(Command("a", "x")); })));
}

TEST_F(PendingCommandsTest, LetOneOfManySendersThrough)
{
    for (int round = 0; round < 20; round++) {
        std::atomic<int> kept = 0;
        {
            // The threads are joined when this block ends, so the count is final when it is
            // compared.
            std::vector<std::jthread> senders;
            for (int i = 0; i < 4; i++)
                senders.emplace_back([&] { kept += Commands.Keep(Command("a", "x")); });
        }
        EXPECT_EQ(kept, 1);
        // Without this the next round would find the subject taken, and no sender would get
        // through.
        Commands.Settle(*Commands.Find("a", "x"));
    }
}

}
