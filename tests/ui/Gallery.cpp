/*
 * Shows the controls in their styles and states in a single window, for looking at or for taking a
 * picture. The functions at the top each build one part of the page and main puts them together.
 * Without an argument the program runs until it is closed. With a file name it lets the layout
 * settle, prints a description of what is shown, saves a picture under that name and ends, with
 * exit code 1 if saving failed.
 */
#include "ui/Application.h"
#include "ui/Kit.h"
#include "ui/OverflowText.h"
#include "ui/ShownList.h"
#include "ui/icons/AppBrand.h"

#include <QApplication>

#include <cstdio>

using namespace Quillmere;

// Returns a Panel and not just an Element, because main adds one more button to it later. Each
// style gets a row with its name, a plain button, a disabled one, one with icon and text and one
// with an icon alone, so that the styles can be compared down a column.
static Panel* Buttons()
{
    auto* rows = new VStack(8);
    for (const char* style : {"", "primary", "secondary", "ghost", "flat", "favorite-action", "danger", "directory-row",
                              "settings-selected", "navigation", "navigation-selected"}) {
        // The two styles named here get white icons; for the others the default QColor is invalid,
        // so no colour is given. The empty style stands for the default look and is labelled as
        // such below.
        const QColor color = QStringList{"primary", "danger"}.contains(style) ? Colors::White : QColor();
        rows->Add(new HStack(
            8,
            {
                new TextBlock(*style ? style : "(默认)", {.Width = 130, .Foreground = Colors::Secondary, .V = Center}),
                new Button("下载资料", {.Style = style}),
                new Button("已停用", {.Style = style, .Enabled = false}),
                new Button(new HStack(6, {new Icon(AppIconKind::Star, 18, color), new TextBlock("收藏")}),
                           {.Style = style}),
                new Button(new Icon(AppIconKind::Download, 18, color),
                           {.Style = style, .Width = 34, .Padding = 0, .ToolTip = "下载资料"}),
            }));
    }
    return rows;
}

static Element* Texts()
{
    // The two long texts have the same width limit: the first is cut and the second wraps. The
    // tool tip contains markup on purpose, to show that it appears as it is written. The last
    // text, six characters repeated sixty times, is far too long for a height of 80 and so makes
    // the viewer scroll.
    return new VStack(
        8, {
               new TextBlock("标准文库 ABC 123 gjpq", {.FontSize = 20, .Weight = 700}),
               new HStack(
                   8, {new TextBlock("16 号字 Title", {.FontSize = 16, .V = Center}),
                       new TextBlock("14 号字 Text", {.V = Center}),
                       new TextBlock("12 号字 Note", {.FontSize = 12, .V = Center, .Foreground = Colors::Secondary})}),
               new TextBlock("这一行太长，放不下的部分以省略号结尾，完整的内容请看提示。Only the beginning is shown.",
                             {.MaxWidth = 300, .ToolTip = "<b>原样</b>"}),
               new TextBlock(
                   "这一段会换行：如果上一次操作结果不确定，请先到原账号网盘核实。仅收到网络响应或刷新文件列表，都不"
                   "能证明上一次操作已经结束。",
                   {.MaxWidth = 300, .Wrap = true, .Selectable = true}),
               new Border({.Background = Colors::Panel, .Border = Colors::Border, .Radius = 8, .Padding = 16},
                          new VStack(12, {new TextBlock("卡片", {.Weight = 700}), new TextBlock("内容")})),
               new Columns("3*,2*,80", {.Spacing = 8},
                           {new Border({.Background = Colors::SelectedBack, .Height = 24}),
                            new Border({.Background = Colors::WarningBack, .Height = 24}),
                            new Border({.Background = Colors::SuccessBack, .Height = 24})}),
               new ScrollViewer(new TextBlock(QString("滚动的内容，").repeated(60), {.Wrap = true}), {.Height = 80}),
           });
}

