/*
 * Watches the application's events for key presses that belong to one window, and hands them to a
 * callback before widgets handle them. `OfferKeys` makes a `KeyFilter`, whose result tells Qt
 * whether the event ends there.
 */
#include "desktop/review/ReviewKeys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

namespace Quillmere {

namespace {

class KeyFilter : public QObject
{
public:
    KeyFilter(Window& window, std::function<bool(const KeyPress& key)> take)
        : QObject(&window), m_window(window), m_take(std::move(take))
    {
        qApp->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject* object, QEvent* event) override
    {
        // Qt sends a press to the `QWindow` first and then on to widgets. Looking at window
        // objects alone keeps one press from being offered twice.
        if (event->type() != QEvent::KeyPress || !object->isWindowType() || !IsForWindow(object))
            return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        return m_take({key.key(), key.modifiers()});
    }

private:
    bool IsForWindow(const QObject* target) const
    {
        const QWidget* list = QApplication::activePopupWidget();
        return list && list->parentWidget() ? list->parentWidget()->window() == &m_window
                                            : target == m_window.windowHandle();
    }

    const Window& m_window;
    const std::function<bool(const KeyPress& key)> m_take;
};

}

void OfferKeys(Window& window, std::function<bool(const KeyPress& key)> take)
{
    new KeyFilter(window, std::move(take));
}

}
