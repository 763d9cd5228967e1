/*
 * Shows the icons of AppIcons in a scrollable window, grouped, with a box that chooses their size.
 * Render rebuilds the groups and tiles and collects the names it has drawn in m_shown; State
 * reports these names together with the size and the scroll position. A change of the size runs
 * Render again, while the keys only scroll or close. Icons are found by counting from 0 up to
 * AppIcons::Count, so the enum's values must have no gaps.
 */
#include "desktop/panels/DialogFrame.h"
#include "desktop/review/DeclaredName.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/ReviewKeys.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/windows/Places.h"
#include "desktop/review/windows/StandaloneWindows.h"
#include "ui/Kit.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr int TilesInRow = 8;

struct IconsState
{
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    bool Closed = false;
    std::optional<WindowSize> Size;
    int IconCount = 0;
    int IconSize = 0;
    int Scroll = 0;
    int ExtentHeight = 0;
    int ViewportHeight = 0;
    List<QString> AllKinds;

    RECORD(IconsState, ProcessId, Handle, Closed, Inline(Size), IconCount, IconSize, Scroll, ExtentHeight,
           ViewportHeight, AllKinds)
};

QString NameOf(AppIconKind icon)
{
    return DeclaredName<AppIconKind::FilePresentation>(icon);
}

/// The icons' groups, in the order of their first icons.
QStringList Groups()
{
    QStringList groups;
    for (int i = 0; i < AppIcons::Count; i++)
        groups += AppIcons::Group(AppIconKind(i));
    // The first occurrence of a name stays and later ones go, so groups named A, B, A become A, B.
    groups.removeDuplicates();
    return groups;
}

Element* Example(AppIconKind icon, const QString& label, const QColor& color)
{
    return new HStack(6, {new Icon(icon, 20, color), new TextBlock(label, {.V = Center, .FontSize = 12})});
}

class IconReview : public Window
{
public:
    IconReview();

private:
    Element* MakeHead();
    Element* MakeFoot();
    void Render();
    Element* MakeGroup(const QString& group);
    Element* MakeTile(AppIconKind icon) const;
    bool TakeKey(const KeyPress& key);
    /// Scrolls to a place between 0, the top, and 1, the end.
    void ScrollTo(double part) { m_viewer->ScrollTo(int(part * std::max(0, Extent() - Viewport()))); }
    int Extent() const { return m_groups->height(); }
    int Viewport() const { return m_viewer->ViewportSize().height(); }
    // The items of m_size must be plain numbers for this conversion; a text that isn't a number
    // would give 0.
    int IconSize() const { return m_size->SelectedText().toInt(); }
    IconsState State() const;

    ComboBox* const m_size = new ComboBox({"24", "20", "16", "32"}, {.Width = 76, .Height = 30});
    // Must be declared before m_viewer: members are initialized in the order of declaration, and
    // the viewer is given this pointer.
    VStack* const m_groups = new VStack(18);
    ScrollViewer* const m_viewer = new ScrollViewer(m_groups);
    std::vector<QString> m_shown; // the icons' names
};

IconReview::IconReview() : Window({.Title = "轻线图标预览 · Tarvane", .Size = {1100, 880}, .MinSize = {800, 600}})
{
    SetContent(new Border({.Padding = 24, .Background = Colors::Surface},
                          new Rows("auto,*,auto", {.Spacing = 16}, {MakeHead(), m_viewer, MakeFoot()})));
    m_size->setObjectName("size");
    m_size->SelectionChanged += [this] { Render(); };
    Render();
    OfferKeys(*this, [this](const KeyPress& key) { return TakeKey(key); });
    ReviewFiles::Follow(*this, ReviewFiles::PathFor("icons"), 100ms, [this] { return ReviewFiles::ToJson(State()); });
}

Element* IconReview::MakeHead()
{
    auto* examples = new HStack(24, {Example(AppIconKind::Search, "普通", Colors::Secondary),
                                     Example(AppIconKind::StarFilled, "选中", Colors::Accent),
                                     Example(AppIconKind::Download, "禁用", Colors::DisabledText)});
    auto* size = new HStack(8, {new TextBlock("预览尺寸", {.V = Center, .FontSize = 12}), m_size});
    const QString count = QString::number(AppIcons::Count) + " 枚原创矢量图标 · 24 × 24 网格 · 圆角线条";
    return new VStack(10,
                      {WorkspaceVisuals::Header("Tarvane · 轻线图标", count), new Columns("*,auto", {examples, size})});
}

