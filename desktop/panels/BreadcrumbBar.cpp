/*
 * Lays out a path as a row of links with arrows between them, fitted to the width of the bar. New
 * segments and a new width both lead to `Render`, which gets the items and their widths from
 * `FittingItems`, builds a new row with `MakeElement` and puts it in place of the old one. A link
 * passes its key to `m_navigate`, while the ellipsis opens a menu of the segments it hides.
 * `m_changes` counts the paths set so far, so that a choice made for an older path is dropped.
 */
#include "desktop/panels/BreadcrumbBar.h"

#include "ui/Button.h"
#include "ui/Icon.h"
#include "ui/OverflowText.h"
#include "ui/Panels.h"
#include "ui/Prompts.h"
#include "ui/Theme.h"

#include <algorithm>
#include <ranges>

namespace Quillmere {
namespace {

constexpr int BarHeight = 34;
constexpr int Spacing = 5;
constexpr int SeparatorSize = 12;
constexpr int WidestLabel = 260;

OverflowText* MakeLabel(const BreadcrumbSegment& segment, bool isCurrent)
{
    auto* label = new OverflowText(segment.Label, {.FontSize = 13,
                                                   .Weight = isCurrent ? 700 : 400,
                                                   .Foreground = isCurrent ? Colors::Text : Colors::Secondary,
                                                   .V = Center});
    label->SetToolTipText(segment.Tooltip);
    return label;
}

int NaturalWidth(const BreadcrumbSegment& segment, bool isCurrent)
{
    // This label is only measured and never joins the row, so it has to be deleted here.
    const std::unique_ptr<Element> label(MakeLabel(segment, isCurrent));
    return std::clamp(label->Measure({Unlimited, BarHeight}).width() + 16, 28, isCurrent ? WidestLabel : 220);
}

/// The width that is left for the labels.
int RoomBetweenSeparators(int width, size_t count)
{
    // Each separator takes its icon and the spacing on both sides, 22 in all. A width of 560 with
    // 4 segments leaves 560 - 66 - 8 = 486.
    return std::max(0, width - (SeparatorSize + 2 * Spacing) * (int(count) - 1) - 8);
}

// Labels wider than the limit count as the limit, narrower ones as they are. The sum never shrinks
// as the limit grows, which the search in `FittingItems` relies on.
int WidthUpTo(const auto& items, int limit)
{
    int width = 0;
    for (const auto& item : items)
        width += std::min(item.Width, limit);
    return width;
}

/// The link in the new row that takes the focus: the one with the same text or, if that has gone or leads nowhere any
/// more, the last that can have it. Null when no link had the focus.
Element* SuccessorOfFocused(const Panel& before, const Panel& row)
{
    const auto focused = std::ranges::find_if(before.Children(), &Element::HasFocus);
    Element* successor = nullptr;
    for (Element* link : row.Children()) {
        // The loop remembers the latest link that can take the focus, and stops before replacing
        // one whose text matches. The test for the end comes first, so `focused` is not
        // dereferenced when nothing had the focus.
        if (focused == before.Children().end() || (successor && successor->ShownText() == (*focused)->ShownText()))
            break;
        if (link->focusPolicy() != Qt::NoFocus && link->isEnabled())
            successor = link;
    }
    return successor;
}

}

BreadcrumbBar::BreadcrumbBar(std::function<void(QString key)> navigate, std::function<Window*()> ownerWindow)
    : Border({.Height = BarHeight, .V = Center}), m_navigate(std::move(navigate)), m_ownerWindow(std::move(ownerWindow))
{
    SizeChanged += [this] { RenderForNewWidth(); };
}

void BreadcrumbBar::SetSegments(std::vector<BreadcrumbSegment> segments, const QString& overflowToolTip)
{
    m_segments = std::move(segments);
    m_overflowToolTip = overflowToolTip;
    m_changes++;
    Render();
}

void BreadcrumbBar::RenderForNewWidth()
{
    // The width is read only after the layout. Calls that find it unchanged do nothing, so a new
    // row doesn't cause another.
    PostAfterLayout(this, [this] {
        if (width() <= 0 || width() == m_width)
            return;
        m_width = width();
        Render();
    });
}

std::vector<BreadcrumbBar::Item> BreadcrumbBar::FittingItems() const
{
    std::vector<Item> items;
    for (const BreadcrumbSegment& segment : m_segments) {
        // Compared by address, so an equal segment earlier in the path isn't taken for the current
        // one.
        const bool isCurrent = &segment == &m_segments.back();
        items.push_back({segment, isCurrent, NaturalWidth(segment, isCurrent), {}});
    }
    // The first segment and the last two always stay, so there is something to hide only from four
    // on. A/B/C/D/E becomes A/…/D/E, with B and C hidden.
    if (items.size() >= 4 && WidthUpTo(items, WidestLabel) > RoomBetweenSeparators(m_width, items.size())) {
        const BreadcrumbSegment overflow{"…", {}, m_overflowToolTip};
        const std::vector hidden(m_segments.begin() + 1, m_segments.end() - 2);
        items.erase(items.begin() + 1, items.end() - 2);
        items.insert(items.begin() + 1, {overflow, false, NaturalWidth(overflow, false), hidden});
    }
    const int room = RoomBetweenSeparators(m_width, items.size());
    const auto limits = std::views::iota(1, WidestLabel + 1);
    // Finds the first limit that is too wide by binary search. Since the limits begin at 1, its
    // index is the largest limit that fits. Widths of 100 and 200 in a room of 250 fit at 150 but
    // not at 151, so the index is 150 and only the second label is cut. When everything fits, the
    // index is 260, which cuts nothing.
    const auto tooWide =
        std::ranges::partition_point(limits, [&](int limit) { return WidthUpTo(items, limit) <= room; });
    for (Item& item : items)
        item.Width = std::min(item.Width, int(tooWide - limits.begin()));
    return items;
}

void BreadcrumbBar::Render()
{
    auto* row = new HStack({.Height = BarHeight, .Spacing = Spacing});
    for (const Item& item : FittingItems()) {
        if (!row->Children().empty())
            row->Add(new Icon(AppIconKind::ChevronRight, SeparatorSize, Colors::Secondary, {.V = Center}));
        row->Add(MakeElement(item));
    }
    // This must come before `SetContent`, while the old row still exists and has the focus. There
    // is no old row the first time.
    if (const auto* before = static_cast<const Panel*>(Content()))
        Content()->SetSuccessor(SuccessorOfFocused(*before, *row));
    SetContent(row);
}

Element* BreadcrumbBar::MakeElement(const Item& item)
{
    OverflowText* const label = MakeLabel(item.Segment, item.IsCurrent);
    // Only a null key leads nowhere; an empty one that isn't null can still be navigated to.
    const bool leadsSomewhere = !item.Segment.Key.isNull();
    if (!leadsSomewhere && item.Hidden.empty()) {
        label->Set({.MaxWidth = item.Width});
        return label;
    }
    auto* button = new Button(
        label, {.Height = BarHeight, .MaxWidth = item.Width, .Padding = {6, 0}, .BorderThickness = 0, .Style = "flat"});
    if (leadsSomewhere) {
        button->Enable(!item.IsCurrent);
        label->setAttribute(Qt::WA_Disabled, false); // where the user is doesn't look switched off
        button->SetToolTip([label] { return label->CreateToolTip(); });
        button->Click += [this, key = item.Segment.Key] { m_navigate(key); };
        return button;
    }
    button->Set({.ToolTip = m_overflowToolTip});
    // `ChooseHidden` drops segments without a key, so this keeps the menu from opening empty.
    button->Enable(std::ranges::any_of(item.Hidden, [](const auto& segment) { return !segment.Key.isNull(); }));
    button->Click += [this, button, hidden = item.Hidden] {
        Spawn(this, ChooseHidden(hidden, button->BoxInWindow().bottomLeft() + QPoint(0, 1)));
    };
    return button;
}

Task<> BreadcrumbBar::ChooseHidden(std::vector<BreadcrumbSegment> hidden, QPoint place)
{
    // Removed before the menu is built, so that entry n stands for `hidden[n - 1]`. The entries
    // begin at 1, as 0 or less means that nothing was chosen.
    std::erase_if(hidden, [](const BreadcrumbSegment& segment) { return segment.Key.isNull(); });
    std::vector<MenuItem> items;
    for (const BreadcrumbSegment& segment : hidden)
        items.push_back({int(items.size()) + 1, AsMenuText(segment.Label)});
    // `SetSegments` may run while the menu is open, and then the counts differ and the choice is
    // ignored.
    const int changes = m_changes;
    const int chosen = co_await For(this, ShowMenu(m_ownerWindow(), items, place));
    if (chosen > 0 && changes == m_changes)
        m_navigate(hidden[chosen - 1].Key);
}

}
