#include "ui/Application.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QWheelEvent>

#include <algorithm>
#include <cstdio>

using namespace Quillmere;

namespace {

struct Document
{
    QString Title;
    QString Number;
    QString Size;
    QString Status;
    QString Issued;
    QString Effective;
};

std::vector<Document> MakeDocuments()
{
    const char* const subjects[] = {"工业阀门", "建筑用保温材料", "城市轨道交通车辆", "食品接触用纸制品",
                                    "医用防护手套"};
    const char* const kinds[] = {"密封性能试验方法", "通用技术条件", "术语和定义",
                                 "数据接口规范 第2部分：传输协议与报文格式"};
    std::vector<Document> documents;
    for (int i = 0; i < 20'000; i++) {
        const QString year = QString::number(2009 + i * 7 % 16);
        documents.push_back({QString(subjects[i % 5]) + kinds[i * 3 % 4],
                             QStringLiteral("XB/T %1-%2").arg(10213 + i * 37 % 80000).arg(year),
                             QString::number(0.4 + i * 13 % 97 / 10.0, 'f', 1) + " MB", i % 3 ? "现行" : "即将实施",
                             year + "-03-01", year + "-09-01"});
    }
    return documents;
}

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

ListCell ButtonCell(Bound<Document>)
{
    auto* button = new Button(new Icon(AppIconKind::Download, 18),
                              {.Width = 30, .Height = 30, .Padding = 0, .H = Center, .Style = "ghost"});
    return {button, [] {}};
}

auto Text(QString Document::* member)
{
    return TextCell<Document>([member](const Document& document) { return document.*member; });
}

/// Events, drawing and the windowing system's answer.
double MillisecondsOf(const std::function<void()>& action)
{
    QElapsedTimer timer;
    timer.start();
    action();
    QCoreApplication::processEvents();
    static_cast<QGuiApplication*>(qApp)->sync();
    return double(timer.nsecsElapsed()) / 1e6;
}

void Print(const char* name, std::vector<double> times)
{
    std::sort(times.begin(), times.end());
    std::printf("%s_p50 %.2f ms\n", name, times[times.size() / 2]);
    std::printf("%s_p99 %.2f ms\n", name, times[times.size() * 99 / 100]);
}

}

/// How fast a long list scrolls, with nine columns and three buttons a row.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    ListItems<Document> documents;
    documents.Set(MakeDocuments());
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
    QWidget window;
    window.resize(1320, 800);
    list->setParent(&window);
    list->resize(window.size());
    std::printf("list_first_frame %.2f ms\n", MillisecondsOf([&] { window.show(); }));
    for (int i = 0; i < 20; i++)
        MillisecondsOf([] {});

    const QPointF at(600, 300);
    std::vector<double> notches;
    for (int i = 0; i < 2000; i++) {
        QWheelEvent notch(at, window.mapToGlobal(at), {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                          false);
        notches.push_back(MillisecondsOf([&] { QCoreApplication::sendEvent(list, &notch); }));
    }
    Print("list_wheel_notch", std::move(notches));

    std::vector<double> jumps;
    for (int i = 0; i < 200; i++)
        jumps.push_back(MillisecondsOf([&] { list->ScrollTo(i * 7919 % 19'000 * 52); }));
    Print("list_far_jump", std::move(jumps));
    return 0;
}