// Fills the fields by calls after their construction, since the text, the check marks and the
// progress aren't among the properties given here. Some fields are both filled and disabled,
// because that look differs from an empty disabled field.
static Element* Fields()
{
    auto* filled = new TextBox({.Height = 40});
    filled->SetText("已填写的文字 Text");
    auto* wrong = new TextBox;
    wrong->SetInvalid(true);
    wrong->SetText("名称/不可用");
    auto* off = new TextBox({.Enabled = false});
    off->SetText("已停用");
    auto* password = new PasswordBox({.Placeholder = "请输入密码"});
    password->SetText("geheim");
    auto* notes = new MultiLineTextBox({.Height = 90, .Placeholder = "备注"});
    notes->SetText("第一行\n第二行");
    auto* checked = new CheckBox("我已在原账号网盘中确认上一次操作已经结束。");
    checked->Check(true);
    auto* checkedOff = new CheckBox("已停用", {.Enabled = false});
    checkedOff->Check(true);
    // Shares the group "start" with the button made further down, so the two exclude each other.
    // The disabled one has an empty group name.
    auto* radio = new RadioButton("恢复上次使用的位置", "start");
    radio->Check(true);
    auto* progress = new ProgressBar;
    progress->SetValue(40);
    // The drawing's function captures nothing, so it can be called for every repaint long after
    // this function has returned.
    return new VStack(
        8, {
               new TextBox({.Placeholder = "搜索资料名称、标准编号或关键词"}),
               filled,
               wrong,
               off,
               password,
               notes,
               new HStack(8, {new ComboBox({"全部行业", "建筑工程"}), new ComboBox({"最近更新"}, {.Width = 104}),
                              new ComboBox({"全部分类"}, {.Enabled = false}),
                              new ComboBox({"用于检查完整提示及省略显示的较长原创分类名称"}, {.Width = 120})}),
               checked,
               new HStack(16, {new CheckBox("未选"), checkedOff, new CheckBox("停用", {.Enabled = false})}),
               new HStack(
                   16, {radio, new RadioButton("全部资料", "start"), new RadioButton("停用", "", {.Enabled = false})}),
               progress,
               new HStack(8, {new Image(AppBrand::Logo(96).toImage(), {.Width = 32, .Height = 32}),
                              new Drawing([](QPainter& painter, const QRect& room) { painter.drawEllipse(room); },
                                          {.Width = 32, .Height = 32, .Padding = 1})}),
           });
}

// Lays out the whole set of icons in rows of fourteen. The numbers are cast to AppIconKind, so its
// values have to run from 0 to Count - 1 without gaps.
static Element* Icons()
{
    auto* rows = new VStack(10);
    StackPanel* row = nullptr;
    for (int i = 0; i < AppIcons::Count; i++) {
        // True for 0, 14, 28 and so on. As the first round already starts a row, the pointer is
        // set before it is used below.
        if (i % 14 == 0)
            row = rows->Add(new HStack(11));
        const auto icon = AppIconKind(i);
        // Add returns the element it was given, so the properties can be set in the same
        // statement.
        row->Add(new Icon(icon, 20))->Set({.ToolTip = AppIcons::Define(icon).Label, .HitTest = true});
    }
    return rows;
}

// A coroutine that waits for the menu and then for the dialog or message that was chosen. It holds
// plain pointers across these waits, so the window and the button have to outlive it. An id
// without a branch below ends it with nothing done.
static Task<> Ask(Window* window, Button* button)
{
    // Four pixels below the button's lower left corner, in the coordinates of the window that the
    // menu is given.
    const QPoint below = button->BoxInWindow().bottomLeft() + QPoint(0, 4);
    const int id = co_await ShowMenu(
        window, {{1, "选择文件夹…\tCtrl+O"}, {2, "保存为…"}, {}, {3, "显示消息"}, {4, "不可用", false}}, below);
    if (id == 1)
        co_await PickFolder(window, "选择下载文件夹");
    else if (id == 2)
        co_await PickNewFile(window, "保存", "资料.xlsx", "Excel 工作簿 (*.xlsx)");
    else if (id == 3)
        co_await ShowMessage(window, "确认删除", "“建筑用保温材料术语和定义”将移到回收站。", {"删除", "取消"});
}

