/*
 * Carries one sign-in by code from the first request to a final state. Run takes its turn and
 * calls Follow, which gets a code from Fetch, shows it, and asks the service until the phone has
 * answered or the code's time is up. The flow's id comes back to Run by reference, so the code can
 * be given up however Follow ends. A failure becomes a state through StateAfter, except a
 * cancellation, which is thrown on to the caller.
 */
#include "core/drives/LoginFlow.h"

#include "base/Png.h"
#include "core/service/LibraryException.h"

#include <QScopeGuard>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr qsizetype LongestCode = 262'143;

struct Refusal
{
    const char* Code;
    LoginPhase Phase;
    const char* Detail = "";
};

constexpr Refusal Refusals[] = {
    {"BAIDU_CONFLICT", LoginPhase::BindingConflict},
    {"INVALID_AUTH_FLOW", LoginPhase::Expired},
    {"QUARK_ALREADY_BOUND", LoginPhase::ServiceError, "当前账号已绑定夸克网盘，请关闭弹窗后刷新。"},
};

LoginState StateAfter(const Exception& error)
{
    if (error.Kind() == ErrorKind::Network || error.Kind() == ErrorKind::TimeOut)
        return {LoginPhase::NetworkError};
    if (const auto* refusal = dynamic_cast<const LibraryException*>(&error)) {
        const auto* known =
            std::ranges::find_if(Refusals, [&](const Refusal& each) { return refusal->Code == each.Code; });
        if (known != std::end(Refusals))
            return {known->Phase, known->Detail};
    }
    return {LoginPhase::ServiceError};
}

}

QByteArray LoginFlow::ReadCode(const QString& base64)
{
    return DecodePng(base64, LongestCode);
}

LoginState LoginFlow::Run(const std::function<void(const LoginState&)>& tell, std::stop_token stop)
{
    // Locked before the guard below is made, so it is released after it: the next call can't start
    // while this one's code is still being given up.
    const std::scoped_lock turn(m_turn);
    ThrowIfCancelled(stop);
    QString flowId;
    LoginState end;
    // Runs on a return and on an exception alike. An authorised flow is left alone.
    const auto givingUp = qScopeGuard([&] {
        if (end.Phase != LoginPhase::Authorized)
            GiveUp(flowId);
    });
    try {
        end = Follow(flowId, tell, stop);
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::Cancelled)
            throw;
        end = StateAfter(error);
    }
    tell(end); // giving up the code can take as long as any request
    return end;
}

LoginState LoginFlow::Follow(QString& flowId, const std::function<void(const LoginState&)>& tell,
                             const std::stop_token& stop)
{
    const Code code = Fetch(flowId, stop);
    if (code.ExpiresIn <= 0s)
        return {LoginPhase::Expired};
    if (code.Png.isEmpty())
        return {LoginPhase::ServiceError};
    const std::chrono::milliseconds end = m_clock.Uptime() + code.ExpiresIn;
    std::chrono::seconds interval = code.Interval;
    tell({LoginPhase::Waiting, "", code.Png});
    for (auto left = end - m_clock.Uptime(); left > 0ms; left = end - m_clock.Uptime()) {
        // With an interval of 3 s and 1 s left it waits 1 s and asks a last time; then nothing is
        // left and the loop ends.
        m_clock.Wait(std::min<std::chrono::milliseconds>(interval, left), stop); // asked once more as it expires
        try {
            const Answer answer = Ask(flowId, stop);
            if (answer.Phase != LoginPhase::Waiting)
                return {answer.Phase, answer.Detail};
            interval = answer.Interval.value_or(interval);
            tell({LoginPhase::Waiting, "", code.Png});
        } catch (const Exception& error) {
            if (!IsPassing(error))
                throw;
            // Each passing failure adds 5 s, up to 30 s: 3 s becomes 8, 13 and so on to 28, then
            // 30. An interval that is longer already, such as 40 s, stays. The longer interval
            // holds until an answer names another.
            interval = std::max(interval, std::min(interval + 5s, 30s));
            tell({StateAfter(error).Phase, "", code.Png});
        }
    }
    return {LoginPhase::Expired};
}

/// Fetches a code. Each request runs to its end, so that its code is known and can be given up.
LoginFlow::Code LoginFlow::Fetch(QString& flowId, const std::stop_token& stop) const
{
    while (true) {
        const Code code = Start();
        // Stored before the check for cancellation, so that Run can give up a code that arrived
        // after the user had cancelled.
        flowId = code.FlowId;
        ThrowIfCancelled(stop);
        if (code.IsReady)
            return code;
        m_clock.Wait(3s, stop);
    }
}

void LoginFlow::GiveUp(const QString& flowId) const
{
    if (flowId.isEmpty())
        return;
    try {
        // An exception let out of here would leave the scope guard's destructor and end the
        // program.
        Cancel(flowId);
    } catch (const Exception&) { // it will expire
    }
}

}
