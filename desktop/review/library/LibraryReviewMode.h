#pragma once

#include "desktop/mainwindow/LibraryWindow.h"

namespace Quillmere {

/// What the command line and the environment make of the main window.
struct LibraryReviewMode
{
    bool IsUiTest = false;    // on fixtures
    bool IsAdditions = false; // such a one, about what is new in the library
    bool IsReadOnly = false;  // on the real service, of which it may only read the public catalogue
    bool IsPreview = false;   // for the program's developers
    bool HasTray = false;     // also where the run itself has none

    bool ReviewsSubmissions = false; // what users submit has a queue of its own

    // What opens at the start.
    bool OpensUserShares = false;
    bool OpensShareSettings = false;

    bool RecognizesLinks = false; // share links that are copied, though it takes in none

    static LibraryReviewMode Of(const QStringList& arguments);

    /// Whether the run leaves the user's own files alone, and tells test drivers what it shows.
    bool IsReview() const { return IsUiTest || IsReadOnly; }
    /// Whether the next two change anything. Other runs are as usual.
    bool ChangesAnything() const
    {
        return IsReview() || IsPreview || ReviewsSubmissions || OpensUserShares || OpensShareSettings;
    }

    void Adapt(LibraryWindow::Setup& setup) const;
    void OpenPlaces(LibraryWindow& window) const;
};

}
