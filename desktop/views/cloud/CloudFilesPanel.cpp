/*
 * Shows a cloud folder as a list or as tiles, with the drive tabs, the path and the tools around
 * it. It decides nothing itself: clicks are passed on as events such as FolderWanted or
 * MoreWanted, and the owner answers through the Show, Offer and Enable methods. Both forms stand
 * on the same ListItems, so rows and selection are shared, and a row number means the same file in
 * either.
 */
#include "desktop/views/cloud/CloudFilesPanel.h"

#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"
#include "desktop/views/FolderPath.h"
#include "desktop/views/cloud/CloudDrive.h"
#include "desktop/views/cloud/CloudFileTiles.h"
#include "desktop/views/cloud/CloudNavigationState.h"
#include "ui/Kit.h"

#include <QLocale>

namespace Quillmere {

namespace {

using Cell = Bound<CloudFile>;

const Properties Quiet{.V = Center, .FontSize = 12, .Foreground = Colors::Secondary};

ListCell NameCell(Cell file)
{
    auto* cell = new FileNameCell;
    return {cell, [=] {
                const QString extension = FileNameParts::From(file->Name, file->IsDirectory).Extension;
                cell->Bind(file->Name, file->IsDirectory, extension, file->Name);
            }};
}

QString KindText(const CloudFile& file)
{
    return FilePresentation::KindText(file.IsDirectory, FileNameParts::From(file.Name, file.IsDirectory).Extension);
}

QString SizeText(const CloudFile& file)
{
    return FilePresentation::SizeText(file.IsDirectory, file.SizeBytes);
}

ListCell TimeCell(Cell file, bool isNarrow)
{
    auto* time = new FileTimeCell(isNarrow);
    return {time, [=] { time->Bind(file->ModifiedAt); }};
}

BreadcrumbSegment SegmentOf(const CloudLocation& folder)
{
    const QString label = folder.Id.isNull() ? "未知层级" : folder.Name.isNull() ? "目录（名称未知）" : folder.Name;
    return {label, folder.Id, label};
}

Button* DriveTab(const CloudDrive& drive, std::function<void()> click)
{
    return new Button(drive.Name, std::move(click), {.Height = 30, .MinHeight = 30, .V = Center});
}

// The cast isn't checked, so the button's content must be an Icon. Applying the icon's own picture
// again changes just its colour.
void Mark(Button* button, bool isOn)
{
    auto* icon = static_cast<Icon*>(button->Content());
    icon->Apply(icon->Picture(), isOn ? Colors::Accent : Colors::Secondary);
    button->Set({.Background = isOn ? Colors::SelectedBack : Colors::Transparent});
}

}

CloudFilesPanel::CloudFilesPanel(Window& frame, ListItems<CloudFile>& files)
    : Border({.Background = Colors::White, .Border = Colors::Border, .Radius = 8, .Padding = 8}),
      m_baidu(DriveTab(CloudDrive::Baidu, [this] { DriveWanted(CloudDrive::Baidu); })),
      m_quark(DriveTab(CloudDrive::Quark, [this] { DriveWanted(CloudDrive::Quark); })),
      m_count(new TextBlock({}, Quiet)),
      m_path(new FolderPath(frame, [this](const QString& id) { FolderWanted(id); })),
      m_listButton(ToolButton(AppIconKind::List, "列表", [this] { TilesWanted(false); })),
      m_tilesButton(ToolButton(AppIconKind::Grid, "平铺", [this] { TilesWanted(true); })),
      m_upload(ToolButton(AppIconKind::Upload, "上传", [this] { UploadWanted(); })),
      m_newFolder(ToolButton(AppIconKind::FolderPlus, "新建文件夹", [this] { NewFolderWanted(); })),
      m_menu(ToolButton(AppIconKind::More, "网盘操作",
                        [this] { MenuWanted(m_menu->BoxInWindow().bottomLeft() + QPoint(0, 1)); })),
      m_list(new GridView<CloudFile>(files, {.Row = RowHeight, .Header = RowHeight})),
      m_tiles(new CloudFileTiles(files)),
      m_placeholders{new ListPlaceholder, new ListPlaceholder},
      m_status(new OverflowText({}, Quiet)),
      m_more(new Button("", [this] { MoreWanted(); }, {.Size = {100, 28}, .MinHeight = 28, .V = Center}))
{
    // Both forms lie in the same cell of the grid; ShowAsTiles keeps one of them visible.
    auto* lists = new Grid("*", "*", {m_list, m_tiles});
    auto* foot = new Columns("*,auto", {.Spacing = 12}, {m_status, m_more});
    SetContent(new Rows("36,40,*,28", {Head(), Tools(), lists, foot}));
    const std::array<ListView*, 2> forms{m_list, m_tiles};
    // Either form has its own placeholder, since it is laid over that form; the indexes of the two
    // arrays must therefore match.
    for (size_t i = 0; i < forms.size(); i++) {
        forms[i]->SetOverlay(m_placeholders[i]);
        m_placeholders[i]->LeadTo(forms[i]);
        forms[i]->DoubleClick += [this](int row) { OpenWanted(row); };
    }
    m_path->BackWanted += [this] { BackWanted(); };
    m_path->UpWanted += [this] { UpWanted(); };
    SetColumns(false);
    // An empty text hides the button until the owner offers more.
    OfferMore("");
    NameParts();
}

// Qt can look objects up by these names, through findChild or in style sheets, so changing one can
// break a lookup elsewhere without an error from the compiler.
void CloudFilesPanel::NameParts()
{
    m_baidu->setObjectName("baidu");
    m_quark->setObjectName("quark");
    m_listButton->setObjectName("list");
    m_tilesButton->setObjectName("tile");
    m_upload->setObjectName("upload");
    m_newFolder->setObjectName("newFolder");
    m_menu->setObjectName("operations");
    m_list->setObjectName("files");
    m_status->setObjectName("status");
    m_more->setObjectName("more");
}

Element* CloudFilesPanel::Head()
{
    return new Columns("*,30", {.Spacing = 8},
                       {new HStack(8, {m_baidu, m_quark, m_count}),
                        ToolButton(AppIconKind::Refresh, "刷新", [this] { RefreshWanted(); })});
}

Element* CloudFilesPanel::Tools()
{
    return new Columns(
        "*,auto,auto", {.Spacing = 8},
        {m_path, new HStack(4, {m_listButton, m_tilesButton}), new HStack(4, {m_upload, m_newFolder, m_menu})});
}

// Called on every resize, so it returns early while the form stays the same and the columns aren't
// set up anew. The width of the time column and the form of its cells change together: 112 for the
// narrow one, 148 for the wide.
void CloudFilesPanel::SetColumns(bool isNarrow)
{
    if (m_isNarrow == isNarrow)
        return;
    m_isNarrow = isNarrow;
    m_list->SetColumns({{.Header = "名称", .Width = "*>=280", .Cell = NameCell},
                        {.Header = "类型", .Width = "78", .Cell = TextCell<CloudFile>(KindText)},
                        {.Header = "文件大小", .Width = "96", .Cell = TextCell<CloudFile>(SizeText)},
                        {.Header = "修改时间", .Width = isNarrow ? "112" : "148", .Cell = [=](Cell file) {
                             return TimeCell(file, isNarrow);
                         }}});
}

void CloudFilesPanel::Resize(int width)
{
    // A width of exactly WideFrom still counts as wide.
    SetColumns(width < FileTimeCell::WideFrom);
}

ListView& CloudFilesPanel::Shown() const
{
    return m_tiles->IsShown() ? static_cast<ListView&>(*m_tiles) : *m_list;
}

// Visibility is switched first, because Shown() goes by it in the lines below. The button for more
// then gets the visible form as its successor.
void CloudFilesPanel::ShowAsTiles(bool isTiles)
{
    m_list->Show(!isTiles);
    m_tiles->Show(isTiles);
    Mark(m_listButton, !isTiles);
    Mark(m_tilesButton, isTiles);
    m_more->SetSuccessor(&Shown());
    const std::vector<int>& selected = Shown().Items().Selected();
    // The selection is shared but the scroll position isn't, so the other form may stand
    // elsewhere. The first selected index is brought into view; without a selection nothing moves.
    if (!selected.empty())
        Shown().BringIntoView(selected[0]);
}

// Probes the item at the left end of the bottom line of pixels and counts from the start of the
// list, including what has been scrolled past. Index 11 there gives 12. Where nothing lies there,
// as when 5 rows end higher up, the whole count is returned.
int CloudFilesPanel::CountInSight() const
{
    const int last = Shown().IndexAt({1, Shown().height() - 1});
    return last < 0 ? Shown().Items().Count() : last + 1;
}

// Compares addresses, so `drive` must be one of the two static objects; for a copy neither tab
// would be marked.
void CloudFilesPanel::ShowDrive(const CloudDrive& drive)
{
    m_baidu->Set({.Style = &drive == &CloudDrive::Baidu ? "primary" : "flat"});
    m_quark->Set({.Style = &drive == &CloudDrive::Quark ? "primary" : "flat"});
}

// Goes through the path once for the segments and for the joined text, such as "A > B". Back
// depends on the places visited, up on a known parent, so one can be enabled without the other.
void CloudFilesPanel::ShowPlace(const CloudNavigationState& place)
{
    std::vector<BreadcrumbSegment> segments;
    QStringList labels;
    for (const CloudLocation& folder : place.Path()) {
        segments.push_back(SegmentOf(folder));
        labels += segments.back().Label;
    }
    m_path->ShowPath(std::move(segments), labels.join(" > "));
    m_path->Enable(place.WayBack() > 0, !place.ParentId().isNull());
}

// The locale groups the digits: 1234 reads "1,234 项".
void CloudFilesPanel::ShowCount(int count)
{
    m_count->SetText(QLocale(QLocale::Chinese).toString(count) + " 项");
}

// Both forms are told, also the hidden one, so that switching between them shows the same message.
// A state without a title takes the placeholder away.
void CloudFilesPanel::ShowPlaceholder(const ListPlaceholder::State& state)
{
    for (ListPlaceholder* placeholder : m_placeholders) {
        placeholder->Tell(state);
        placeholder->Show(!state.Title.isEmpty());
    }
}

void CloudFilesPanel::ShowStatus(const QString& text)
{
    m_status->SetText(text);
}

// The text decides whether the button is seen, `isEnabled` whether it can be pressed. A text with
// `isEnabled` false leaves it visible but idle, for instance to say that something is going on.
void CloudFilesPanel::OfferMore(const QString& text, bool isEnabled)
{
    m_more->SetText(text);
    m_more->Enable(isEnabled);
    m_more->Show(!text.isEmpty());
}

void CloudFilesPanel::OfferUpload(bool isOffered)
{
    m_upload->Show(isOffered);
}

// Separate from OfferUpload, which shows or hides the button: enabling an upload that isn't
// offered doesn't make it appear. The two rights are independent, as a folder may allow one
// without the other.
void CloudFilesPanel::EnableChanges(bool canUpload, bool canMakeFolders)
{
    m_upload->Enable(canUpload);
    m_newFolder->Enable(canMakeFolders);
}

}
