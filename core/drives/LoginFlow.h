#pragma once

#include "base/Clock.h"

#include <QByteArray>
#include <QString>

#include <functional>
#include <mutex>
#include <optional>

namespace Quillmere {

class Exception;

/// How far the authorisation of a cloud drive has come.
enum class LoginPhase {
    Loading, // a code is being fetched
    Waiting, // the user scans it with the drive's phone app and confirms there
    Authorized,
    Denied,
    Expired,
    NetworkError,
    ServiceError,
    BindingConflict, // the drive belongs to another account
};

struct LoginState
{
    LoginPhase Phase = LoginPhase::Loading;
    QString Detail = "";  // for the user, where the phase alone doesn't tell enough
    QByteArray Code = {}; // a PNG picture, as long as it can be scanned

    bool operator==(const LoginState&) const = default;
};

/// Authorises a drive by a code that the user scans. `BaiduLoginFlow` and `QuarkBindingFlow` know what their drives ask
/// the service.
class LoginFlow
{
public:
    explicit LoginFlow(const Clock& clock) : m_clock(clock) {}
    virtual ~LoginFlow() = default;

    /// Fetches a code, waits for the phone and returns how that ended. `tell` hears of each state, also of the last. A
    /// call waits until the one before has ended and the service has given up its code.
    LoginState Run(const std::function<void(const LoginState&)>& tell, std::stop_token stop);

protected:
    struct Code
    {
        QString FlowId;
        QByteArray Png;
        std::chrono::seconds ExpiresIn;
        std::chrono::seconds Interval; // between questions
        bool IsReady = true;           // else the service is still making it
    };
    struct Answer
    {
        LoginPhase Phase;
        QString Detail = "";
        std::optional<std::chrono::seconds> Interval = {}; // absent: as before
    };

    /// Decodes a code's picture; empty when it is no PNG file, or too large.
    static QByteArray ReadCode(const QString& base64);

private:
    virtual Code Start() const = 0;
    /// What the phone has said so far.
    virtual Answer Ask(const QString& flowId, std::stop_token stop) = 0;
    virtual void Cancel(const QString& flowId) const = 0;
    /// Whether it makes sense to ask again after this failure.
    virtual bool IsPassing(const Exception&) const { return false; }

    LoginState Follow(QString& flowId, const std::function<void(const LoginState&)>& tell, const std::stop_token& stop);
    Code Fetch(QString& flowId, const std::stop_token& stop) const;
    void GiveUp(const QString& flowId) const;

    const Clock& m_clock;
    std::mutex m_turn;
};

}
