/*
 * The base of the program's windows and dialogs: holds one content element, places the window on
 * the screen, and turns Qt's events into the window's own handlers. The first showing loads it,
 * which lays out the content, calls the handlers and sets the focus. Closing asks first, then
 * tells the handlers, ends the tasks and, for a window with an owner, deletes it. Along the way it
 * remembers which window opened which, so that the keyboard goes to a new window and back again
 * afterwards.
 */
#include "ui/Window.h"

#include "ui/Button.h"
#include "ui/FocusOrder.h"
#include "ui/TextInput.h"
#include "ui/icons/AppBrand.h"

#include <QApplication>
#include <QCloseEvent>
#include <QKeyEvent>
#include <QScopeGuard>
#include <QScreen>
#include <QWindow>

namespace Quillmere {

namespace {

/// Whether the window is this one, or was opened above it or above one of its dialogs.
bool BelongsTo(const QWidget* window, const QWidget* owner)
{
    // A dialog's parent is its owner, so going up the parents also passes through dialogs of
    // dialogs. A null window belongs to none.
    while (window && window != owner)
        window = window->parentWidget();
    return window;
}

}

// Wayland doesn't let programs place their own windows.
bool Window::HavePlaces()
{
    return !QGuiApplication::platformName().startsWith("wayland");
}

// The owner is also the Qt parent, so the window is deleted with it at the latest.
Window::Window(const Options& options, Element* content)
    : QWidget(options.Owner, options.Owner ? Qt::Dialog : Qt::Window), m_owner(options.Owner), m_isFixed(options.Fixed)
{
    setWindowTitle(options.Title);
    setWindowIcon(AppBrand::Icon());
    if (options.MinSize.isValid())
        setMinimumSize(options.MinSize);
    if (options.Size.isValid())
        SetSize(options.Size);
    SetContent(content);
}

void Window::SetContent(Element* content)
{
    // Setting the same content again must not discard it. Null only removes the old one.
    if (content == m_content)
        return;
    if (m_content)
        m_content->Discard();
    m_content = content;
    if (!content)
        return;
    // A child added to a window that is already visible stays hidden until it is shown explicitly.
    content->setParent(this);
    content->setGeometry(rect());
    content->show();
}

void Window::SetSize(QSize size)
{
    if (isMaximized()) // under Wayland, the program would end
        return;
    const QSize room = screen()->availableGeometry().size() - (frameGeometry().size() - this->size());
    if (m_isFixed)
        setFixedSize(size);
    else
        resize(isVisible() ? size.boundedTo(room) : size);
    if (isVisible())
        MoveUpOntoScreen();
}

void Window::Show()
{
    // Centres only before the first loading, and not when the caller has already moved the window.
    if (!m_isLoaded && !testAttribute(Qt::WA_Moved))
        MoveToCenter();
    auto* active = dynamic_cast<Window*>(QApplication::activeWindow());
    if (active && m_owner && active->m_opened == m_owner && !active->m_doubleClick.hasExpired())
        active = m_owner; // which gets the keyboard only now
    // A dialog of this window, or the window itself, isn't remembered, or closing would hand the
    // keyboard to something that closes too.
    if (active && !BelongsTo(active, this))
        m_openedFrom = active;
    setWindowState(windowState() & ~Qt::WindowMinimized); // a maximised one stays so
    show();
    if (testAttribute(Qt::WA_ShowWithoutActivating))
        return;
    if (m_openedFrom) {
        // Read by `PassActivationOn` as long as the double-click time runs. A window shown without
        // activating has returned above and so never draws the keyboard to itself.
        m_openedFrom->m_opened = this;
        m_openedFrom->m_doubleClick.setRemainingTime(QApplication::doubleClickInterval());
    }
    raise();
    activateWindow();
}

// An owner at 100 with a width of 800 puts a window 400 wide at 300. Without a visible owner, the
// screen's free area takes its place.
void Window::MoveToCenter()
{
    const QRect area = screen()->availableGeometry();
    const bool hasOwner = m_owner && m_owner->isVisible();
    const QRect around = hasOwner ? m_owner->geometry() : area;
    // The owner's title and border serve as the measure for this window's frame, since
    // `setGeometry` places the inside without it.
    const QPoint frame = hasOwner ? around.topLeft() - m_owner->frameGeometry().topLeft() : QPoint();
    if (!m_isFixed && hasOwner) { // else its buttons lie beyond the edge
        const QSize room = area.size() - (m_owner->frameGeometry().size() - around.size());
        // Must come before `resize`, which can't go below the minimum size.
        setMinimumSize(minimumSize().boundedTo(room));
        resize(size().boundedTo(room));
    }
    // One that is larger than its owner keeps its title on the screen.
    const int left = std::max(area.left() + frame.x(), around.left() + (around.width() - width()) / 2);
    const int top = std::max(area.top() + frame.y(), around.top() + (around.height() - height()) / 2);
    setGeometry(left, top, width(), height());
    MoveUpOntoScreen();
}

void Window::MoveUpOntoScreen()
{
    // A bottom edge at 1100 in an area that ends at 1079 moves the window up by 21. If it is too
    // tall, the top wins and the rest hangs out below.
    const QRect area = screen()->availableGeometry();
    const int below = frameGeometry().bottom() - area.bottom();
    if (below > 0)
        move(x(), std::max(area.top(), y() - below));
}

// The guard acts both after `Closed` and when the waiting task is destroyed early. The window may
// be gone by then, hence the `QPointer`; after a normal close it is already due for deletion, and
// a second `deleteLater` adds nothing.
Task<> Window::ShowModal()
{
    Q_ASSERT(m_owner);
    // The waiting task may end first. The window's handlers must not run any more then: they use what the task holds.
    const auto closeAtEnd = qScopeGuard([window = QPointer<Window>(this)] {
        if (!window)
            return;
        window->hide();
        window->deleteLater();
    });
    setWindowModality(Qt::WindowModal);
    Show();
    co_await Happened(m_owner, this, Closed);
}

// The focus may be on a widget inside the input, so the parents are searched too. Keys pressed
// while composing belong to the input method and must neither close the window nor reach its key
// handlers.
bool Window::IsComposing() const
{
    for (const QWidget* widget = focusWidget(); widget && widget != this; widget = widget->parentWidget()) {
        if (const auto* input = dynamic_cast<const TextInput*>(widget))
            return input->IsComposing();
    }
    return false;
}

void Window::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    // Spontaneous show events come from the window system, for instance when a minimised window
    // returns, and load nothing.
    if (!event->spontaneous() && !m_isLoaded)
        Load();
}

