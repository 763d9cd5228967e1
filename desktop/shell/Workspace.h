#pragma once

#include "ui/Window.h"

namespace Quillmere {

/// What can fill the main window's content area, such as the library, the local files or the cloud drives. The window
/// owns the navigation and the search box (`MainWindowState::SearchText`) and shows one workspace at a time.
class Workspace
{
public:
    virtual ~Workspace() = default;

    virtual Element* Root() = 0;
    virtual QString Title() const = 0;

    /// The navigation's entry that stands for what is shown, for example "我的收藏".
    virtual QString Entry() const = 0;
    /// Called when the user chose an entry that leads here. `isReturning`: this workspace was just activated for it.
    virtual void Open(const QString& entry, bool isReturning) = 0;

    /// The search box's placeholder; empty hides the box.
    virtual QString SearchHint() const = 0;
    /// The line beside the title. Absent: it tells how the connection to the library is.
    virtual std::optional<QString> Status() const { return {}; }
    /// Called when the user pressed Enter in the search box, its search button, or the one that empties it.
    virtual void Search() = 0;

    /// Called after the workspace was shown. The search box holds the text with which it was left.
    virtual void Activate() = 0;
    virtual void Deactivate() {}

    /// Gets keys before the focused element does, except while the search box has the focus.
    virtual void HandleKey(KeyPress& key) { Q_UNUSED(key) }
    /// Called when the user goes from the search box down to what was found.
    virtual void FocusResults() {}
    /// Called on F5.
    virtual void Refresh() {}
    /// Called with the width of the content area.
    virtual void SetWidth(int width){Q_UNUSED(width)}

    /// The title, the entry, the search hint or the status has changed.
    Event<> Changed;
    /// The user should type into the search box now.
    Event<> SearchBoxWanted;
    /// A search has ended, well or not.
    Event<> Searched;
};

}
