#pragma once

#include "desktop/views/transfers/TargetFolder.h"
#include "ui/Window.h"

#include <QDeadlineTimer>

namespace Quillmere {

/// The common part of the windows that send files into a folder of one of the user's drives. They close when the user
/// leaves. When only the session has expired, they stay and go on with the next one.
class SendDialog : public Window
{
public:
    /// Whether files are on their way.
    virtual bool IsRunning() const = 0;
    /// Whether the user has begun something here, and can go on with it.
    virtual bool IsUnfinished() const = 0;

    /// Ends what is on its way. It can go on later.
    void Cancel();

    /// Tells why something else can't be done meanwhile. Progress comes back once the user has had time to read it.
    void Refuse(const QString& reason);

    /// The drive into which the user sends; null before they have chosen.
    const CloudDrive* Drive() const { return m_target.Drive(); }
    /// There is more in the drive than before.
    Event<> Sent;

protected:
    static constexpr char ReadOnlyHint[] =
        "当前目录仅可浏览，上传范围限应用授权目录。请进入 apps 下的授权目录，或点击“进入Tarvane上传目录”。";

    SendDialog(const CloudContext& context, const Options& options);

    virtual void Render() = 0;

    /// Tells something below the target's folders, until there is something newer.
    void Tell(const QString& text);
    void TellProgress(const QString& text);

    /// Shows what has come into the target, while the user reads how that went.
    void RenewTarget();
    /// Whether the target was read without a word to the user, as by `RenewTarget`. To be asked once for each answer.
    bool TakeRenewal() { return std::exchange(m_isRenewing, false); }

    /// What to tell of a failure. Where the user must sign in or authorise a drive, that opens.
    QString ReasonFor(const std::exception_ptr& failure);
    /// What to add when all else was copied: nothing when no file was missing. `action` is what didn't happen.
    static QString TextOfMissing(const QStringList& files, const QString& action);
    /// Whether the user has to sign in first. If so, they are asked to, and `action` runs once they have.
    bool NeedsSession(const std::function<void()>& action);
    /// Runs `action` as soon as the user has the next session, if the failure was that the last one had expired, unless
    /// they choose something else before.
    void GoOnAfter(const std::exception_ptr& failure, std::function<void()> action);

    const CloudContext& m_context;
    const std::stop_token m_left; // fires when the user has gone
    const UserSession m_session;
    TargetFolder m_target;
    TextBlock* const m_status;
    std::stop_source m_stop; // of what is on its way
    bool m_isRenewing = false;

private:
    Task<> BindTarget();
    void TellTargetFailure(const std::exception_ptr& failure);
    /// An action that does nothing any more when the window has closed.
    std::function<void()> WhileOpen(std::function<void()> action);
    void GoOn();

    std::function<void()> m_goOn; // when the user is back
    QDeadlineTimer m_refusal;     // until it has been read
};

}
