/*
 * Draws check boxes and radio buttons as a small mark beside an optional text. MarkElement holds
 * the checked state, lays out mark and text and announces changes, while DrawMark in the derived
 * classes gives the mark its shape. Act calls Check, which stores the state and then raises
 * CheckedChanged. A radio button listens to its own CheckedChanged to clear the others of its
 * group, so this also happens when the program sets the mark.
 */
#include "ui/CheckBox.h"

#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QAccessible>
#include <QKeyEvent>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr int MarkSize = 16;
constexpr int MarkRoom = MarkSize + 8;
constexpr int RingGap = 4; // between the text and the ring around it

}

// Without a text there is no content element, so the methods below test Content() for null.
MarkElement::MarkElement(ElementKind kind, const QString& text, const Properties& properties)
    : ClickElement(kind, properties, text.isEmpty() ? nullptr : new TextBlock(text, {.Wrap = true, .HitTest = false}))
{
}

// Returns early when nothing changes, so CheckedChanged tells of real changes only. The state is
// stored before the event, so handlers that read IsChecked see the new value.
void MarkElement::Check(bool isChecked)
{
    if (m_isChecked == isChecked)
        return;
    m_isChecked = isChecked;
    update();
    QAccessible::State changed;
    changed.checked = true;
    QAccessibleStateChangeEvent event(this, changed);
    QAccessible::updateAccessibility(&event);
    CheckedChanged();
}

QString MarkElement::ShownText() const
{
    return Content() ? Content()->ShownText() : QString();
}

unsigned MarkElement::States() const
{
    return ClickElement::States() | (m_isChecked ? State::Checked : 0u);
}

// Of 200 pixels the text gets 200 - 24 - 4 = 172; if it takes 100 of them, the element wants 24 +
// 100 + 4 = 128.
QSize MarkElement::MeasureContent(QSize available)
{
    if (!Content())
        return {MarkSize, MarkSize};
    const int width = available.width() >= Unlimited ? Unlimited : std::max(0, available.width() - MarkRoom - RingGap);
    const QSize text = ClickElement::MeasureContent({width, available.height()});
    return {MarkRoom + text.width() + RingGap, std::max(MarkSize, text.height())};
}

void MarkElement::ArrangeContent(const QRect& room)
{
    ClickElement::ArrangeContent(room.adjusted(MarkRoom, 0, -RingGap, 0));
}

void MarkElement::paintEvent(QPaintEvent*)
{
    // The style's box is the mark, not the whole element; it stands at the first line.
    const QRect room = ContentRoom();
    const int line = std::min(room.height(), Content() ? LineHeight(Content()->font()) : MarkSize);
    const QSize text = Content() ? Content()->Measure({Content()->width(), Unlimited}) : QSize(0, line);
    const double top = room.y() + (room.height() - text.height()) / 2.0;
    // In a room that starts at 0 and is 60 high, with a text 40 high and lines of 20, top is 10
    // and the mark starts at 10 + (20 - 16) / 2 = 12.
    const QRectF mark(room.x(), std::round(top + (line - MarkSize) / 2.0), MarkSize, MarkSize);
    const Look look = CurrentLook();
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    DrawMark(painter, mark, look);
    if (!look.FocusRing.isValid())
        return;
    const QRectF words(room.x() + MarkRoom, top, text.width(), text.height());
    DrawFocusRing(painter, Content() ? words.adjusted(-RingGap, -2, RingGap, 2) : mark, 4, look.FocusRing);
}

void CheckBox::Act()
{
    // Toggles first, so that a Click handler finds the new state.
    Check(!IsChecked());
    Click();
}

void CheckBox::DrawMark(QPainter& painter, const QRectF& box, const Look& look)
{
    const bool isFilled = IsChecked() && isEnabled();
    DrawBox(painter, box, isFilled ? Colors::Accent : look.Background, isFilled ? Colors::Accent : look.Border, 1, 4);
    if (!IsChecked())
        return;
    painter.setPen(
        QPen(isEnabled() ? Colors::White : look.Foreground, 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF(
        {box.topLeft() + QPointF(4, 8.2), box.topLeft() + QPointF(7, 11.2), box.topLeft() + QPointF(12.2, 5.2)}));
}

RadioButton::RadioButton(const QString& text, const QString& group, const Properties& properties)
    : MarkElement(ElementKind::RadioButton, text, properties), m_group(group)
{
    // Clearing another button raises its CheckedChanged in turn, but the handler there returns at
    // once because that button is now unchecked.
    CheckedChanged += [this] {
        if (!IsChecked())
            return;
        for (RadioButton* other : Group()) {
            if (other != this)
                other->Check(false);
        }
    };
}

std::vector<RadioButton*> RadioButton::Group() const
{
    std::vector<RadioButton*> group;
    for (QWidget* widget : window()->findChildren<QWidget*>()) {
        auto* button = dynamic_cast<RadioButton*>(widget);
        if (button && button->m_group == m_group)
            group.push_back(button);
    }
    return group;
}

void RadioButton::DrawMark(QPainter& painter, const QRectF& box, const Look& look)
{
    // A radius of half the mark's size makes the box a circle; the dot is 16 - 4 - 4 = 8 wide,
    // with a radius of 4.
    DrawBox(painter, box, look.Background, look.Border, IsChecked() ? 1.5 : 1, MarkSize / 2.0);
    if (IsChecked())
        DrawBox(painter, box.adjusted(4, 4, -4, -4), isEnabled() ? Colors::Accent : look.Foreground, {}, 0, 4);
}

void RadioButton::keyPressEvent(QKeyEvent* event)
{
    const bool isBack = event->key() == Qt::Key_Up || event->key() == Qt::Key_Left;
    const bool isForward = event->key() == Qt::Key_Down || event->key() == Qt::Key_Right;
    if (!isBack && !isForward)
        return MarkElement::keyPressEvent(event);
    std::vector<RadioButton*> group = Group();
    std::erase_if(group, [](const RadioButton* button) { return !button->isEnabled() || !button->isVisible(); });
    const auto place = size_t(std::find(group.begin(), group.end(), this) - group.begin());
    // Adding size - 1 steps back without going below zero: in a group of 3, place 0 leads to (0 +
    // 2) % 3 = 2.
    RadioButton* next = group[(place + (isBack ? group.size() - 1 : 1)) % group.size()];
    next->setFocus(Qt::TabFocusReason);
    next->Check(true);
}

}
