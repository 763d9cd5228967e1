#pragma once

#include "ui/Element.h"
#include "ui/Tasks.h"

#include <QDeadlineTimer>

namespace Quillmere {

struct KeyPress
{
    int Key;
    Qt::KeyboardModifiers Modifiers;
    /// A handled key goes no further.
    bool Handled = false;

    bool Is(Qt::KeyboardModifiers modifiers, int key) const { return Modifiers == modifiers && Key == key; }
    bool IsEnter() const { return Key == Qt::Key_Return || Key == Qt::Key_Enter; }
};

/// The right mouse button went down or up.
struct RightButton
{
    /// The place, in window coordinates.
    QPoint Point;
    bool IsUp;
    bool Handled = false;
};

struct CloseRequest
{
    bool Refused = false;
};

/// A window with one element that fills it.
///
/// A window with an owner stands centred above it, closes on Escape and deletes itself after it has closed; the focus
/// then returns to the window that it was opened from, unless the user works elsewhere. A window without one belongs to
/// whoever made it.
class Window : public QWidget
{
public:
    struct Options
    {
        QString Title;
        /// The size of the area inside the frame.
        QSize Size;
        QSize MinSize;
        /// The user can't change the size.
        bool Fixed = false;
        Window* Owner = nullptr; // stays below this one
    };

    explicit Window(const Options& options, Element* content = nullptr);

    /// Whether programs learn where their windows stand. On Wayland they don't.
    static bool HavePlaces();

    Window* Owner() const { return m_owner; }
    Element* Content() const { return m_content; }
    void SetContent(Element* content);
    /// A fixed size stays fixed, and a maximised window as it is. One that grows past the screen's lower edge moves up.
    void SetSize(QSize size);

    /// Shows the window, restores it when it is minimised, and brings it to the front, unless it has the attribute
    /// `Qt::WA_ShowWithoutActivating`. The first time it is centred, unless it was moved before.
    void Show();
    /// Blocks the owner and returns when the window has closed. Its elements can be read until the next await.
    Task<> ShowModal();
    void Close() { close(); }
    bool IsClosed() const { return m_isClosed; }

    /// Whether an input method is composing a text in the focused field.
    bool IsComposing() const;

    /// Fires once, after the first layout and before the window appears.
    Event<> Loaded;
    Event<> Activated;
    Event<> Deactivated;
    Event<CloseRequest&> Closing;
    /// Fires once.
    Event<> Closed;
    /// Fires before the focused element gets the key. Never while an input method composes or a popup is open.
    Event<KeyPress&> PreviewKeyDown;
    Event<KeyPress&> PreviewKeyUp;
    /// Fires before the element under the pointer gets the click.
    Event<RightButton&> PreviewRightButton;
    Event<> SizeChanged;
    Event<> ScaleChanged;
    Event<> FrameRendered;

protected:
    void changeEvent(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    bool IsKeyTaken(const QKeyEvent& event);
    bool IsButtonTaken(const QMouseEvent& event);
    void MoveToCenter();
    void MoveUpOntoScreen();
    void PassActivationOn() const;
    void Load();

    const QPointer<Window> m_owner;
    QPointer<Window> m_openedFrom;
    QPointer<Window> m_opened;    // from this one, last
    QDeadlineTimer m_doubleClick; // which may have opened that
    QPointer<Element> m_content;
    bool m_isFixed;
    bool m_isLoaded = false;
    bool m_isActive = false;
    bool m_isClosed = false;
    double m_scale = 0;
};

}
