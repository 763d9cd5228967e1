#pragma once

#include <QString>

#include <functional>
#include <vector>

namespace Quillmere {

class Window;

/// Something that can be at work in the main window.
struct Activity
{
    std::function<bool()> IsRunning;
    /// Why the program can't end meanwhile. Empty: it can.
    QString ExitRefusal = "";
    /// Why the user can't sign out meanwhile. Empty: they can.
    QString SignOutRefusal = "";
    /// Why the client of the library can't be replaced meanwhile. Empty: it can.
    QString ReconnectRefusal = "";
    /// Why the settings can't be opened meanwhile. Empty: they can.
    QString SettingsRefusal = "";
    /// Why the user can't install an update meanwhile. Empty: for the same reason as with most others.
    QString UpdateRefusal = "";
    /// Ends what has to tell the service so as long as there is a session. Null: it can just break off.
    std::function<void()> EndBeforeSignOut = {};
    /// Shows what is at work, and tells the refusal there: the main window's notice may lie behind.
    std::function<void(const QString& refusal)> Show = [](const QString&) {};
};

/// Who is at work in the main window. Closing, signing out, updates and announcements ask; each area adds itself once.
class Activities
{
public:
    explicit Activities(const Window& mainWindow) : m_mainWindow(mainWindow) {}

    void Add(Activity activity) { m_activities.push_back(std::move(activity)); }
    /// Adds what keeps nothing but an update of the program waiting, such as a paused download.
    void AddForUpdates(std::function<bool()> isUnfinished) { m_unfinished.push_back(std::move(isUnfinished)); }

    bool AnyRunning() const
    {
        return FindRunning([](const Activity&) { return true; }) != nullptr;
    }
    /// Whether an update of the program would interrupt something.
    bool BlocksUpdate() const;
    /// Whether the user has another window of the program open, such as a dialog or a file picker. Updates and
    /// announcements wait for it. One that is hidden doesn't count.
    bool IsOtherWindowOpen() const;
    /// The first that keeps the program from ending, or null.
    const Activity* RefusingExit() const { return FindRefusing(&Activity::ExitRefusal); }
    const Activity* RefusingSignOut() const { return FindRefusing(&Activity::SignOutRefusal); }
    const Activity* RefusingReconnect() const { return FindRefusing(&Activity::ReconnectRefusal); }
    const Activity* RefusingSettings() const { return FindRefusing(&Activity::SettingsRefusal); }
    /// The first with a reason of its own. `BlocksUpdate` tells whether there is any reason.
    const Activity* RefusingUpdate() const { return FindRefusing(&Activity::UpdateRefusal); }

    /// Ends what can't just break off. Returns whether some of that is still at work.
    bool EndBeforeSignOut() const;

private:
    const Activity* FindRefusing(QString Activity::* refusal) const
    {
        return FindRunning([=](const Activity& activity) { return !(activity.*refusal).isEmpty(); });
    }

    template <class Matches>
    const Activity* FindRunning(Matches matches) const
    {
        for (const Activity& activity : m_activities) {
            if (matches(activity) && activity.IsRunning())
                return &activity;
        }
        return nullptr;
    }

    const Window& m_mainWindow;
    std::vector<Activity> m_activities;
    std::vector<std::function<bool()>> m_unfinished;
};

}