struct SampleFile
{
    QString Name;
    AppIconKind Icon;
    int Size;
};

// Returns the elements of a cell together with the function that fills them from the bound file.
// The elements are made once, and the function can run again when the file changes. It captures
// the pointers by value, as the local variables are gone by then. Both the table and the tiles use
// it.
static ListCell NameCell(Bound<SampleFile> file)
{
    auto* icon = new Icon(AppIconKind::File, 20);
    auto* name = new OverflowText;
    return {new Columns("28,*", {.Margin = {10, 0}, .Spacing = 4}, {icon, name}), [=] {
                icon->Apply(file->Icon);
                name->SetText(file->Name);
            }};
}

static ListCell OpenCell(Bound<SampleFile>)
{
    const Properties look{
        .Width = 30, .Height = 30, .Padding = 0, .H = Center, .Style = "ghost", .ToolTip = "收藏资料"};
    // The button looks the same for every file, so there is nothing to fill in and the parameter
    // has no name.
    return {new Button(new Icon(AppIconKind::Star, 18), look), [] {}};
}

// Shows one set of files as a table and as tiles. Both views refer to the caller's list, which
// must therefore outlive them; main declares it before the window for that reason.
static Element* Lists(ListItems<SampleFile>& files)
{
    std::vector<SampleFile> samples;
    // The sizes run 0, 37, 74, 11 and so on, so they are out of order and sorting has a visible
    // effect. They repeat after 100 files, which gives pairs of equal sizes too.
    for (int i = 0; i < 200; i++)
        samples.push_back(
            {QStringLiteral("城市轨道交通车辆 第 %1 部分.pdf").arg(i + 1), AppIconKind::FilePdf, i * 37 % 100});
    files.Set(samples);
    auto* list = new GridView(files, {.Row = 40});
    // The size column shows text but compares the numbers: as text, "37 MB" would come before "4
    // MB".
    list->SetColumns(
        {{.Header = "名称", .Width = "*>=160", .Cell = NameCell},
         {.Header = "文件大小",
          .Width = "96",
          .Cell = TextCell<SampleFile>([](const SampleFile& file) { return QString::number(file.Size) + " MB"; }),
          .Less = [](const SampleFile& a, const SampleFile& b) { return a.Size < b.Size; }},
         {.Header = "收藏", .Width = "38", .Cell = OpenCell, .HeaderAlign = Center}});
    // The selection is made on the list and not on a view, so it belongs to both views alike.
    files.Select({1, 3});
    return new Columns("*,*", {.Spacing = 24}, {list, new TileView(files, {184, 56}, NameCell, {.Padding = 4})});
}

int main(int count, char** arguments)
{
    QApplication application(count, arguments);
    PrepareUi(application);
    Panel* buttons = Buttons();
    // Destroyed after the window, as it is declared first, so the views don't outlive the list
    // they show.
    ListItems<SampleFile> files(SelectionMode::Extended);
    Window window(
        {.Title = "控件一览", .Size = {1400, 860}},
        new Rows("580,*", {.Padding = 20, .Background = Colors::White},
                 {new Columns("*,*,*", {.Spacing = 24}, {buttons, new VStack(24, {Texts(), Icons()}), Fields()}),
                  Lists(files)}));
    auto* ask = new Button("更多…", {.H = Align::Left});
    // Added after the button is made, because the handler needs the pointer to place the menu. It
    // captures local variables of main by reference, which stay valid while exec() runs below.
    ask->Click += [&] { Spawn(&window, Ask(&window, ask)); };
    buttons->Add(ask);
    window.Show();
    if (count < 2)
        return application.exec();
    // No event loop runs in this mode, so layout and painting get their turn here, before the
    // window is described and grabbed.
    for (int i = 0; i < 10; i++)
        application.processEvents();
    puts(qPrintable(Describe(ListShown(&window))));
    // Qt picks the image format from the ending of the file name.
    return window.grab().save(QString::fromLocal8Bit(arguments[1])) ? 0 : 1;
}
