/*
 * Signs in with a Baidu drive or binds one to an account, depending on whether a session was
 * given. `Start` fetches the code to scan, `Ask` turns each poll into a phase and keeps the poll
 * that succeeded, and `Cancel` ends the flow on the same side. `IsPassing` tells which errors
 * count as temporary.
 */
#include "core/baidu/BaiduLoginFlow.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// A success without its token, or an `authorized` without a user, falls through to `ServiceError`,
// as does an unknown status.
LoginPhase PhaseOf(const LoginPoll& poll)
{
    const QString& status = poll.Status;
    const bool isSignedIn = status == "authorized" && !poll.SessionToken.isEmpty() && poll.User;
    if (isSignedIn || (status == "migration_required" && !poll.MigrationToken.isEmpty()))
        return LoginPhase::Authorized;
    if (status == "pending")
        return LoginPhase::Waiting;
    if (status == "denied")
        return LoginPhase::Denied;
    return status == "expired" || status == "consumed" ? LoginPhase::Expired : LoginPhase::ServiceError;
}

}

LoginFlow::Code BaiduLoginFlow::Start() const
{
    const LoginStart start = m_session ? m_accounts->StartBaiduBinding(m_session(), {}) : m_accounts->StartLogin({});
    return {.FlowId = start.FlowId,
            .Png = ReadCode(start.QrPngBase64),
            .ExpiresIn = std::chrono::seconds(start.ExpiresIn),
            .Interval = std::max(std::chrono::seconds(start.Interval), 5s)};
}

LoginFlow::Answer BaiduLoginFlow::Ask(const QString& flowId, std::stop_token stop)
{
    const LoginPoll poll =
        m_session ? m_accounts->PollBaiduBinding(m_session(), flowId, stop) : m_accounts->PollLogin(flowId, stop);
    // Must come before `PhaseOf`, which would take this status with a token for success and have
    // it kept as the result.
    if (m_session && poll.Status == "migration_required")
        return {.Phase = LoginPhase::ServiceError, .Detail = "请先在账户中心设置登录邮箱，再更新授权。"};
    const LoginPhase phase = PhaseOf(poll);
    if (phase == LoginPhase::Authorized)
        m_result = poll;
    // An interval of 0 becomes 1 second and one of 300 becomes 60, so polls neither crowd nor
    // stall.
    return {.Phase = phase, .Interval = std::clamp(std::chrono::seconds(poll.Interval), 1s, 60s)};
}

void BaiduLoginFlow::Cancel(const QString& flowId) const
{
    if (m_session)
        m_accounts->CancelBaiduBinding(m_session(), flowId);
    else
        m_accounts->CancelLogin(flowId);
}

bool BaiduLoginFlow::IsPassing(const Exception& error) const
{
    if (error.Kind() == ErrorKind::Network || error.Kind() == ErrorKind::TimeOut)
        return true;
    const auto* refusal = dynamic_cast<const LibraryException*>(&error);
    return refusal && (refusal->Code == "LOGIN_UNAVAILABLE" || refusal->ResponseStatus == 429 ||
                       (refusal->ResponseStatus >= 502 && refusal->ResponseStatus <= 504));
}

}