Element* IconReview::MakeFoot()
{
    return new Columns("*,auto",
                       {WorkspaceVisuals::Note("F1 顶部 · F2 中段 · F3 底部 · 仅用于本地图标预览", {.V = Center}),
                        DialogFrame::Action("关闭", "secondary", [this] { Close(); })});
}

void IconReview::Render()
{
    m_groups->Clear();
    // Without this, the names would pile up at each change of size, and IconCount would exceed the
    // number of tiles.
    m_shown.clear();
    for (const QString& group : Groups())
        m_groups->Add(MakeGroup(group));
    // Part 0 gives offset 0 whatever the extent is, so the height of the new tiles needn't be
    // known yet.
    ScrollTo(0);
}

Element* IconReview::MakeGroup(const QString& group)
{
    // The columns are eight stars joined by commas. The single row is provisional, as the number
    // of icons in the group is known only after the loop.
    auto* tiles = new Grid(QStringList(TilesInRow, "*").join(','), "86", {.Spacing = 8});
    // The place within the group, not the enum's value, since icons of one group may lie apart in
    // the enum. The tile with count 9 goes to row 1, column 1.
    int count = 0;
    for (int i = 0; i < AppIcons::Count; i++) {
        const auto icon = AppIconKind(i);
        if (AppIcons::Group(icon) != group)
            continue;
        tiles->Add(MakeTile(icon))->Set({.Row = count / TilesInRow, .Column = count % TilesInRow});
        // Names follow the order on screen, group by group, not that of the enum.
        m_shown.push_back(NameOf(icon));
        count++;
    }
    // Rounds up to whole rows: 17 icons give (17 + 7) / 8 = 3 rows, and 16 give 23 / 8 = 2.
    tiles->SetRows(QStringList((count + TilesInRow - 1) / TilesInRow, "86").join(','));
    return new VStack(8, {new TextBlock(group, {.FontSize = 13, .Weight = 700}), tiles});
}

// The icon's size is read when the tile is made, which is why another size needs new tiles.
Element* IconReview::MakeTile(AppIconKind icon) const
{
    const auto line = [](const QString& text, int size, const QColor& color) {
        return new OverflowText(text, {.H = Center, .FontSize = size, .Foreground = color});
    };
    return new Border({.Padding = {4, 8}, .Background = Colors::White, .Radius = 8},
                      new VStack({.V = Center, .Spacing = 4}, {new Icon(icon, IconSize(), {}, {.H = Center}),
                                                               line(AppIcons::Define(icon).Label, 12, Colors::Text),
                                                               line(NameOf(icon), 10, Colors::DisabledText)}));
}

bool IconReview::TakeKey(const KeyPress& key)
{
    switch (key.Key) {
    case Qt::Key_F1: ScrollTo(0); return true;
    // Half of what can be scrolled: an extent of 2000 and a viewport of 700 give 0.5 * 1300 = 650.
    // Content that fits the viewport gives 0.
    case Qt::Key_F2: ScrollTo(0.5); return true;
    case Qt::Key_F3: ScrollTo(1); return true;
    case Qt::Key_Escape:
        // False leaves the key to the open list, so it takes another press to close the window.
        if (m_size->IsOpen()) // closes that
            return false;
        Close();
        return true;
    default: return false;
    }
}

IconsState IconReview::State() const
{
    return {.Handle = HandleOf(this),
            .Closed = IsClosed(),
            .Size = WindowSize::Of(*this),
            .IconCount = int(m_shown.size()),
            .IconSize = IconSize(),
            .Scroll = m_viewer->Offset(),
            .ExtentHeight = Extent(),
            .ViewportHeight = Viewport(),
            .AllKinds = m_shown};
}

}

std::unique_ptr<Window> MakeIconReview(const QStringList&, const Clock&)
{
    return std::make_unique<IconReview>();
}

}
