#pragma once

#include "ui/Event.h"

#include <QTimer>

#include <chrono>

namespace Quillmere {

enum class NotificationKind { Information, Success, Warning, Error };

struct Notification
{
    QString Text;
    NotificationKind Kind = NotificationKind::Information;
    QString Key = "general"; ///< of whoever shows it, to clear only one's own
    /// Without an action there is no button for it.
    std::function<void()> Action;
    QString ActionText = "撤销";
    std::function<void()> SecondaryAction;
    QString SecondaryText;
    /// Whether the actions still make sense; asked when one is chosen.
    std::function<bool()> Guard;
};

/// The window's notice about what the user just did. A new one takes the place of the one before; all but errors go by
/// themselves. `NotificationBar` shows it.
class NotificationHost
{
public:
    explicit NotificationHost(std::chrono::milliseconds duration = std::chrono::seconds(8));

    void Show(const Notification& notice);
    /// Takes back the notice with this key; without a key, whatever is shown.
    void Clear(const QString& key = {});
    /// The time of a notice passes only while the user has the window in front.
    void SetWatched(bool isWatched);
    /// Ends all notices: from then on nothing is shown and nobody told.
    void Dispose();

    void Act() { Run(m_current.Action); }
    void ActSecondary() { Run(m_current.SecondaryAction); }

    /// Text and key are empty when nothing is shown.
    const Notification& Current() const { return m_current; }
    bool IsShown() const { return !m_current.Text.isEmpty(); }

    Event<> Changed;

private:
    void Run(std::function<void()> action);
    void GoOn();

    Notification m_current;
    QTimer m_end;
    const std::chrono::milliseconds m_duration;
    std::chrono::milliseconds m_left{}; // of the current notice's time
    bool m_isWatched = true;
    bool m_isDisposed = false;
};

}
