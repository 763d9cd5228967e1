#pragma once

#include "base/Records.h"

namespace Quillmere {

class LibraryWindow;
class WorkspaceReview;

struct WorkspaceButtonState
{
    QString Name;
    bool Enabled = false;
    double X = 0; // the middle
    double Y = 0;

    RECORD(WorkspaceButtonState, Name, Enabled, X, Y)
};

/// What the main window's file tells about favourites and notices.
struct WorkspaceState
{
    int FavoriteWrites = 0;
    bool FavoriteActive = false; // of the selected document
    bool FavoriteBusy = false;   // of any
    bool Notice = false;
    QString Message;
    bool Undo = false;
    QString NoticeKind;
    List<WorkspaceButtonState> Buttons;

    RECORD(WorkspaceState, FavoriteWrites, FavoriteActive, FavoriteBusy, Notice, Message, Undo, NoticeKind, Buttons)

    static WorkspaceState Of(LibraryWindow& window, const WorkspaceReview& review);
};

}
