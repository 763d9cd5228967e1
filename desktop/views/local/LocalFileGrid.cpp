/*
 * Fits the columns of the file list to a layout made of the place, whether it is searched, and the
 * room. `ShowPlace` and `SetNarrow` each change their part and keep the other; `Apply` then
 * rebuilds the columns if anything differs, and restores the order. Each cell is an element
 * together with a function that fills it from the entry it is bound to. Entries that are missing
 * keep their row, but look faded and are called unavailable.
 */
#include "desktop/views/local/LocalFileGrid.h"

#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"
#include "ui/OverflowText.h"

namespace Quillmere {

namespace {

// Also serves `Apply` to recognize the column, so both must use this one constant.
constexpr char OpenedHeader[] = "打开时间";
const Properties Quiet{.Margin = {8, 0}, .FontSize = 12, .Foreground = Colors::Secondary};

using Cell = Bound<LocalEntry>;

// Makes the order of a column from a field of the entry. Whatever field is given must have `<`.
template <class Member>
auto By(Member LocalEntry::* member)
{
    return [=](const LocalEntry& a, const LocalEntry& b) { return a.*member < b.*member; };
}

ListCell NameCell(Cell entry)
{
    auto* cell = new FileNameCell;
    // Reads `entry` when it is called, not when the cell is made, so the same element can be
    // filled again.
    return {cell, [=] {
                const LocalFile& file = entry->File;
                cell->Bind(file.Name(), file.IsDirectory, file.Extension(), file.Name());
                cell->Fade(entry->IsMissing);
            }};
}

ListCell KindCell(Cell entry)
{
    auto* text = new OverflowText({}, Quiet);
    return {text, [=] {
                text->SetText(entry->IsMissing
                                  ? "不可用"
                                  : FilePresentation::KindText(entry->File.IsDirectory, entry->File.Extension()));
                text->Set({.ToolTip = entry->IsMissing ? "文件可能已移动、删除，或所在磁盘暂不可用。" : ""});
            }};
}

QString SizeText(const LocalEntry& entry)
{
    // A missing file is treated like a folder here, as its size says nothing about what is there
    // now.
    return FilePresentation::SizeText(entry.IsMissing || entry.File.IsDirectory, entry.File.Size);
}

ListCell TimeCell(Cell entry, bool isNarrow)
{
    auto* time = new FileTimeCell(isNarrow);
    return {time, [=] { time->Bind(entry->Time); }};
}

}

LocalFileGrid::LocalFileGrid(ListItems<LocalEntry>& entries, const Observable<QStringList>& added)
    : GridView(entries), m_added(added)
{
    // `m_layout` is still empty and so differs even from the default layout, which gets the first
    // columns made. From here on it has a value, as `ShowPlace` and `SetNarrow` need.
    Apply({});
}

void LocalFileGrid::ShowPlace(LocalScope scope, bool isSearched)
{
    // The search counts only in a folder. Elsewhere the folder column is there anyway, so a search
    // changes no layout and rebuilds nothing.
    Apply({scope, isSearched && scope == LocalScope::Folder, m_layout->IsNarrow});
}

void LocalFileGrid::SetNarrow(bool isNarrow)
{
    Apply({m_layout->Scope, m_layout->IsSearched, isNarrow});
}

void LocalFileGrid::Apply(Layout layout)
{
    if (layout == m_layout)
        return;
    m_layout = layout;
    // Remembers the order by header, before the columns are replaced, because a column's number
    // changes with the place: the size is number 3 among all files, but 2 in a folder, which has
    // no folder column. Without an order this is empty.
    const QString sorted = m_headers.value(SortedColumn());
    const SortDirection direction = Direction();
    const std::vector<Column> columns = MakeColumns();
    SetColumns(columns);
    m_headers.clear();
    for (const Column& column : columns)
        m_headers += column.Header;
    // The time must stay the last column in `MakeColumns`, as it is found by its number here. In
    // the other branch, a header that has gone gives -1, which leaves the list unsorted: the time
    // of opening, for example, exists only among the recent files.
    if (layout.Scope == LocalScope::Recent && sorted != OpenedHeader)
        Sort(int(m_headers.size()) - 1, SortDirection::Descending);
    else
        Sort(int(m_headers.indexOf(sorted)), direction);
}

std::vector<LocalFileGrid::Column> LocalFileGrid::MakeColumns() const
{
    const auto [scope, isSearched, isNarrow] = *m_layout;
    const bool isFolder = scope == LocalScope::Folder && !isSearched, isRecent = scope == LocalScope::Recent;
    std::vector<Column> columns{{.Header = "名称",
                                 .Width = isFolder ? "*>=280" : "2*>=280",
                                 .Cell = NameCell,
                                 .Less = By(&LocalEntry::ByName)}};
    if (!isFolder)
        columns.push_back(FolderColumn());
    columns.push_back({.Header = isRecent ? "类型/状态" : "文件类型",
                       .Width = "78",
                       .Cell = KindCell,
                       .Less = By(&LocalEntry::ByKind)});
    columns.push_back({.Header = "文件大小",
                       .Width = "96",
                       .Cell = TextCell<LocalEntry>(SizeText, Quiet),
                       .Less = [](const LocalEntry& a, const LocalEntry& b) { return a.File.Size < b.File.Size; }});
    columns.push_back({.Header = isRecent ? OpenedHeader : "修改时间",
                       .Width = isNarrow ? "112" : "148",
                       .Cell = [=](Cell entry) { return TimeCell(entry, isNarrow); },
                       .Less = By(&LocalEntry::Time)});
    return columns;
}

// The label is worked out from the added folders each time the cell is filled. The tooltip gives
// the full path, but only where the label differs from it.
LocalFileGrid::Column LocalFileGrid::FolderColumn() const
{
    return {.Header = "所在文件夹",
            .Width = "*>=160",
            .Cell =
                [this](Cell entry) {
                    auto* text = new OverflowText({}, Quiet);
                    return ListCell{text, [=, this] {
                                        const QString folder = entry->File.Folder();
                                        text->SetText(FolderLabel(folder, m_added));
                                        text->Set({.ToolTip = text->Text() == folder ? "" : folder});
                                    }};
                },
            .Less = By(&LocalEntry::ByFolder)};
}

}
