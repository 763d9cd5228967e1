/*
 * Turns failures into a budget: pauses, refusals and time without progress are added to m_spent,
 * and the work ends when that reaches m_limit. Progress sets the budget back to zero. Repeat
 * drives it, calling PauseAfter for each failure and GiveUp when no pause comes back.
 */
#include "core/service/Patience.h"

#include "core/service/LibraryException.h"

#include <QStringList>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto FirstPause = 1s;
constexpr auto LongestPause = 60s;
constexpr int MostRefusals = 7; // with their pauses, a minute
constexpr int MostRepeats = 3;  // of what takes ten minutes or more

bool IsPassing(int status)
{
    return status >= 500 || status == 408 || status == 429;
}

/// The HTTP status with which the other side has answered; 0 when there is none.
int StatusOf(const Exception& failure)
{
    const auto* refusal = dynamic_cast<const LibraryException*>(&failure);
    return refusal ? refusal->ResponseStatus.value_or(refusal->AnswerStatus.value_or(0)) : 0;
}

}

bool IsPassing(const Exception& failure)
{
    // A LibraryException has the kind Service, so the test by kind below can't recognize these;
    // their codes must be listed.
    static const QStringList codes{
        "UPLOAD_UNCERTAIN",           "QUARK_UNCERTAIN",        "DOWNLOAD_TIMEOUT",
        "DOWNLOAD_CONNECTION_FAILED", "DOWNLOAD_URL_EXPIRED",   "DOWNLOAD_REJECTED",
        "QUARK_DOWNLOAD_FAILED",      "BAIDU_SHARE_INCOMPLETE", "SUBMISSION_UPLOAD_UNAVAILABLE",
        "SUBMISSION_UNAVAILABLE"};
    if (const auto* refusal = dynamic_cast<const LibraryException*>(&failure))
        return IsPassing(StatusOf(failure)) || codes.contains(refusal->Code);
    return failure.Kind() == ErrorKind::Network || failure.Kind() == ErrorKind::TimeOut;
}

QString WaitingAfter(const Exception& failure)
{
    return StatusOf(failure) == 0 ? "网络暂不可用，正在重试…" : "服务器暂未完成请求，正在重试…";
}

void Patience::TellProgress()
{
    m_spent = m_pause = {};
    m_since = m_time->Uptime();
}

void Patience::TellProgress(qint64 position)
{
    const auto now = m_time->Uptime();
    if (!m_since)
        m_since = m_again = now;
    if (position <= m_farthest)
        m_again = now;
    else if (now - m_again >= (m_again - *m_since) / 20)
        TellProgress();
    m_farthest = std::max(m_farthest, position);
}

std::optional<std::chrono::milliseconds> Patience::PauseAfter(const Exception& failure)
{
    const int status = StatusOf(failure);
    if (status != 0 && !IsPassing(status))
        m_spent += m_limit / MostRefusals;
    if (m_since)
        m_spent += std::min(m_time->Uptime() - *m_since, m_limit) / MostRepeats;
    if (!IsPassing(failure) || m_spent >= m_limit)
        return {};
    m_pause = std::clamp<std::chrono::milliseconds>(2 * m_pause, FirstPause, LongestPause);
    m_spent += m_pause;
    m_since.reset();
    return m_pause;
}

void Patience::GiveUp(const Exception& failure) const
{
    const bool isLost = IsPassing(failure) && StatusOf(failure) == 0;
    // m_since is still set here, since PauseAfter clears it only when it returns a pause.
    const bool hasBroughtAgain = m_again > *m_since;
    if (isLost && hasBroughtAgain && m_limit > 0ms)
        throw Exception::ForUser(ErrorKind::Network,
                                 "多次重试后，连接仍在传完之前中断，可能是网络或代理限制了大文件。请更换网络后重试。");
    // Rethrows the exception being handled, so its real type and members survive.
    throw;
}

}
