#pragma once

#include "desktop/views/transfers/TargetFolder.h"
#include "ui/Window.h"

#include <QDeadlineTimer>

namespace Quillmere {

/// What the windows have in common in which users put files into a folder of one of their drives. They close when the
/// user leaves. When only the session has expired, they stay and go on with the next one.
class SendDialog : public Window
{
public:
    /// Files are on their way.
    virtual bool IsRunning() const = 0;
    /// The user has begun something here, and can go on with it.
    virtual bool IsUnfinished() const = 0;

    /// Ends what is on its way. It can go on later.
    void Cancel();

    /// Why something else can't be done meanwhile. Progress comes back once the user has had time to read it.
    void Refuse(const QString& reason);

    /// Into which the user sends; null before they have chosen.
    const CloudDrive* Drive() const { return m_target.Drive(); }
    /// There is more in the drive than before.
    Event<> Sent;

protected:
    static constexpr char ReadOnlyHint[] =
        "当前目录仅可浏览，上传范围限应用授权目录。请进入 apps 下的授权目录，或点击“进入Tarvane上传目录”。";

    SendDialog(const CloudContext& context, const Options& options);

    virtual void Render() = 0;

    /// Below the target's folders, until there is something newer to tell.
    void Tell(const QString& text);
    void TellProgress(const QString& text);

    /// Shows what has come into the target, while the user reads how that went.
    void RenewTarget();
    /// Whether what the target tells is that. To be asked once for each answer.
    bool TakeRenewal() { return std::exchange(m_isRenewing, false); }

    /// What to tell of a failure. Where the user must sign in or authorise a drive, that opens.
    QString ReasonFor(const std::exception_ptr& failure);
    /// Behind the news that all else was copied: nothing when nothing was missing. `action` is what didn't happen.
    static QString TextOfMissing(const QStringList& files, const QString& action);
    /// Without a session the user signs in first, and then `action` runs.
    bool NeedsSession(const std::function<void()>& action);
    /// What has failed because the session had expired goes on by itself as soon as the user has the next one, unless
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
    /// The action does nothing any more when the window has closed.
    std::function<void()> WhileOpen(std::function<void()> action);
    void GoOn();

    std::function<void()> m_goOn; // when the user is back
    QDeadlineTimer m_refusal;     // until it has been read
};

}
