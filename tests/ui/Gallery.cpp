#include "ui/Application.h"
#include "ui/Kit.h"
#include "ui/ShownList.h"

#include <QApplication>

#include <cstdio>

using namespace Quillmere;

static const QPainterPath& Star()
{
    static const QPainterPath path = [] {
        QPainterPath star({12, 3.5});
        for (QPointF point : {QPointF(14.7, 8.9),
                              {20.7, 9.8},
                              {16.3, 14},
                              {17.4, 20},
                              {12, 17.2},
                              {6.6, 20},
                              {7.7, 14},
                              {3.3, 9.8},
                              {9.3, 8.9}})
            star.lineTo(point);
        star.closeSubpath();
        return star;
    }();
    return path;
}

static Element* Buttons()
{
    auto* rows = new VStack(8);
    for (const char* style : {"", "primary", "secondary", "ghost", "flat", "favorite-action", "danger", "directory-row",
                              "settings-selected", "navigation", "navigation-selected"}) {
        rows->Add(new HStack(
            8,
            {
                new TextBlock(*style ? style : "(默认)", {.Width = 130, .Foreground = Colors::Secondary, .V = Center}),
                new Button("下载资料", {.Style = style}),
                new Button("已停用", {.Style = style, .Enabled = false}),
                new Button(new HStack(6, {new Icon(Star(), 18), new TextBlock("收藏")}), {.Style = style}),
                new Button(new Icon(Star(), 18), {.Style = style, .Width = 34, .Padding = 0, .ToolTip = "收藏资料"}),
            }));
    }
    return rows;
}

static Element* Texts()
{
    return new VStack(
        6, {
               new TextBlock("标准文库 ABC 123 gjpq", {.FontSize = 20, .Weight = 700}),
               new HStack(
                   8, {new TextBlock("16 号字 Title", {.FontSize = 16, .V = Center}),
                       new TextBlock("14 号字 Text", {.V = Center}),
                       new TextBlock("12 号字 Note", {.FontSize = 12, .V = Center, .Foreground = Colors::Secondary})}),
               new TextBlock("这一行太长，放不下的部分以省略号结尾，完整的内容请看提示。Only the beginning is shown.",
                             {.MaxWidth = 300, .ToolTip = "<b>原样</b>"}),
               new TextBlock("这一段会换行：如果上一次操作结果不确定，请先到原账号网盘核实。仅收到网络响应或刷新文件列"
                             "表，都不能证明上一次操作已经结束。",
                             {.MaxWidth = 300, .Wrap = true}),
               new Border({.Background = Colors::Panel, .Border = Colors::Border, .Radius = 8, .Padding = 16},
                          new VStack(12, {new TextBlock("卡片", {.Weight = 700}), new TextBlock("内容")})),
               new Columns("3*,2*,80", {.Spacing = 8},
                           {new Border({.Background = Colors::SelectedBack, .Height = 24}),
                            new Border({.Background = Colors::WarningBack, .Height = 24}),
                            new Border({.Background = Colors::SuccessBack, .Height = 24})}),
               new ScrollViewer(new TextBlock(QString("滚动的内容，").repeated(60), {.Wrap = true}), {.Height = 100}),
           });
}

int main(int count, char** arguments)
{
    QApplication application(count, arguments);
    PrepareUi(application);
    QWidget window;
    window.resize(1000, 620);
    auto* root = new Columns("*,*", {.Spacing = 24, .Padding = 20, .Background = Colors::White}, {Buttons(), Texts()});
    root->setParent(&window);
    root->resize(window.size());
    window.show();
    for (int i = 0; i < 10; i++)
        application.processEvents();
    if (count < 2)
        return application.exec();
    puts(qPrintable(Describe(ListShown(&window))));
    return window.grab().save(QString::fromLocal8Bit(arguments[1])) ? 0 : 1;
}
