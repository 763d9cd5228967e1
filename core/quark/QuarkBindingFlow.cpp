/*
 * Translates between the Quark drive's authorisation requests and the steps of `LoginFlow`:
 * fetching a code, polling its status and cancelling it. Each request asks `m_session` anew for
 * the session.
 */
#include "core/quark/QuarkBindingFlow.h"

#include "core/quark/QuarkAccountRecords.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto LongestLife = 600s;

LoginPhase PhaseOf(const QString& status)
{
    if (status == "authorized")
        return LoginPhase::Authorized;
    if (status == "pending" || status == "starting" || status == "exchanging")
        return LoginPhase::Waiting;
    if (status == "denied" || status == "cancelled")
        return LoginPhase::Denied;
    // A status not known here counts as a service error, as does "uncertain", for which `Ask` adds
    // an explanation.
    return status == "expired" ? LoginPhase::Expired : LoginPhase::ServiceError;
}

}

LoginFlow::Code QuarkBindingFlow::Start() const
{
    const QuarkAuthorization start = m_drive->StartQuarkAuthorization(m_session(), {});
    // The life counts for a pending code; otherwise it is zero. A code that claims more than 600
    // seconds gets no picture.
    const std::chrono::seconds life(start.Status == "pending" ? start.ExpiresIn : 0);
    return {.FlowId = start.FlowId,
            .Png = life <= LongestLife ? ReadCode(start.QrPngBase64) : QByteArray(),
            .ExpiresIn = life,
            .Interval = std::clamp(std::chrono::seconds(start.Interval), 2s, 30s),
            .IsReady = start.Status != "starting"};
}

LoginFlow::Answer QuarkBindingFlow::Ask(const QString& flowId, std::stop_token stop)
{
    const QString status = m_drive->PollQuarkAuthorization(m_session(), flowId, stop).Status;
    return {.Phase = PhaseOf(status),
            .Detail = status == "uncertain" ? "授权结果尚未确认，请关闭弹窗后刷新账号状态，再决定是否重新授权。" : ""};
}

void QuarkBindingFlow::Cancel(const QString& flowId) const
{
    m_drive->QuarkCancel(m_session(), flowId, {});
}

}
