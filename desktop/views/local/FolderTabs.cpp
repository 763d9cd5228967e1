/*
 * Shows folders as a row of tabs and moves those without room into a menu. Each tab is measured
 * once, when it is made; `Fit` then works from these widths alone, after the folders, the
 * selection or the size have changed. A click on a tab or a menu item reports the folder through
 * `m_open`, and `Select` marks the tab.
 */
#include "desktop/views/local/FolderTabs.h"

#include "desktop/panels/TabButton.h"
#include "desktop/views/local/LocalPlace.h"
#include "ui/Icon.h"
#include "ui/Panels.h"
#include "ui/Prompts.h"
#include "ui/Theme.h"

namespace Quillmere {

namespace {

constexpr int Height = 34;
constexpr int Spacing = 8;
constexpr int WidestTab = 204;

}

FolderTabs::FolderTabs(Window& frame, std::function<void(const QString& folder)> open)
    : Border({.Height = Height + 2}),
      m_frame(frame),
      m_open(std::move(open)),
      m_row(new HStack(Spacing)),
      m_more(new Button(new Icon(AppIconKind::More, 18, Colors::Secondary), [this] { Spawn(this, ChooseHidden()); },
                        {.Size = {30, 30}, .Padding = 0, .V = Center, .Style = "flat", .ToolTip = "更多文件夹"}))
{
    SetContent(new Columns("auto,auto", {.Spacing = Spacing}, {m_row, m_more}));
    // Fitting shows and hides children of this element, so it waits until the layout that changed
    // the size is over.
    SizeChanged += [this] { PostAfterLayout(this, [this] { Fit(); }); };
    SetFolders({});
}

void FolderTabs::SetFolders(const QStringList& folders)
{
    // The test for no tabs lets the constructor's first call through. Its empty list equals the
    // initial `m_folders`, and without the test the tab for all files would be missing until a
    // folder is added.
    if (!m_tabs.empty() && folders == m_folders)
        return;
    m_folders = folders;
    m_row->Clear();
    m_tabs.clear();
    Add("", "全部文件");
    for (const QString& folder : folders)
        Add(folder, FolderName(folder));
    // New tabs are unmarked. If the selected folder is no longer among them, none is marked until
    // the next `Select`.
    Select(m_selected);
}

void FolderTabs::Add(const QString& folder, const QString& label)
{
    auto* tab = new TabButton(label, [=, this] { m_open(folder); },
                              {.Height = Height, .MaxWidth = WidestTab, .Padding = {12, 0}});
    if (label != folder)
        tab->Set({.ToolTip = folder});
    tab->setObjectName(folder);
    m_row->Add(tab);
    m_tabs.push_back({folder, tab, tab->Measure({Unlimited, Height}).width()});
}

void FolderTabs::Select(const QString& folder)
{
    m_selected = folder;
    for (const Tab& tab : m_tabs)
        tab.Button->Select(tab.Folder == folder);
    Fit();
}

// The selected tab is shown whatever the room, so its width and the menu button's are set aside
// first. Example: tabs of 100, 120 and 90 in a width of 300, the third selected. They want 334 - 8
// = 326, too much. `used` starts at 30 + 98 = 128; the first tab makes it 236 and is shown, the
// second 364 and is hidden.
void FolderTabs::Fit()
{
    int wanted = 0, used = m_more->Own().Size.width();
    for (const Tab& tab : m_tabs) {
        wanted += tab.Width + Spacing;
        used += tab.Folder == m_selected ? tab.Width + Spacing : 0;
    }
    const bool isTooMuch = wanted - Spacing > width();
    for (const Tab& tab : m_tabs) {
        const bool isSelected = tab.Folder == m_selected;
        const int needed = isSelected ? 0 : tab.Width + Spacing;
        tab.Button->Show(!isTooMuch || isSelected || used + needed <= width());
        used += needed; // those after one that is hidden are hidden, too
    }
    m_more->Show(isTooMuch);
}

// Menu items are numbered from 1, as 0 means that nothing was chosen. `folders` is a list of its
// own, so the number still leads to the right folder if the tabs are rebuilt while the menu is
// open.
Task<> FolderTabs::ChooseHidden()
{
    std::vector<MenuItem> items;
    QStringList folders;
    for (const Tab& tab : m_tabs)
        if (!tab.Button->IsShown()) {
            folders += tab.Folder;
            items.push_back({int(folders.size()), AsMenuText(FolderName(tab.Folder))});
        }
    const QPoint below = m_more->BoxInWindow().bottomLeft() + QPoint(0, 1);
    if (const int chosen = co_await For(this, ShowMenu(&m_frame, items, below)))
        m_open(folders[chosen - 1]);
}

}
