#pragma once

#include "ui/Border.h"
#include "ui/Panels.h"

namespace Quillmere {

class Button;
class NavigationItem;
class ScrollViewer;
class TextBlock;

/// The main window's navigation. A narrow one shows icons only.
class Sidebar : public Border
{
public:
    static constexpr int NarrowWidth = 44;
    static constexpr int WideWidth = 136;

    /// `toggle` is the button that makes it narrow or wide. Entries of `closedPlaces` lead nowhere.
    explicit Sidebar(std::function<void()> toggle, const QStringList& closedPlaces = {});

    /// Each entry has its own place, whichever is added first.
    void Add(NavigationItem* entry);
    /// At the lower end, for the account.
    void AddToFoot(Element* element) { m_foot->Add(element); }

    /// `selected` is the title of the entry that stands for what the window shows.
    void Apply(bool isNarrow, const QString& selected);

private:
    struct Group
    {
        Element* Divider; // above its entries, as soon as there is one; may be null
        Panel* Entries = new VStack(0);
    };

    const QStringList m_closedPlaces;
    TextBlock* const m_caption;
    Button* const m_toggle;
    Columns* const m_header;
    Element* const m_personalCaption;
    const std::vector<Group> m_groups; // by `NavigationItem::Group`
    ScrollViewer* const m_viewer;
    VStack* const m_foot;
};

}
