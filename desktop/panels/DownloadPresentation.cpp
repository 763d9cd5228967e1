/*
 * Turns the raw state of a download into a percentage, display texts and the actions on offer.
 * Nothing here changes a presentation in place: the texts are computed from the fields at each
 * call, and WithCapabilities returns a copy with the Can flags filled in. Those flags are false
 * until then.
 */
#include "desktop/panels/DownloadPresentation.h"

#include "core/service/Display.h"

#include <QFileInfo>

#include <algorithm>
#include <cmath>

namespace Quillmere {

using enum DownloadPhase;

std::optional<int> DownloadPresentation::Percent() const
{
    if (Phase == Completed)
        return 100;
    // Also keeps a total of zero out of the division below.
    if (Total.value_or(0) <= 0)
        return {};
    // 1 of 3 bytes gives 33. More bytes than the total stay at 100, and 996 of 1000 already round
    // up to 100 before the phase is Completed.
    return int(std::round(std::clamp(100.0 * double(Bytes) / double(*Total), 0.0, 100.0)));
}

QString DownloadPresentation::StateText() const
{
    switch (Phase) {
    case Empty: return "暂无下载任务";
    case Preparing: return "正在准备";
    case Downloading: return "正在下载";
    case Paused: return "已暂停";
    case Failed: return "下载失败";
    case Canceled: return "已取消";
    case Completed: return "下载完成";
    }
    return {};
}

QString DownloadPresentation::StateWithPercent(std::initializer_list<DownloadPhase> phases) const
{
    const std::optional<int> percent = Percent();
    const bool isTold = percent && std::ranges::find(phases, Phase) != phases.end();
    return isTold ? StateText() + " · " + QString::number(*percent) + "%" : StateText();
}

QString DownloadPresentation::Amount() const
{
    // Zero counts as a known total here, while Percent has no answer for it.
    const bool isTotalKnown = Total.value_or(-1) >= 0;
    return Display::Size(std::max<qint64>(Bytes, 0)) + " / " + (isTotalKnown ? Display::Size(Total) : "总量未知");
}

QString DownloadPresentation::Speed() const
{
    const bool isTold = Phase == Downloading && BytesPerSecond.value_or(0) >= 1;
    return isTold ? Display::Size(BytesPerSecond) + "/s" : "";
}

QString DownloadPresentation::RetryText() const
{
    return Phase == Paused ? "继续下载" : Phase == Canceled ? "重新下载" : "重试下载";
}

DownloadPresentation DownloadPresentation::WithCapabilities(const DownloadCapabilities& capabilities) const
{
    const bool isRunning = capabilities.IsRunning;
    const bool isStopping = capabilities.IsPausing || capabilities.IsCanceling;
    const bool isInterrupted = Phase == Paused || Phase == Failed;
    DownloadPresentation result = *this;
    // Only a cloud download needs ResumeAllowed to be paused; for others the flag has no effect.
    result.CanPause = isRunning && capabilities.IsPausable && !isStopping && (!Cloud || ResumeAllowed);
    // Once nothing runs, canceling means giving up a paused or failed download that could still be
    // retried.
    result.CanCancel = isRunning ? !isStopping : isInterrupted && capabilities.HasRetry;
    result.CanRetry = !isRunning && capabilities.HasRetry;
    result.CanOpen = !isRunning && Phase == Completed && capabilities.HasSavedFile;
    return result;
}

bool DownloadPresentation::BlocksUpdate(bool isRunning, bool hasRetry) const
{
    // Relies on the order of the enum: Preparing, Downloading, Paused and Failed lie side by side.
    // A phase inserted between them would count as open, too.
    const bool isOpen = Phase >= Preparing && Phase <= Failed;
    return isRunning || isOpen || (hasRetry && Phase != Canceled);
}

QString DownloadPresentation::SavedLocation(const QString& path)
{
    return "已保存到 " + QFileInfo(path).absolutePath();
}

DownloadPhase DownloadPresentation::InterruptedPhase(bool isCanceled, bool isPaused)
{
    // Cancel wins when both flags are set.
    return isCanceled ? Canceled : isPaused ? Paused : Failed;
}

}
