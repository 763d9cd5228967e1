/*
 * Holds one notice and the timer that ends it. Show and Clear exchange the notice and raise
 * Changed, while GoOn starts or stops the timer to suit the present state.
 */
#include "desktop/shell/NotificationHost.h"

namespace Quillmere {

namespace {

// The key is emptied because the default "general" would let Clear("general") match when nothing
// is shown.
const Notification Nothing{.Key = ""};

}

NotificationHost::NotificationHost(std::chrono::milliseconds duration) : m_current(Nothing), m_duration(duration)
{
    m_end.setSingleShot(true);
    m_end.callOnTimeout([this] { Clear(); });
}

void NotificationHost::Show(const Notification& notice)
{
    if (m_isDisposed)
        return;
    m_current = notice;
    m_left = m_duration;
    GoOn();
    Changed();
}

void NotificationHost::SetWatched(bool isWatched)
{
    // If 3 of 8 seconds have passed when the user leaves, the notice gets the other 5 on return. A
    // stopped timer leaves m_left as it is.
    if (m_end.isActive())
        m_left = m_end.remainingTimeAsDuration();
    m_isWatched = isWatched;
    GoOn();
}

void NotificationHost::GoOn()
{
    if (m_isWatched && IsShown() && m_current.Kind != NotificationKind::Error)
        m_end.start(m_left);
    else
        m_end.stop();
}

void NotificationHost::Clear(const QString& key)
{
    if (m_isDisposed || (!key.isNull() && key != m_current.Key))
        return;
    m_end.stop();
    m_current = Nothing;
    Changed();
}

void NotificationHost::Dispose()
{
    m_isDisposed = true;
    m_end.stop();
    m_current = Nothing;
}

// Takes a copy of the action, since Clear destroys the one in m_current. The guard is asked before
// that, and the action runs after it, so a notice that it shows stays.
void NotificationHost::Run(std::function<void()> action)
{
    if (!action)
        return;
    const bool isValid = !m_current.Guard || m_current.Guard();
    Clear();
    if (isValid)
        action();
    else
        Show({.Text = "操作状态已变化，请刷新后确认。"});
}

}
