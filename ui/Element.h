#pragma once

#include "ui/Event.h"
#include "ui/Theme.h"

#include <QWidget>

#include <array>

namespace Quillmere {

/// Everything that a window is made of: a box with margin, border and padding, measured and arranged by its parent.
/// Elements belong to the element or window that they were put into.
class Element : public QWidget
{
public:
    Element(ElementKind kind, const Properties& properties);

    ElementKind Kind() const { return m_kind; }
    const Properties& Own() const { return m_own; }
    void Set(const Properties& properties);

    /// Hidden elements take neither room nor spacing.
    void Show(bool on);
    bool IsShown() const;
    /// Hides the element now and deletes it when the event at hand is through, which may be its own click.
    void Discard();

    void Enable(bool on);
    bool IsEnabledItself() const { return !testAttribute(Qt::WA_ForceDisabled); }

    /// When the focused element is hidden or disabled, the focus never goes to a neighbour: a key press meant for
    /// "save" must not reach "delete". It comes back with the element, unless the user went elsewhere. When the element
    /// is hidden, its successor takes the focus, at once or as soon as it is shown: `pause->SetSuccessor(resume)`. An
    /// element that replaces another, and can have the focus itself, is its successor anyway.
    void SetSuccessor(Element* successor) { m_successor = successor; }

    /// Ends what the user began here, a press, a double-click or a focus that would come back: for cells that go over
    /// to another item, and buttons whose next click does something else.
    virtual void ForgetInput()
    {
        m_focusToRestore = nullptr;
        m_meaning++;
    }
    /// What a click means: another number after each `ForgetInput`.
    int Meaning() const { return m_meaning; }

    bool HasFocus() const;
    void Focus();

    virtual QString ToolTipText() const { return m_own.ToolTip; }
    /// Shows an element in place of the text. It is made each time the tool tip appears.
    void SetToolTip(std::function<Element*()> create) { m_createToolTip = std::move(create); }
    /// Null when there is nothing to show.
    Element* CreateToolTip() const;

    QRect BoxInWindow() const;
    /// The element's text in the list of all shown elements.
    virtual QString ShownText() const { return {}; }
    virtual unsigned States() const;

    /// The colour for texts and icons: the element's own, else that of the element around it.
    QColor Foreground() const;

    /// The room that the element wants, margin included, when it gets at most `available`.
    QSize Measure(QSize available);
    void Arrange(const QRect& slot);
    void InvalidateLayout();
    /// Lays out what changed without waiting for the next turn of the event loop.
    void LayoutNow();
    /// Keeps changes inside from changing the layout outside, as in the cells of a list.
    void KeepLayoutInside() { m_isLayoutRoot = true; }

    void setVisible(bool visible) override;

    Event<> SizeChanged;

protected:
    /// The size that the content wants, inside border and padding.
    virtual QSize MeasureContent(QSize available) = 0;
    virtual void ArrangeContent(const QRect& room) { Q_UNUSED(room) }
    /// Called after `Set` has changed something.
    virtual void PropertiesChanged() {}

    QRect ContentRoom() const;
    Look CurrentLook() const;
    /// Puts an element into this one.
    void Adopt(Element* child, QWidget* parent = nullptr);
    /// Puts an element, or none, into the place of another, which is deleted.
    void Replace(QPointer<Element>& place, Element* child, QWidget* parent = nullptr);

    bool event(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    struct Answer
    {
        QSize Available;
        QSize Wanted;
    };

    QSize MeasureBox(QSize available);
    Thickness Margin() const;
    Thickness Inset() const;
    QSize Bounded(QSize size) const;
    Element* LayoutParent() const;
    void ArrangeInside();
    void ApplyFont();
    void ApplyStates();
    void GiveUpFocus();
    void PassFocusOn();
    void TakeFocusBack();

    const ElementKind m_kind;
    Properties m_own;
    const Style* m_style = nullptr;
    std::function<Element*()> m_createToolTip;
    std::array<Answer, 3> m_answers;
    int m_nextAnswer = 0;
    bool m_isLayoutRoot = false;
    bool m_isLayoutStale = true;
    bool m_isLayoutPosted = false;
    int m_meaning = 0;
    QPointer<Element> m_successor;
    QPointer<QWidget> m_focusToRestore;
    Qt::FocusReason m_restoreReason = Qt::OtherFocusReason; ///< tells whether the focus was to be seen
};

/// Draws a box with its border inside; transparent colours draw nothing.
void DrawBox(QPainter& painter, const QRectF& box, const QColor& background, const QColor& border, double thickness,
             double radius);

/// The one way to show where the keyboard is: a ring inside the edge of a box, clear on light and on coloured ground.
void DrawFocusRing(QPainter& painter, const QRectF& box, double radius, const QColor& color = Colors::Accent);

}
