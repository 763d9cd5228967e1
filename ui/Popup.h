#pragma once

#include "ui/Border.h"

namespace Quillmere {

/// Holds an element in a window of its own beside an anchor. Escape and a click elsewhere close it. The click then does
/// what it would do without the popup, but on the anchor no more than that, so that it doesn't open it again.
class Popup : public ContentElement
{
public:
    enum class Side { Below, Above, Beside };

    /// Lives as long as its owner.
    Popup(QWidget* owner, Element* content, const Properties& properties = {});

    bool IsOpen() const { return isVisible(); }
    void Open(Element* anchor, Side side = Side::Below, int gap = 4);
    void Close() { hide(); }
    /// Moves the popup after its anchor has moved. When the content changes its size, that is done already.
    void Place();

    Event<> Closed;

protected:
    bool event(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void PassOn(const QMouseEvent& press);

    QPointer<Element> m_anchor;
    Side m_side = Side::Below;
    int m_gap = 0;
};

}
