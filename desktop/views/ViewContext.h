#pragma once

#include "ui/Event.h"

#include <QString>

namespace Quillmere {

class Activities;
class LocalShell;
class NotificationHost;
class Window;

/// What the views use of the main window, which outlives them.
struct ViewContext
{
    /// Owner of dialogs and menus.
    Window& Frame;
    /// Where the program keeps its files.
    const QString DataFolder;
    /// What stands in the search box while the view is shown.
    Observable<QString>& SearchText;
    Activities& Work;
    LocalShell& Shell;
    NotificationHost& Notices;
};

}