void Window::Load()
{
    // Set first, so that a handler that shows the window again doesn't load it twice. The window
    // handle is there by now, which it needn't be in the constructor.
    m_isLoaded = true;
    m_scale = devicePixelRatioF();
    windowHandle()->installEventFilter(this);
    if (m_content)
        m_content->LayoutNow();
    Loaded();
    // A handler of `Loaded` may have chosen the focus already; it is kept.
    QWidget* const first = focusWidget() ? nullptr : NextTabStop(this, true);
    auto* const button = dynamic_cast<ClickElement*>(first);
    if (button && m_owner)
        button->FocusVisibly();
    else if (first)
        first->setFocus(Qt::OtherFocusReason);
}

void Window::closeEvent(QCloseEvent* event)
{
    CloseRequest request;
    // A window that has closed once is neither asked nor reported again; a further close is simply
    // accepted.
    if (!m_isClosed)
        Closing(request);
    event->setAccepted(!request.Refused);
    if (request.Refused || m_isClosed)
        return;
    m_isClosed = true;
    // A handler of `Closed` may delete the window, after which no member may be touched.
    const QPointer<Window> window(this);
    Closed();
    if (!window)
        return;
    EndTasks(this);
    if (!m_owner)
        return;
    QWidget* const back = m_openedFrom && m_openedFrom->isVisible() ? m_openedFrom : m_owner;
    if (back->isVisible() && BelongsTo(QApplication::activeWindow(), this)) // else the user works elsewhere
        back->activateWindow();
    deleteLater();
}

