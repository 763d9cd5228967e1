/*
 * Checks in two tables how a download is put into words and what may be done with it. The first
 * reads the texts straight from a presentation; the second merges it with the capabilities of the
 * running task, then asks which actions remain and whether an update has to wait.
 */
#include "desktop/panels/DownloadPresentation.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

using enum DownloadPhase;

TEST(DownloadPresentation, TellsHowFarItIs)
{
    struct Case
    {
        DownloadPresentation Download;
        const char* Summary;
        const char* Amount;
        const char* Speed;
        const char* Retry;
    };
    // 125 of 1000 bytes are 12.5%, rounded up to 13%; 9 of 3 are held at 100%. A total of 0 is
    // known and differs from one that isn't set. Negative bytes count as 0, and a paused download
    // tells no speed even if it still has one.
    const Case cases[] = {
        {{}, "暂无下载任务", "0 B / 总量未知", "", "重试下载"},
        {{.Phase = Downloading, .Bytes = 125, .Total = 1000, .BytesPerSecond = 2048},
         "正在下载 · 13%",
         "125 B / 1000 B",
         "2 KB/s",
         "重试下载"},
        {{.Phase = Downloading, .Bytes = 9, .Total = 3}, "正在下载 · 100%", "9 B / 3 B", "", "重试下载"},
        {{.Phase = Downloading, .Bytes = 9}, "正在下载", "9 B / 总量未知", "", "重试下载"},
        {{.Phase = Paused, .Bytes = -1, .Total = 0, .BytesPerSecond = 9}, "已暂停", "0 B / 0 B", "", "继续下载"},
        {{.Phase = Canceled}, "已取消", "0 B / 总量未知", "", "重新下载"},
    };
    for (const Case& one : cases) {
        EXPECT_EQ(one.Download.Summary(), one.Summary);
        EXPECT_EQ(one.Download.Amount(), one.Amount);
        EXPECT_EQ(one.Download.Speed(), one.Speed);
        EXPECT_EQ(one.Download.RetryText(), one.Retry);
    }
}

TEST(DownloadPresentation, AllowsWhatFits)
{
    struct Case
    {
        DownloadPresentation Download;
        DownloadCapabilities State;
        const char* Allowed;
        bool BlocksUpdate;
    };
    const DownloadCapabilities running{.IsRunning = true, .IsPausable = true}, waiting{.HasRetry = true};
    // A cloud download can be paused only if it may be resumed, and one that is already pausing
    // takes neither another pause nor a cancel. A failed download holds up an update even with no
    // action left. A retry that is still there does so for a completed download, but not for a
    // canceled one.
    const Case cases[] = {
        {{}, {}, "", false},
        {{.Phase = Downloading}, running, "pause cancel ", true},
        {{.Phase = Downloading, .Cloud = true}, running, "cancel ", true},
        {{.Phase = Downloading, .Cloud = true, .ResumeAllowed = true}, running, "pause cancel ", true},
        {{.Phase = Downloading}, {.IsRunning = true, .IsPausable = true, .IsPausing = true}, "", true},
        {{.Phase = Paused}, waiting, "cancel retry ", true},
        {{.Phase = Failed}, {}, "", true},
        {{.Phase = Canceled}, waiting, "retry ", false},
        {{.Phase = Completed}, {.HasSavedFile = true}, "open ", false},
        {{.Phase = Completed}, waiting, "retry ", true},
    };
    for (const Case& one : cases) {
        const DownloadPresentation shown = one.Download.WithCapabilities(one.State);
        // The order of the words is fixed here, and each ends with a space, so the expected
        // strings need both.
        const std::string allowed = std::string(shown.CanPause ? "pause " : "") + (shown.CanCancel ? "cancel " : "") +
                                    (shown.CanRetry ? "retry " : "") + (shown.CanOpen ? "open " : "");
        EXPECT_EQ(allowed, one.Allowed);
        EXPECT_EQ(shown.BlocksUpdate(one.State.IsRunning, one.State.HasRetry), one.BlocksUpdate) << one.Allowed;
    }
}

}
}
