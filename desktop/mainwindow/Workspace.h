#pragma once

#include "ui/Window.h"

namespace Quillmere {

/// What can fill the main window's content area: the library, later the local files and the cloud drives. The window
/// owns the navigation and the search box above it; it shows one workspace at a time.
class Workspace
{
public:
    virtual ~Workspace() = default;

    virtual Element* Root() = 0;
    virtual QString Title() const = 0;

    /// The search box's placeholder; empty hides the box.
    virtual QString SearchHint() const = 0;
    /// The user pressed Enter or the search button, or emptied the box.
    virtual void Search(const QString& text) = 0;

    /// After it was shown, with the text that its search box held when it was left.
    virtual void Activate(const QString& searchText) = 0;
    virtual void Deactivate() {}

    /// Before the focused element gets the key, except while the search box has the focus.
    virtual void HandleKey(KeyPress& key) { Q_UNUSED(key) }
    /// F5.
    virtual void Refresh() {}
    /// Of the content area.
    virtual void SetWidth(int width) { Q_UNUSED(width) }
};

}
