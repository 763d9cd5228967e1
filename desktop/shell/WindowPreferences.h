#pragma once

#include "base/Records.h"

class QWidget;

namespace Quillmere {

/// How the main window was left, kept in "window.json". Sizes and places are in device-independent pixels.
struct WindowPreferences
{
    double Width = 1320;
    double Height = 800;
    std::optional<double> X; // absent where the desktop alone places windows
    std::optional<double> Y;
    bool CollapsedNavigation = false;
    bool LocalWorkspace = false; // the local files, not the document library
    bool CloudWorkspace = false; // in it, the cloud drives
    bool CloudTiles = false;

    RECORD(WindowPreferences, Width, Height, X, Y, CollapsedNavigation, LocalWorkspace, CloudWorkspace, CloudTiles)

    /// The file's path in the program's data folder.
    static QString Filename(const QString& dataFolder) { return dataFolder + "/window.json"; }

    /// A missing or unreadable file gives the defaults.
    static WindowPreferences Load(const QString& path);
    /// Without `rethrow`, a file that can't be written is no error.
    void Save(const QString& path, bool rethrow) const;

    /// Notes the window's size and place. Not to be called while it is maximised or minimised.
    void TakePlacement(const QWidget& window);
    /// Moves the window to where it was, or as near as the present screens allow; into the middle when no place was
    /// kept. One that is too large for the screen shrinks, even below its least height: its foot would else lie below
    /// the edge. To be called before it is shown: only then does the desktop's frame count.
    void RestorePlacement(QWidget& window) const;
};

}
