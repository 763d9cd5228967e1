/*
 * Opens the library window on a sample service and times a search, page changes and a scroll to
 * the last row. The service's replies are noted in repliedAt through a wrapped HTTP client, so the
 * search can be timed from the reply to its first rows. Before the first figure, main waits for
 * the initial reply and then for row 0 to be laid out, which keeps the start of the window out of
 * the results.
 */
#include "benches/Lists.h"
#include "desktop/mainwindow/LibraryWindow.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "ui/Application.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int DocumentCount = 20'000;

void Press(const Window& window, const char* text)
{
    // A text isn't clickable itself, so the climb goes from it to the nearest parent that is. The
    // text must be on show inside such an element.
    QWidget* element = Find<TextBlock>(window, ElementKind::TextBlock, text);
    while (!dynamic_cast<ClickElement*>(element))
        element = element->parentWidget();
    dynamic_cast<ClickElement*>(element)->Press();
}

/// Goes through the library's tabs and the settings' pages.
void MeasurePages(const Window& window)
{
    // The order matters, as Press finds a page only by a text on show: the settings' pages follow
    // the entry that opens them, and the way back precedes the library's first tab.
    constexpr const char* pages[] = {"最近更新", "热门资料",   "标准资讯",    "资料上新",   "设置",
                                     "下载位置", "隐私与安全", "关于Tarvane", "返回工作区", "全部资料"};
    UiTurns turns;
    for (int round = 0; round < 20; round++) {
        for (const char* page : pages) {
            turns.Measure([&] { Press(window, page); });
            for (int i = 0; i < 20; i++) // what the page loads
                turns.Measure([] {});
        }
    }
    turns.PrintAs("page");
}

}

/// How fast the library answers: searches, and scrolling through 20,000 documents while they are loaded.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    const Deployment deployment = Deployment::OfBuild();
    const auto service =
        std::make_shared<SampleService>(deployment, SampleOptions{.Catalogue = {.DocumentCount = DocumentCount}});
    // Zero stands for no reply yet. It is declared before the window because the client that the
    // window uses refers to it.
    std::atomic<double> repliedAt = 0;
    const QTemporaryDir data;
    const SessionEnd session;
    const auto connect = [&] {
        HttpClients http = service->ConnectAll();
        http.Service = Watch(http.Service, "/documents?", repliedAt);
        return std::make_shared<LibraryClient>(http, deployment);
    };
    LibraryWindow window({.CreateClient = connect, .DataFolder = data.path(), .Session = session});
    window.Show();
    while (!repliedAt)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    auto* list = Find<ListView>(window, ElementKind::GridView, {});
    // The reply comes before its rows have been laid out, so a reply alone isn't enough to go on.
    while (list->BoxOf(0).isEmpty())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    auto* search = Find<Button>(window, ElementKind::Button, "搜索");
    Print("search_first_rows", TimeFirstRows(window, *list, repliedAt, [=] { search->Press(); }));
    MeasurePages(window);
    ScrollTo(*list, DocumentCount - 1).PrintAs("scroll");
    return 0;
}
