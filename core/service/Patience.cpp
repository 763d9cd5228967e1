#include "core/service/Patience.h"

#include "core/service/LibraryException.h"

#include <QStringList>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto FirstPause = 1s;
constexpr auto LongestPause = 60s;

bool IsPassing(int status)
{
    return status >= 500 || status == 408 || status == 429;
}

}

bool IsPassing(const Exception& failure)
{
    static const QStringList codes{
        "UPLOAD_UNCERTAIN",           "QUARK_UNCERTAIN",        "DOWNLOAD_TIMEOUT",
        "DOWNLOAD_CONNECTION_FAILED", "DOWNLOAD_URL_EXPIRED",   "DOWNLOAD_REJECTED",
        "QUARK_DOWNLOAD_FAILED",      "BAIDU_SHARE_INCOMPLETE", "SUBMISSION_UPLOAD_UNAVAILABLE",
        "SUBMISSION_UNAVAILABLE"};
    if (const auto* refusal = dynamic_cast<const LibraryException*>(&failure))
        return IsPassing(refusal->ResponseStatus.value_or(0)) || codes.contains(refusal->Code);
    return failure.Kind() == ErrorKind::Network || failure.Kind() == ErrorKind::TimeOut;
}

void Patience::TellProgress()
{
    m_failing.reset();
    m_pause = {};
}

void Patience::TellProgress(qint64 position)
{
    TellTurn();
    if (position <= m_farthest)
        return;
    m_farthest = position;
    TellProgress();
}

void Patience::TellTurn()
{
    const auto now = m_time->Uptime();
    if (m_failing)
        *m_failing += std::max(0ms, now - m_due);
    m_due = now;
}

std::optional<std::chrono::milliseconds> Patience::PauseAfter(const Exception& failure)
{
    const auto now = m_time->Uptime();
    m_failing = m_failing.value_or(now);
    if (!IsPassing(failure) || now - *m_failing >= m_limit)
        return {};
    m_pause = std::clamp<std::chrono::milliseconds>(2 * m_pause, FirstPause, LongestPause);
    m_due = now + m_pause;
    return m_pause;
}

}
