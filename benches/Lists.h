#pragma once

#include "benches/UiTurns.h"
#include "tests/base/FakeHttpClient.h"
#include "ui/ListView.h"
#include "ui/ShownList.h"
#include "ui/Window.h"

#include <QApplication>
#include <QWheelEvent>

#include <algorithm>
#include <atomic>

namespace Quillmere {

/// The element that shows the text.
template <class T>
T* Find(const QWidget& window, ElementKind kind, const QString& text)
{
    const std::vector<ShownElement> shown = ListShown(&window);
    const auto found = std::ranges::find_if(
        shown, [&](const ShownElement& element) { return element.Kind == kind && element.Text == text; });
    return static_cast<T*>(found->Source);
}

/// Tells when the last reply to an address with this part arrived.
inline std::shared_ptr<HttpClient> Watch(const std::shared_ptr<HttpClient>& client, const QByteArray& address,
                                         std::atomic<double>& repliedAt)
{
    return std::make_shared<FakeHttpClient>([=, &repliedAt](const HttpRequest& request) {
        const auto reply = client->Send(request, {});
        FakeReply copy{reply->Status, ReadAll(*reply, {}), reply->Headers};
        if (request.Url.contains(address))
            repliedAt = Milliseconds();
        return copy;
    });
}

/// Measures from the reply to the first frame with its rows, as the windowing system has it. `ask` empties the list.
inline std::vector<double> TimeFirstRows(Window& window, const ListView& list, const std::atomic<double>& repliedAt,
                                         const std::function<void()>& ask)
{
    QObject scope;
    std::vector<double> times;
    size_t awaited = 0;
    window.FrameRendered.Add(&scope, [&] {
        if (times.size() == awaited || list.BoxOf(0).isEmpty())
            return;
        static_cast<QGuiApplication*>(qApp)->sync();
        times.push_back(Milliseconds() - repliedAt);
    });
    while (awaited < 200) {
        ask();
        awaited++;
        while (times.size() < awaited)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return times;
}

/// Scrolls down until this row is shown.
inline UiTurns ScrollTo(ListView& list, int row)
{
    UiTurns turns;
    const QPointF at(400, 300);
    while (list.BoxOf(row).isEmpty()) {
        turns.Measure([&] {
            QWheelEvent notch(at, list.mapToGlobal(at), {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                              false);
            QCoreApplication::sendEvent(&list, &notch);
        });
    }
    return turns;
}

}
