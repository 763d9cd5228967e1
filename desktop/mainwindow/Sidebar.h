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

    /// `toggle` makes it narrow or wide. Entries with a title in `closedPlaces` are disabled.
    explicit Sidebar(std::function<void()> toggle, const QStringList& closedPlaces = {});

    /// Adds an entry. Its place doesn't depend on when it is added.
    void Add(NavigationItem* entry);
    /// Adds an element at the lower end, where the account is.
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
