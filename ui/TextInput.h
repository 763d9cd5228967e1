#pragma once

#include "ui/Element.h"

class QLineEdit;
class QPlainTextEdit;

namespace Quillmere {

/// A field for text.
class TextInput : public Element
{
public:
    virtual QString Text() const = 0;
    virtual void SetText(const QString& text) = 0;
    virtual void Select(int start, int length) = 0;
    void SelectAll() { Select(0, int(Text().size())); }

    QString ShownText() const override { return Text(); }
    unsigned States() const override;
    /// Shows the field as faulty.
    void SetInvalid(bool isInvalid);

    /// Whether an input method is composing a text. Keys belong to it then.
    bool IsComposing() const { return m_isComposing; }

    /// Also fires when the program sets the text.
    Event<> TextChanged;
    Event<> CompositionStarted;
    Event<> CompositionEnded;

protected:
    TextInput(ElementKind kind, const Properties& properties);

    void SetField(QWidget* field);
    void Bind(Observable<QString>& text);

    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    void ApplyColors();
    void SetComposing(bool isComposing);

    QWidget* m_field = nullptr;
    bool m_isComposing = false;
    bool m_isInvalid = false;
};

/// A field of one line. When people paste several, breaks at the ends go and inner ones become blanks.
class TextBox : public TextInput
{
public:
    explicit TextBox(const Properties& properties = {}) : TextBox(ElementKind::TextBox, properties) {}
    /// Binds the field to the text: when one of them changes, so does the other.
    explicit TextBox(Observable<QString>& text, const Properties& properties = {}) : TextBox(properties) { Bind(text); }

    QString Text() const override;
    void SetText(const QString& text) override;
    void Select(int start, int length) override;

    /// The user has pressed Enter.
    Event<> Entered;

protected:
    TextBox(ElementKind kind, const Properties& properties);

    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;
    void PropertiesChanged() override;

    QLineEdit* const m_edit;
};

/// A field for a password, whose text is never listed.
class PasswordBox : public TextBox
{
public:
    explicit PasswordBox(const Properties& properties = {});

    /// Lets the user read what they type.
    void Reveal(bool isRevealed);

    QString ShownText() const override;
};

/// A field of several lines.
class MultiLineTextBox : public TextInput
{
public:
    explicit MultiLineTextBox(const Properties& properties = {});
    explicit MultiLineTextBox(Observable<QString>& text, const Properties& properties = {})
        : MultiLineTextBox(properties)
    {
        Bind(text);
    }

    QString Text() const override;
    void SetText(const QString& text) override;
    void Select(int start, int length) override;

protected:
    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;
    void PropertiesChanged() override;

private:
    void CutToLength();

    QPlainTextEdit* const m_edit;
};

}
