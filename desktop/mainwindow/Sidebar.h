#pragma once

#include "ui/Border.h"
#include "ui/Panels.h"

namespace Quillmere {

class Button;
class NavigationItem;
class TextBlock;

/// The main window's navigation. A narrow one shows icons only.
class Sidebar : public Border
{
public:
    static constexpr int NarrowWidth = 44;
    static constexpr int WideWidth = 136;

    /// `toggle` is the button that makes it narrow or wide.
    explicit Sidebar(std::function<void()> toggle);

    void AddLibraryEntry(NavigationItem* entry) { AddEntry(m_library, entry); }
    /// Below the caption "我的文件".
    void AddPersonalEntry(NavigationItem* entry);
    /// At the lower end, for the account.
    void AddToFoot(Element* element) { m_foot->Add(element); }

    /// `selected` is the title of the entry that stands for what the window shows.
    void Apply(bool isNarrow, const QString& selected);

private:
    void AddEntry(Panel* group, NavigationItem* entry);

    TextBlock* const m_caption;
    Button* const m_toggle;
    Columns* const m_header;
    VStack* const m_library = new VStack(0);
    Element* const m_divider;
    Element* const m_personalCaption;
    VStack* const m_personal = new VStack(0);
    VStack* const m_foot = new VStack(0);
    std::vector<NavigationItem*> m_entries;
};

}
