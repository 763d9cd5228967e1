#pragma once

#include "desktop/mainwindow/LibraryWindow.h"

namespace Quillmere {

/// What a review does with one area of the main window: it stands in for the area's service, and its keys choose what
/// that answers. It is made before the window and outlives it.
class AreaReview : public QObject
{
public:
    /// Hands itself in where the window takes the real thing in other runs.
    virtual void Adapt(LibraryWindow::Setup& setup) { Q_UNUSED(setup) }
    /// Called when the window has been made, but isn't shown yet.
    virtual void Follow(LibraryWindow& window) { Q_UNUSED(window) }
    /// Whether the key was for this area. Never while the settings are open.
    virtual bool TakeKey(LibraryWindow& window, const KeyPress& key)
    {
        Q_UNUSED(window)
        Q_UNUSED(key)
        return false;
    }

    /// What the window's file tells of it has changed, though nothing was drawn.
    Event<> Changed;
};

}
