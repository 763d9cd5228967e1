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

    /// While an input method composes, keys belong to it.
    bool IsComposing() const { return m_isComposing; }

    /// Also when set by the program.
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

/// One line. Of a text with several, as people paste it, breaks at the ends go and inner ones become blanks.
class TextBox : public TextInput
{
public:
    explicit TextBox(const Properties& properties = {}) : TextBox(ElementKind::TextBox, properties) {}
    /// The text goes both ways.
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

/// Its text is never listed.
class PasswordBox : public TextBox
{
public:
    explicit PasswordBox(const Properties& properties = {});

    /// Lets the user read what they type.
    void Reveal(bool isRevealed);

    QString ShownText() const override;
};

/// Several lines.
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
