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

TEST_F(PatienceTest, CountsOnlyItsOwnTriesAndWhatIsNew)
{
    const Exception failure(ErrorKind::Network, "");
    Calm.TellProgress(500);
    for (int i = 0; i < 5; i++) {
        ASSERT_TRUE(Calm.PauseAfter(failure));
        Time.Wait(1h, {}); // in which others have their turn
        Calm.TellTurn();
        Calm.TellProgress(500);
    }
    Time.Wait(10min, {});
    EXPECT_FALSE(Calm.PauseAfter(failure));
    Calm.TellProgress(501);
    EXPECT_TRUE(Calm.PauseAfter(failure));
}

TEST_F(PatienceTest, HoldsNothingAgainstWhatMustComeAgain)
{
    const Exception cut(ErrorKind::Network, "");
    Calm.TellProgress(500);
    ASSERT_TRUE(Calm.PauseAfter(cut));
    for (int bytes = 0; bytes < 400; bytes += 20) { // from the start again, for twenty minutes
        Time.Wait(1min, {});
        Calm.TellProgress(bytes);
    }
    EXPECT_TRUE(Calm.PauseAfter(cut));
}

/// As by a proxy with a limit. A line that breaks as soon as it is there has its ten minutes.
TEST_F(PatienceTest, GivesUpOnWhatIsCutEachTimeAtTheSamePlace)
{
    for (const auto& [minutes, expected] : {std::pair(40, 4), {0, 16}}) {
        int tries = 0;
        const auto download = [&] {
            tries++;
            Calm.TellProgress(0);
            Time.Wait(std::chrono::minutes(minutes), {});
            Calm.TellProgress(100);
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
    for (int i = 0; i < 9; i++) { // when a service starts again, it may know nothing at first
        ASSERT_TRUE(Calm.PauseAfter(open));
        Time.Wait(1min, {});
    }
    EXPECT_TRUE(Calm.PauseAfter(open.Answered(404)));

    Calm.TellProgress();
    for (int i = 0; i < 5; i++) {
        EXPECT_TRUE(Calm.PauseAfter(open.Answered(404)));
        Time.Wait(1h, {}); // in which others have their turn
        Calm.TellTurn();
    }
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
