#pragma once

#include "ui/Border.h"

namespace Quillmere {

/// What a button shows: a text or any element.
class ButtonContent
{
public:
    ButtonContent(const char* text) : ButtonContent(QString::fromUtf8(text)) {}
    ButtonContent(const QString& text);
    ButtonContent(Element* element) : m_element(element) {}

    Element* Get() const { return m_element; }

private:
    Element* m_element;
};

/// An element that acts on a click, Space and Enter.
class ClickElement : public ContentElement
{
public:
    Event<> Click;

    /// Does what a click of the user does.
    void Press()
    {
        if (isEnabled())
            Act();
    }

    /// Takes the focus and shows it, as if a key had brought it: for the button that Enter presses in a new dialog.
    void FocusVisibly();

    unsigned States() const override;
    void ForgetInput() override;

protected:
    ClickElement(ElementKind kind, const Properties& properties, Element* content);

    virtual void Act() { Click(); }

    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    void SetPressed(bool isPressed);

    bool m_isPressed = false;
    bool m_isHeld = false;
    bool m_showsFocus = false;
};

class Button : public ClickElement
{
public:
    explicit Button(const ButtonContent& content, const Properties& properties = {});
    Button(const ButtonContent& content, std::function<void()> click, const Properties& properties = {});

    /// Null when the content isn't a text.
    QString Text() const;
    QString ShownText() const override { return Text(); }
    void SetText(const QString& text);
};

}
