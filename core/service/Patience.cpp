#include "core/service/Patience.h"

#include "core/service/LibraryException.h"

#include <QStringList>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto FirstPause = 1s;
constexpr auto LongestPause = 60s;
constexpr auto LongestStandstill = 10min;

}

bool IsPassing(const Exception& failure)
{
    static const QStringList codes{"UPLOAD_UNCERTAIN",           "QUARK_UNCERTAIN",       "DOWNLOAD_TIMEOUT",
                                   "DOWNLOAD_CONNECTION_FAILED", "DOWNLOAD_URL_EXPIRED",  "DOWNLOAD_REJECTED",
                                   "QUARK_DOWNLOAD_FAILED",      "BAIDU_SHARE_INCOMPLETE"};
    if (const auto* refusal = dynamic_cast<const LibraryException*>(&failure))
        return refusal->ResponseStatus.value_or(0) >= 500 || codes.contains(refusal->Code);
    return failure.Kind() == ErrorKind::Network || failure.Kind() == ErrorKind::TimeOut;
}

void Patience::TellProgress()
{
    m_lastMove = m_time.Uptime();
    m_pause = {};
}

void Patience::TellProgress(qint64 position)
{
    if (position <= m_farthest)
        return;
    m_farthest = position;
    TellProgress();
}

void Patience::TellTurn()
{
    m_lastMove += std::max(0ms, m_time.Uptime() - m_nextTry);
}

std::optional<std::chrono::milliseconds> Patience::PauseAfter(const Exception& failure)
{
    if (!IsPassing(failure) || m_time.Uptime() - m_lastMove >= LongestStandstill)
        return {};
    m_pause = std::clamp<std::chrono::milliseconds>(2 * m_pause, FirstPause, LongestPause);
    m_nextTry = m_time.Uptime() + m_pause;
    return m_pause;
}

}