void Window::hideEvent(QHideEvent* event)
{
    QWidget::hideEvent(event);
    // While a menu is open, Qt doesn't notice which window gets the keyboard next, and none would have it any more.
    QWidget* const menu = QApplication::activePopupWidget();
    if (menu && !QApplication::activeWindow())
        menu->hide();
}

void Window::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    // The event can come without a real change for this window. Comparing with the stored state
    // keeps `Activated` and `Deactivated` in turn.
    if (event->type() != QEvent::ActivationChange || isActiveWindow() == m_isActive)
        return;
    m_isActive = isActiveWindow();
    if (m_isActive)
        PassActivationOn();
    m_isActive ? Activated() : Deactivated();
}

/// Passes the keyboard on to where it is of use: a click on a window that others block, or the second half of a
/// double-click that has opened one, would take it away.
void Window::PassActivationOn() const
{
    QWidget* const modal = QApplication::activeModalWidget();
    const bool isBlocked = modal && modal != this && BelongsTo(modal, this);
    QWidget* const next = isBlocked ? modal : m_doubleClick.hasExpired() ? nullptr : m_opened;
    // Queued, so that Qt finishes the current activation before the next one begins.
    if (next && next->isVisible())
        QMetaObject::invokeMethod(next, &QWidget::activateWindow, Qt::QueuedConnection);
}

bool Window::event(QEvent* event)
{
    // Handling an event can delete the window, so it is checked before each later use. Painting
    // happens inside the base call, which is why the frame counts as rendered only after it.
    const QPointer<Window> window(this);
    const bool isHandled = QWidget::event(event);
    if (event->type() == QEvent::UpdateRequest && window && window->windowHandle()->isExposed())
        FrameRendered();
    // Checked after each event, but only once `Load` has stored a first scale to compare with.
    if (window && m_isLoaded && m_scale != devicePixelRatioF()) {
        m_scale = devicePixelRatioF();
        ScaleChanged();
    }
    return isHandled;
}

bool Window::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::Expose && object == windowHandle()) // which draws a frame after this
        QMetaObject::invokeMethod(this, [this] { FrameRendered(); }, Qt::QueuedConnection);
    // An open menu gets its keys and clicks without the window's previews. Filtering at the window
    // handle comes before Qt passes the input to a child, so returning true keeps it from all of
    // them.
    if (object != windowHandle() || QApplication::activePopupWidget())
        return false;
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease: return !IsComposing() && IsKeyTaken(*static_cast<QKeyEvent*>(event));
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease: return IsButtonTaken(*static_cast<QMouseEvent*>(event));
    default: return false;
    }
}

bool Window::IsKeyTaken(const QKeyEvent& event)
{
    // Without the keypad flag, a handler that compares modifiers treats keypad keys like the
    // others.
    KeyPress press{event.key(), event.modifiers() & ~Qt::KeypadModifier};
    event.type() == QEvent::KeyPress ? PreviewKeyDown(press) : PreviewKeyUp(press);
    return press.Handled;
}

bool Window::IsButtonTaken(const QMouseEvent& event)
{
    if (event.button() != Qt::RightButton)
        return false;
    RightButton press{event.position().toPoint(), event.type() == QEvent::MouseButtonRelease};
    PreviewRightButton(press);
    return press.Handled;
}

bool Window::focusNextPrevChild(bool next)
{
    return MoveFocus(this, next);
}

void Window::keyPressEvent(QKeyEvent* event)
{
    // Gets only keys that the focused child has left unhandled. A window without an owner doesn't
    // close on Escape.
    if (event->key() == Qt::Key_Escape && m_owner && !IsComposing())
        Close();
    else
        QWidget::keyPressEvent(event);
}

void Window::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    // No Qt layout manages the content, so it follows the window here, before `SizeChanged` lets
    // handlers read the new sizes.
    if (m_content)
        m_content->setGeometry(rect());
    SizeChanged();
}

}
