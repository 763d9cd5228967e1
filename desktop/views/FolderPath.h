#pragma once

#include "desktop/shell/Locations.h"
#include "ui/Panels.h"
#include "ui/icons/AppIcons.h"

namespace Quillmere {

class BreadcrumbBar;
class Button;
class Window;

/// The way through folders, above a list of files: back, up, and the path.
class FolderPath : public Columns
{
public:
    /// `open` gets the key of the chosen part of the path.
    FolderPath(Window& frame, std::function<void(const QString& key)> open);

    /// `whole` is the path as one text.
    void ShowPath(std::vector<BreadcrumbSegment> segments, const QString& whole);
    void Enable(bool canGoBack, bool canGoUp);

    Event<> BackWanted;
    Event<> UpWanted;

private:
    Button* const m_back;
    Button* const m_up;
    BreadcrumbBar* const m_path;
};

/// Makes a small button with a picture, like those of `FolderPath`.
Button* ToolButton(AppIconKind icon, const QString& toolTip, std::function<void()> click);

}
