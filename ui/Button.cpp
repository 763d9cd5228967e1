/*
 * Turns keys and mouse buttons into clicks. Space and the left button click when released, Enter
 * as soon as it is pressed. m_isHeld tells that a press began here, m_isPressed only how the
 * element looks. Losing the focus, being hidden or ForgetInput clears both, so a release that
 * follows does nothing. Button adds content and callbacks to this.
 */
#include "ui/Button.h"

#include "ui/TextBlock.h"

#include <QKeyEvent>
#include <QMouseEvent>

namespace Quillmere {

ButtonContent::ButtonContent(const QString& text) : m_element(new TextBlock(text, {.H = Center, .V = Center})) {}

ClickElement::ClickElement(ElementKind kind, const Properties& properties, Element* content)
    : ContentElement(kind, properties, content)
{
    setFocusPolicy(Qt::StrongFocus);
}

void ClickElement::FocusVisibly()
{
    m_showsFocus = true; // a window that isn't active yet passes no reason on
    setFocus(Qt::TabFocusReason);
}

unsigned ClickElement::States() const
{
    const unsigned states = Element::States() | (m_isPressed ? State::Pressed : 0u);
    // The focus is real even when hidden: after a mouse click the element still takes keys, but
    // isn't drawn as focused.
    return m_showsFocus ? states : states & ~State::Focused;
}

void ClickElement::SetPressed(bool isPressed)
{
    if (m_isPressed == isPressed)
        return;
    m_isPressed = isPressed;
    update();
}

void ClickElement::ForgetInput()
{
    m_isHeld = false;
    SetPressed(false);
    ContentElement::ForgetInput();
}

void ClickElement::focusInEvent(QFocusEvent* event)
{
    // Only the keyboard's focus is worth showing; coming back to the window leaves things as they were.
    const Qt::FocusReason reason = event->reason();
    if (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::ShortcutFocusReason)
        m_showsFocus = true;
    else if (reason == Qt::MouseFocusReason)
        m_showsFocus = false;
    ContentElement::focusInEvent(event);
}

void ClickElement::focusOutEvent(QFocusEvent* event)
{
    m_isHeld = false;
    SetPressed(false);
    ContentElement::focusOutEvent(event);
}

void ClickElement::hideEvent(QHideEvent* event)
{
    m_isHeld = false;
    SetPressed(false);
    ContentElement::hideEvent(event);
}

void ClickElement::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter && event->key() != Qt::Key_Space)
        return ContentElement::keyPressEvent(event);
    // Sets no hold, so letting go of Enter has no further effect.
    if (isEnter)
        return Act();
    m_isHeld = true;
    SetPressed(true);
}

void ClickElement::keyReleaseEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Space)
        return ContentElement::keyReleaseEvent(event);
    // Remembered before it is cleared. Act comes last because its callbacks may hide or discard
    // this element, and nothing here touches it afterwards.
    const bool isClick = m_isHeld;
    m_isHeld = false;
    SetPressed(false);
    if (isClick)
        Act();
}

void ClickElement::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    m_isHeld = true;
    SetPressed(true);
}

void ClickElement::mouseMoveEvent(QMouseEvent* event)
{
    // Dragging off the element only changes its look. The hold remains, so coming back presses it
    // again, while releasing outside makes no click.
    if (m_isHeld)
        SetPressed(rect().contains(event->pos()));
}

void ClickElement::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return event->ignore();
    const bool isClick = m_isHeld && rect().contains(event->pos());
    m_isHeld = false;
    SetPressed(false);
    if (isClick)
        Act();
}

Button::Button(const ButtonContent& content, const Properties& properties) : Button(content, nullptr, properties) {}

Button::Button(const ButtonContent& content, std::function<void()> click, const Properties& properties)
    : ClickElement(ElementKind::Button, properties, content.Get())
{
    // Keeps the content out of hit testing, so that the mouse reaches the button around it.
    if (Content())
        Content()->Set({.HitTest = false});
    // An empty function isn't added, since calling one would throw.
    if (click)
        Click += std::move(click);
}

QString Button::Text() const
{
    const auto* text = dynamic_cast<TextBlock*>(Content());
    return text ? text->Text() : QString();
}

void Button::SetText(const QString& text)
{
    // A text block is kept and only gets new words. Other content, such as an icon, is discarded
    // for a new block, which needs the hit test setting again.
    if (auto* block = dynamic_cast<TextBlock*>(Content()))
        return block->SetText(text);
    SetContent(ButtonContent(text).Get());
    Content()->Set({.HitTest = false});
}

}
