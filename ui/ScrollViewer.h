#pragma once

#include "ui/Element.h"

class QScrollBar;

namespace Quillmere {

/// Shows a part of one element that is higher than the room for it. It scrolls to what gets the focus inside; where
/// nothing can, the scroll bar takes it, so that people can read on with the keys.
class ScrollViewer : public Element
{
public:
    explicit ScrollViewer(Element* content, const Properties& properties = {});

    Element* Content() const { return m_content; }
    void SetContent(Element* content);

    int Offset() const;
    void ScrollTo(int offset);
    QSize ViewportSize() const { return m_viewport->size(); }
    /// Scrolls as little as shows the element with this much room around it, and above that its caption.
    void BringIntoView(const QWidget* element, int margin = 8, int caption = 0);

    /// The bar lies over the content's margin, and takes no room.
    void FloatBar(bool floats);

    Event<> Scrolled;

protected:
    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void PlaceContent();

    QWidget* const m_viewport;
    QScrollBar* const m_bar;
    QPointer<Element> m_content;
    QPointer<QWidget> m_focused; // the last one in the window
    bool m_floatsBar = false;
};

}
