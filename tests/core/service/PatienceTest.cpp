#include "core/service/Patience.h"
#include "core/service/LibraryException.h"
#include "tests/base/QuickClock.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {

class PatienceTest : public testing::Test
{
protected:
    /// Tries until the work succeeds with the given try, or patience ends.
    template <class Failure = Exception>
    int TriesUntil(int success, const Failure& failure = Failure(ErrorKind::Network, ""))
    {
        int tries = 0;
        try {
            Calm.Repeat(
                [&] {
                    if (++tries != success)
                        throw failure;
                },
                [this](const QString&) { Pauses++; }, {});
        } catch (const Exception&) {
            return -tries;
        }
        return tries;
    }

    QuickClock Time;
    Patience Calm{Time};
    int Pauses = 0;
};

TEST_F(PatienceTest, TriesAgainAfterGrowingPauses)
{
    EXPECT_EQ(TriesUntil(5), 5);
    EXPECT_EQ(Pauses, 4);
    EXPECT_EQ(Time.Uptime(), 1s + 2s + 4s + 8s);
}

TEST_F(PatienceTest, EndsAfterTenMinutesWithoutProgress)
{
    const int tries = TriesUntil(0);
    EXPECT_LT(tries, 0);
    EXPECT_GE(Time.Uptime(), 10min);
    EXPECT_LE(Time.Uptime(), 11min);
    EXPECT_EQ(TriesUntil(0), tries) << "as at first";
}

/// Some tries tell nothing of how far they are, for example when a folder is made.
TEST_F(PatienceTest, CountsTheTimeOfTriesThatHang)
{
    int tries = 0;
    const auto hang = [&] {
        tries++;
        Time.Wait(3min, {});
        throw Exception(ErrorKind::TimeOut, "");
    };
    EXPECT_THROW(Calm.Repeat(hang, [](const QString&) {}, {}), Exception);
    EXPECT_EQ(tries, 8);
}

/// Others have their turn between the tries, or the computer sleeps.
TEST_F(PatienceTest, CountsOnlyItsOwnTriesAndWhatIsNew)
{
    for (const bool goesOn : {false, true}) {
        Calm.TellProgress();
        int tries = 0;
        while (tries < 100 && Calm.PauseAfter(Exception(ErrorKind::Network, ""))) {
            tries++;
            Time.Wait(1h, {});
            for (int item = 0; item <= tries && goesOn; item++)
                Calm.TellProgress(item);
        }
        EXPECT_EQ(tries, goesOn ? 100 : 15);
    }
}

/// A proxy with a limit cuts each answer at the same place, if not to the byte. A line that breaks as soon as it is
/// there has its ten minutes.
TEST_F(PatienceTest, GivesUpOnWhatIsCutEachTimeAtTheSamePlace)
{
    for (const auto& [duration, expected] : {std::pair(40min, 4), {0min, 16}}) {
        int tries = 0;
        const auto download = [&] {
            Calm.TellProgress(0);
            Time.Wait(duration + 1s, {});
            Calm.TellProgress(1000);
            Calm.TellProgress(1000 + ++tries);
            throw Exception(ErrorKind::Network, "");
        };
        try {
            Calm.Repeat(download, [](const QString&) {}, {});
        } catch (const Exception& failure) {
            EXPECT_TRUE(failure.IsForUser());
        }
        EXPECT_EQ(tries, expected);
    }
}

TEST_F(PatienceTest, TakesRefusalsForAMinute)
{
    const LibraryException open("UPLOAD_UNCERTAIN", "");
    for (const int status : {200, 403, 404, 408, 429, 503}) {
        const auto start = Time.Uptime();
        EXPECT_LT(TriesUntil(0, open.Answered(status)), -5);
        const bool isPassing = status == 408 || status > 404;
        EXPECT_GE(Time.Uptime() - start, isPassing ? 10min : 1min) << status;
        EXPECT_LT(Time.Uptime() - start, isPassing ? 11min : 2min) << status;
    }
    Calm.TellProgress();
    for (int i = 0; i < 9; i++)
        ASSERT_TRUE(Calm.PauseAfter(open));
    EXPECT_TRUE(Calm.PauseAfter(open.Answered(404))) << "when a service starts again, it may know nothing at first";
}

TEST_F(PatienceTest, RepeatsOnlyWhatPasses)
{
    for (const auto& [status, tries] : {std::pair(503, 2), {429, 2}, {403, -1}}) {
        LibraryException refusal("", "");
        refusal.ResponseStatus = status;
        EXPECT_EQ(TriesUntil(2, refusal), tries) << status;
    }
    EXPECT_EQ(TriesUntil(2, Exception(ErrorKind::DiskFull, "")), -1);
    EXPECT_EQ(TriesUntil(2, Exception(ErrorKind::Cancelled, "")), -1);
}

}
