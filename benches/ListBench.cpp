/*
 * Fills a list of documents with 20,000 made-up rows and times what a user does to it, first in a
 * grid with nine columns, then in tiles. Each view gets its own window but shares one `ListItems`,
 * which `MeasureView` refills before it starts. A timed turn runs an action, handles the events it
 * causes and waits for the windowing system, so drawing counts as well. The measurements build on
 * one another: later ones find the scroll position, selection and order that earlier ones left.
 */
#include "benches/Figures.h"
#include "ui/Application.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QCollator>
#include <QWheelEvent>

using namespace Quillmere;

namespace {

// One row's data, with its texts made beforehand so that filling a cell only copies strings.
// `MakeDocuments` fills the members by position, so their order here has to match the order there.
struct Document
{
    QString Title;
    QString Number;
    QString Size;
    QString Status;
    QString Issued;
    QString Effective;
    // The collation key of the title, computed once. Sorting then compares finished keys and
    // needn't collate two titles at each comparison. Keys can be compared only if they come from
    // equally configured collators; one collator makes them all here.
    QCollatorSortKey Place;
};

std::vector<Document> MakeDocuments()
{
    const char* const subjects[] = {"工业阀门", "建筑用保温材料", "城市轨道交通车辆", "食品接触用纸制品",
                                    "医用防护手套"};
    const char* const kinds[] = {"密封性能试验方法", "通用技术条件", "术语和定义",
                                 "数据接口规范 第2部分：传输协议与报文格式"};
    const QCollator names;
    std::vector<Document> documents;
    // Multiplying and taking the remainder spreads the values without randomness, so each run gets
    // the same rows. 7919 shares no factor with 20,000, so each part number from 0 to 19,999
    // occurs once and the titles start out of order. For i = 1 the year is 2016, the part 7919,
    // the number XB/T 10250-2016 and the size 1.7 MB.
    for (int i = 0; i < 20'000; i++) {
        const QString year = QString::number(2009 + i * 7 % 16);
        const QString title =
            QStringLiteral("%1%2 第 %3 部分").arg(subjects[i % 5], kinds[i * 3 % 4]).arg(i * 7919 % 20'000);
        documents.push_back({title, QStringLiteral("XB/T %1-%2").arg(10213 + i * 37 % 80000).arg(year),
                             QString::number(0.4 + i * 13 % 97 / 10.0, 'f', 1) + " MB", i % 3 ? "现行" : "即将实施",
                             year + "-03-01", year + "-09-01", names.sortKey(title)});
    }
    return documents;
}

// Builds the elements once and returns them with a function that fills them. The function reads
// the document when it runs, not when the cell is built. It captures the pointers by value because
// the locals are gone by then.
ListCell TitleCell(Bound<Document> document)
{
    auto* title = new TextBlock({}, {.FontSize = 14});
    auto* number = new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary});
    return {new Columns("28,*", {.Margin = {10, 5}, .Spacing = 6},
                        {new Icon(AppIconKind::FilePdf, 20), new Rows("24,18", {title, number})}),
            [=] {
                title->SetText(document->Title);
                number->SetText(document->Number);
            }};
}

// Nothing in it depends on the document, so its filling function is empty. Three such columns add
// the cost of three buttons to each row.
ListCell ButtonCell(Bound<Document>)
{
    auto* button = new Button(new Icon(AppIconKind::Download, 18),
                              {.Width = 30, .Height = 30, .Padding = 0, .H = Center, .Style = "ghost"});
    return {button, [] {}};
}

// Turns a member pointer into a column's cell, so that the plain text columns share one
// implementation. The pointer is captured by value, as the cell outlives this call.
auto Text(QString Document::* member)
{
    return TextCell<Document>([member](const Document& document) { return document.*member; });
}

/// A cloud drive's tile.
ListCell Tile(Bound<Document> document)
{
    auto* title = new TextBlock;
    auto* size = new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary});
    return {new Columns("32,*", {.Padding = {8, 0}, .Spacing = 8},
                        {new Icon(AppIconKind::FilePdf, 32), new Rows("19,16", {.V = Center}, {title, size})}),
            [=] {
                title->SetText(document->Title);
                size->SetText(document->Size);
            }};
}

