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
    /// The user chose an entry that leads here. `isReturning`: this workspace was just activated for it.
    virtual void Open(const QString& entry, bool isReturning) = 0;

    /// The search box's placeholder; empty hides the box.
    virtual QString SearchHint() const = 0;
    /// The line beside the title. Absent: it tells how the connection to the library is.
    virtual std::optional<QString> Status() const { return {}; }
    /// The user pressed Enter or the search button, or emptied the box.
    virtual void Search() = 0;

    /// After it was shown. The search box holds the text with which the workspace was left.
    virtual void Activate() = 0;
    virtual void Deactivate() {}

    /// Before the focused element gets the key, except while the search box has the focus.
    virtual void HandleKey(KeyPress& key) { Q_UNUSED(key) }
    /// The user goes from the search box down to what was found.
    virtual void FocusResults() {}
    /// F5.
    virtual void Refresh() {}
    /// Of the content area.
    virtual void SetWidth(int width){Q_UNUSED(width)}

    /// Title, entry, search hint or status.
    Event<> Changed;
    /// The user should type into the search box now.
    Event<> SearchBoxWanted;
    /// A search has ended, well or not.
    Event<> Searched;
};

}
