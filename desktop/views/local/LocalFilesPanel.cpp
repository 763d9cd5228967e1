/*
 * Puts together the view of the local files: folder tabs, a row of tools, the grid with its
 * placeholder, and a foot with status and count. It reads no files and decides on no place: clicks
 * go out as events, and the owner answers by calling the methods that show a place, a text or a
 * button. If the local data can't be read, one message takes the place of all this.
 */
#include "desktop/views/local/LocalFilesPanel.h"

#include "desktop/shell/FileCells.h"
#include "desktop/views/FolderPath.h"
#include "desktop/views/local/FolderTabs.h"
#include "desktop/views/local/LocalFileGrid.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

const Properties Small{.V = Center, .FontSize = 12, .Foreground = Colors::Secondary};

}

// `Tools` and `Foot` run while the members are still being initialized, and use the path, the
// format box, the menu, the status, the count and the button for more. These must therefore be
// declared before `m_rows`.
LocalFilesPanel::LocalFilesPanel(Window& frame, ListItems<LocalEntry>& entries, const Observable<QStringList>& added)
    : Border({.Background = Colors::White, .Border = Colors::Border, .Radius = 8, .Padding = 8}),
      m_added(added),
      m_folders(new FolderTabs(frame, [this](const QString& folder) { FolderWanted(folder); })),
      m_path(new FolderPath(frame, [this](const QString& folder) { FolderWanted(folder); })),
      m_format(new ComboBox({"全部格式", "PDF", "Word", "Excel", "其他格式"},
                            {.MinWidth = 96, .Height = 30, .V = Center, .FontSize = 13})),
      m_menu(ToolButton(AppIconKind::More, "更多操作",
                        [this] { MenuWanted(m_menu->BoxInWindow().bottomLeft() + QPoint(0, 1)); })),
      m_grid(new LocalFileGrid(entries, added)),
      m_status(new OverflowText({}, Small)),
      m_count(new TextBlock({}, Small)),
      m_more(new Button("加载更多", [this] { MoreWanted(); },
                        {.Size = {100, 28}, .MinHeight = 28, .V = Center, .Visible = false})),
      m_rows(new Rows("auto,40,*,28", {m_folders, Tools(), m_grid, Foot()}))
{
    // The grid has a single cell, which lets `TellUnreadable` put its message where the rows were.
    // That method also relies on the content being a `Panel`.
    SetContent(new Quillmere::Grid("*", "*", {m_rows}));
    m_path->BackWanted += [this] { BackWanted(); };
    m_path->UpWanted += [this] { UpWanted(); };
    m_grid->SetOverlay(m_placeholder);
    m_placeholder->LeadTo(m_grid);
    m_menu->setObjectName("menu");
    m_status->setObjectName("status");
    m_more->SetSuccessor(m_grid);
    m_placeholder->Show(false);
    m_format->SelectionChanged += [this] { FormatChanged(); };
}

Element* LocalFilesPanel::Tools()
{
    Button* refresh = ToolButton(AppIconKind::Refresh, "刷新", [this] { RefreshWanted(); });
    return new Columns("*,auto,30,30", {.Spacing = 6}, {m_path, m_format, refresh, m_menu});
}

Element* LocalFilesPanel::Foot()
{
    return new Columns("*,auto,auto", {.Spacing = 12}, {m_status, m_count, m_more});
}

FileFormat LocalFilesPanel::Format() const
{
    // The number of the chosen item is the value, so the items of the box must stand in the same
    // order as those of `FileFormat`.
    return FileFormat(m_format->SelectedIndex());
}

void LocalFilesPanel::ShowPlace(const LocalPlace& place, bool canGoBack)
{
    // The tabs must be up to date before one is selected. A place outside the added folders gives
    // an empty name, which marks the tab for all files.
    m_folders->SetFolders(m_added);
    m_folders->Select(AddedFolderOf(place.Folder, m_added));
    m_folders->Show(place.Scope == LocalScope::AllFiles || place.Scope == LocalScope::Folder);
    m_path->ShowPath(BreadcrumbsOf(place, m_added), place.Folder);
    m_path->Enable(canGoBack, !FolderAbove(place, m_added).isEmpty());
    // Shows the columns without a search, as going to a place ends it. When a search is listed,
    // the browser sets them again.
    m_grid->ShowPlace(place.Scope);
}

void LocalFilesPanel::ShowPlaceholder(const ListPlaceholder::State& state)
{
    m_placeholder->Tell(state);
    // A state without a title means that there are files to see, and hides the placeholder.
    m_placeholder->Show(!state.Title.isEmpty());
}

// Can be called on each failure: the hidden rows show that the message has been added. Nothing
// here brings the rows back, which is why the text asks the user to open the program again.
void LocalFilesPanel::TellUnreadable(const QString& reason)
{
    if (!m_rows->IsShown())
        return; // it stands there already
    const QString text = reason + "\n请检查本地数据文件或磁盘权限，然后重新打开Tarvane。公共资料库仍可正常使用。";
    m_rows->Show(false);
    static_cast<Panel*>(Content())->Add(new VStack(
        {.Spacing = 20, .Margin = 24}, {new TextBlock("本地资料暂时无法读取", {.FontSize = 18, .Weight = 700}),
                                        new TextBlock(text, {.FontSize = 13, .Wrap = true, .Selectable = true})}));
}

void LocalFilesPanel::ShowStatus(const QString& text)
{
    m_status->SetText(text);
}

void LocalFilesPanel::ShowCount(const QString& text)
{
    m_count->SetText(text);
}

void LocalFilesPanel::OfferMore(bool isMore)
{
    m_more->Show(isMore);
}

// Below that width the time column takes 112 instead of 148. Calling this often costs little, as
// the grid rebuilds its columns only when the limit is crossed.
void LocalFilesPanel::Resize(int width)
{
    m_grid->SetNarrow(width < FileTimeCell::WideFrom);
}

}