// The grid comes back without a parent; `MeasureView` gives it to its window, which then owns it.
GridView<Document>* NewList(ListItems<Document>& documents)
{
    auto* list = new GridView(documents, {.Row = 52});
    list->SetColumns({{.Header = "资料名称 / 编号", .Width = "*>=220", .Cell = TitleCell},
                      {.Header = "文件大小", .Width = "76", .Cell = Text(&Document::Size)},
                      {.Header = "状态", .Width = "76", .Cell = Text(&Document::Status)},
                      {.Header = "发布日期", .Width = "96", .Cell = Text(&Document::Issued)},
                      {.Header = "实施日期", .Width = "96", .Cell = Text(&Document::Effective)},
                      {.Header = "更新时间", .Width = "96", .Cell = Text(&Document::Effective)},
                      {.Width = "38", .Cell = ButtonCell},
                      {.Width = "38", .Cell = ButtonCell},
                      {.Width = "38", .Cell = ButtonCell}});
    return list;
}

/// Times an action with its events, its drawing and the windowing system's answer.
double MillisecondsOf(const std::function<void()>& action)
{
    const double start = Milliseconds();
    action();
    QCoreApplication::processEvents();
    // Without this wait the time would end once the drawing was requested, not when the windowing
    // system had dealt with it.
    static_cast<QGuiApplication*>(qApp)->sync();
    return Milliseconds() - start;
}

/// Times each of the turns: `action` gets 0, 1, 2…
void Measure(const QString& name, int turns, const std::function<void(int)>& action)
{
    std::vector<double> times;
    for (int i = 0; i < turns; i++)
        times.push_back(MillisecondsOf([&] { action(i); }));
    Print(qPrintable(name), std::move(times));
}

// Sends one notch downwards, 120 units of angle, straight to the list. `sendEvent` returns after
// the list has handled it, so the caller's turn includes that work. The point has to lie within
// the list, which is 1320 by 800 here.
void TurnWheel(ListView& list)
{
    const QPointF at(600, 300);
    QWheelEvent notch(at, list.mapToGlobal(at), {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&list, &notch);
}

void MeasureView(const QString& name, ListItems<Document>& documents, ListView* list)
{
    const std::vector<Document> all = MakeDocuments();
    documents.Set(all);
    QWidget window;
    window.resize(1320, 800);
    // The window deletes the list when this function returns. `documents` belongs to `main` and
    // outlives both views.
    list->setParent(&window);
    list->resize(window.size());
    std::printf("%s_first_frame %.2f ms\n", qPrintable(name), MillisecondsOf([&] { window.show(); }));
    // Lets work left over from the first frame finish, so that it doesn't count towards the first
    // notches. These times are dropped.
    for (int i = 0; i < 20; i++)
        MillisecondsOf([] {});

    Measure(name + "_wheel_notch", 900, [&](int) { TurnWheel(*list); });
    Measure(name + "_far_jump", 200, [&](int i) { list->ScrollTo(i * 7919 % 100'000); });
    list->ScrollTo(0);
    Measure(name + "_select_next", 200, [&](int i) { documents.Select({i % 10}); });
    // Even turns select everything and odd ones clear it, so each turn has a change to show.
    Measure(name + "_select_all", 50, [&](int i) { i % 2 ? documents.Select({}) : documents.SelectAll(); });
    Measure(name + "_update_one", 200, [&](int i) { documents.Update(i % 10, all[i]); });

    const auto byName = [](const Document& a, const Document& b) { return a.Place < b.Place; };
    Measure(name + "_sort_by_name", 50, [&](int i) { documents.Sort(byName, i % 2); });

    // 200 documents a page: turn 99 takes 19,800 to 19,999, the last ones. More turns or larger
    // pages would run past the end of `all`.
    const auto page = [&](int i) { return std::vector(all.begin() + i * 200, all.begin() + (i + 1) * 200); };
    const auto grow = [&](int i) {
        TurnWheel(*list);
        documents.Append(page(i));
    };
    documents.Set({});
    Measure(name + "_add_page_sorted", 100, grow);
    // The series before this one adds its pages after the sorts by name; dropping the comparison
    // here lets the next one add them unsorted.
    documents.Sort(nullptr);
    documents.Set({});
    Measure(name + "_add_page", 100, grow);
}

}

/// Whether 20,000 documents are cheap, with nine columns and three buttons a row, and as tiles.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    ListItems<Document> documents(SelectionMode::Extended);
    MeasureView("list", documents, NewList(documents));
    MeasureView("tiles", documents, new TileView(documents, {184, 56}, Tile, {.Padding = 4}));
    return 0;
}
