#include "ui/Popup.h"

#include "ui/Theme.h"
#include "ui/Window.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScreen>
#include <QWindow>

#include <cmath>

namespace Quillmere {

namespace {

constexpr int Radius = 7;

QRect OnScreen(const Element& anchor)
{
    return {anchor.mapToGlobal(QPoint()), anchor.size()};
}

/// Where the popup stands: beside the anchor as asked, on its other side when there is no room, and always on the
/// screen. Above and below, it ends with the anchor rather than beyond the window.
QPoint Corner(const QRect& anchor, QSize size, const QRect& window, const QRect& screen, Popup::Side side, int gap)
{
    const auto fit = [](int start, int length, int first, int last) {
        return std::clamp(start, first, std::max(first, last - length));
    };
    const int right = screen.x() + screen.width();
    const int bottom = screen.y() + screen.height();
    if (side == Popup::Side::Beside) {
        const int after = anchor.x() + anchor.width() + gap;
        const int x = after + size.width() <= right ? after : anchor.x() - gap - size.width();
        return {fit(x, size.width(), screen.x(), right), fit(anchor.y(), size.height(), screen.y(), bottom)};
    }
    const int below = anchor.y() + anchor.height() + gap;
    const int above = anchor.y() - gap - size.height();
    const bool isAbove = side == Popup::Side::Above ? above >= screen.y() : below + size.height() > bottom;
    const bool sticksOut = anchor.x() + size.width() > window.x() + window.width();
    const int x = sticksOut ? anchor.x() + anchor.width() - size.width() : anchor.x();
    return {fit(x, size.width(), screen.x(), right), fit(isAbove ? above : below, size.height(), screen.y(), bottom)};
}

/// Whether this window is what the user sees at this place, and no other lies above it. On Wayland no program learns
/// where its windows stand: there, only the one that is alone can tell.
bool IsSeenAt(QPoint place, const QWindow* window)
{
    const auto mayLieThere = [&](const QWindow* other) { return other != window && other->isVisible(); };
    if (!Window::HavePlaces() && std::ranges::any_of(QGuiApplication::topLevelWindows(), mayLieThere))
        return false;
    return QGuiApplication::topLevelAt(place) == window;
}

}

Popup::Popup(QWidget* owner, Element* content, const Properties& properties)
    : ContentElement(ElementKind::Popup, properties, content)
{
    setParent(owner, Qt::Popup);
    setAttribute(Qt::WA_NoMouseReplay);
    Set({.Background = Own().Background.isValid() ? Own().Background : Colors::White,
         .Border = Own().Border.isValid() ? Own().Border : Rgb(0xCBD5E1),
         .Radius = Radius});
}

void Popup::Open(Element* anchor, Side side, int gap)
{
    m_anchor = anchor;
    m_side = side;
    m_gap = gap;
    Place();
    show();
}

void Popup::Place()
{
    if (!m_anchor)
        return;
    const QRect screen = m_anchor->screen()->availableGeometry();
    const QSize size = Measure({screen.width(), Unlimited}).boundedTo(screen.size());
    const QRect window = m_anchor->window()->geometry();
    setGeometry(QRect(Corner(OnScreen(*m_anchor), size, window, screen, m_side, m_gap), size));
}

bool Popup::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest && IsOpen())
        Place();
    return ContentElement::event(event);
}

void Popup::hideEvent(QHideEvent* event)
{
    ContentElement::hideEvent(event);
    Closed();
}

void Popup::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape)
        Close();
}

void Popup::mousePressEvent(QMouseEvent* event)
{
    // A press that comes late means nothing below, and Qt would hand it back here without end.
    const bool wasOpen = IsOpen();
    ContentElement::mousePressEvent(event);
    // The click that closes the popup must not open it again.
    if (wasOpen && !IsOpen() && m_anchor && !OnScreen(*m_anchor).contains(event->globalPosition().toPoint()))
        PassOn(*event);
}

/// Passes a press on to what lies below. Qt does it only on some platforms, and there perhaps after the release.
void Popup::PassOn(const QMouseEvent& press)
{
    QWindow* const window = m_anchor->window()->windowHandle();
    const QPointF place = press.globalPosition();
    if (!IsSeenAt(place.toPoint(), window))
        return;
    const QPointF inside = window->mapFromGlobal(place);
    QMouseEvent again(press.type(), inside, inside, place, press.button(), press.buttons(), press.modifiers());
    again.setTimestamp(press.timestamp());
    QCoreApplication::sendEvent(window, &again);
}

void Popup::resizeEvent(QResizeEvent* event)
{
    // Round corners also where no compositor makes windows translucent.
    QRegion shape(rect().adjusted(0, Radius, 0, -Radius));
    for (int row = 0; row < Radius; row++) {
        const double rise = Radius - row - 0.5;
        const int inset = int(Radius - std::sqrt(Radius * Radius - rise * rise));
        for (const int y : {row, height() - 1 - row})
            shape += QRect(inset, y, width() - 2 * inset, 1);
    }
    setMask(shape);
    ContentElement::resizeEvent(event);
}

}
