#pragma once

#include "desktop/shell/Locations.h"
#include "ui/Border.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Window;

/// The path above a file list. Its labels shrink to fit; when that isn't enough, the middle ones move into a menu.
class BreadcrumbBar : public Border
{
public:
    /// `navigate` receives the key of the chosen segment.
    BreadcrumbBar(std::function<void(QString key)> navigate, std::function<Window*()> ownerWindow);

    /// Shows these segments, root first. `overflowToolTip` belongs to the button that stands for hidden ones, for
    /// example the whole path.
    void SetSegments(std::vector<BreadcrumbSegment> segments, const QString& overflowToolTip = {});

private:
    struct Item
    {
        BreadcrumbSegment Segment;
        bool IsCurrent = false;
        int Width = 0;
        std::vector<BreadcrumbSegment> Hidden; ///< those in whose place it stands
    };

    std::vector<Item> FittingItems() const;
    Element* MakeElement(const Item& item);
    void Render();
    void RenderForNewWidth();
    Task<> ChooseHidden(std::vector<BreadcrumbSegment> hidden, QPoint place);

    const std::function<void(QString key)> m_navigate;
    const std::function<Window*()> m_ownerWindow;
    std::vector<BreadcrumbSegment> m_segments;
    QString m_overflowToolTip;
    int m_changes = 0;
    int m_width = 560; ///< until the first layout
};

}
