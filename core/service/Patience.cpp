#include "core/service/Patience.h"

#include "core/service/LibraryException.h"

#include <QStringList>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto FirstPause = 1s;
constexpr auto LongestPause = 60s;
constexpr auto LongestRefusal = 1min;
constexpr int MostCuts = 3;

bool IsPassing(int status)
{
    return status >= 500 || status == 408 || status == 429;
}

/// By which the other side has answered; 0 when nothing came of it.
int StatusOf(const Exception& failure)
{
    const auto* refusal = dynamic_cast<const LibraryException*>(&failure);
    return refusal ? refusal->ResponseStatus.value_or(refusal->AnswerStatus.value_or(0)) : 0;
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
        return IsPassing(StatusOf(failure)) || codes.contains(refusal->Code);
    return failure.Kind() == ErrorKind::Network || failure.Kind() == ErrorKind::TimeOut;
}

QString WaitingAfter(const Exception& failure)
{
    return StatusOf(failure) == 0 ? "网络暂不可用，正在重试…" : "服务器暂未完成请求，正在重试…";
}

void Patience::TellProgress()
{
    m_failing.reset();
    m_refused.reset();
    m_pause = {};
    m_cuts = 0;
    m_hasMoved = false;
}

void Patience::TellProgress(qint64 position)
{
    if (m_cuts < MostCuts - 1)
        Excuse();
    m_hasMoved |= position > std::exchange(m_position, position);
    if (position <= m_farthest)
        return;
    m_farthest = position;
    TellProgress();
}

void Patience::TellTurn()
{
    const auto late = Excuse();
    if (m_refused)
        *m_refused += late;
    m_hasMoved = false;
}

/// Whatever has passed since the last sign of life. Returns how much that is.
std::chrono::milliseconds Patience::Excuse()
{
    const auto now = m_time->Uptime();
    const auto late = std::max(0ms, now - std::exchange(m_due, now));
    if (m_failing)
        *m_failing += late;
    return late;
}

std::optional<std::chrono::milliseconds> Patience::PauseAfter(const Exception& failure)
{
    const auto now = m_time->Uptime();
    const int status = StatusOf(failure);
    const bool isRefused = status != 0 && !IsPassing(status);
    m_cuts += m_hasMoved;
    m_failing = m_failing.value_or(now);
    m_refused = isRefused ? std::optional(m_refused.value_or(now)) : std::nullopt;
    const bool isOver = now - *m_failing >= m_limit || (m_refused && now - *m_refused >= LongestRefusal);
    if (!IsPassing(failure) || isOver)
        return {};
    m_pause = std::clamp<std::chrono::milliseconds>(2 * m_pause, FirstPause, LongestPause);
    m_due = now + m_pause;
    return m_pause;
}

void Patience::GiveUp(const Exception& failure) const
{
    const bool isLost = IsPassing(failure) && StatusOf(failure) == 0;
    if (isLost && m_hasMoved && m_cuts >= MostCuts)
        throw Exception::ForUser(ErrorKind::Network,
                                 "多次重试后，连接仍在传完之前中断，可能是网络或代理限制了大文件。请更换网络后重试。");
    throw;
}

}
