/*
 * Puts Qt's edit widgets into elements that draw the surroundings themselves. The concrete class
 * creates its widget and hands it to `SetField`; from then on `TextInput` passes the focus to it,
 * colours it and watches its events for focus and composition. Changes in the widget come out as
 * `TextChanged`, which `Bind` uses to carry the text into an observable, while changes of the
 * observable return through `SetText`. That circle ends because `SetText` ignores a text the field
 * already has.
 */
#include "ui/TextInput.h"

#include "base/Text.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QInputMethodEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QScrollBar>
#include <QValidator>

#include <cmath>

namespace Quillmere {

namespace {

constexpr int LongestText = 32767;

// A limit that isn't above zero counts as none.
int MaxLength(const Properties& own)
{
    return own.MaxLength > 0 ? own.MaxLength : LongestText;
}

/// However a text comes into a field, it passes here.
class OneLine : public QValidator
{
public:
    using QValidator::QValidator;

    // Corrects the text in place and accepts it, so nothing is refused. The outer breaks must go
    // first, or they would become blanks. The cursor keeps its distance from the end: in
    // "\na\r\nbc" with the cursor at 5, one character follows; the result "a bc" puts it at 3,
    // still before the "c".
    State validate(QString& text, int& cursor) const override
    {
        static const QRegularExpression outer(QStringLiteral("^\\v+|\\v+$"));
        static const QRegularExpression inner(QStringLiteral("\\v+"));
        const int after = int(text.size()) - cursor;
        text.remove(outer).replace(inner, QStringLiteral(" "));
        cursor = std::clamp(int(text.size()) - after, 0, int(text.size()));
        return Acceptable;
    }
};

/// How much higher the glyphs must stand than Qt puts them in a line.
int Lift(const QFont& font)
{
    const QFontMetricsF metrics(font);
    // Qt's base line lies at the middle - height / 2 + ascent, that of `BaseLine` at the middle +
    // 0.38 of the font size; this is the difference. Ascent 16, height 20 and 14 pixels give 0.68,
    // so 1.
    return int(std::lround(metrics.ascent() - metrics.height() / 2 - font.pixelSize() * 0.38));
}

}

TextInput::TextInput(ElementKind kind, const Properties& properties) : Element(kind, properties)
{
    setCursor(Qt::IBeamCursor);
}

// To be called from the constructor of the class that owns the widget, once its pointer is set:
// `PropertiesChanged` reaches that class's override, which uses it.
void TextInput::SetField(QWidget* field)
{
    m_field = field;
    field->installEventFilter(this);
    setFocusProxy(field);
    setFocusPolicy(Qt::StrongFocus);
    ApplyColors();
    PropertiesChanged();
}

void TextInput::Bind(Observable<QString>& text)
{
    // The observable's text wins at the start. Both handlers keep a reference to it, so it must
    // exist whenever they run.
    SetText(text);
    text.Changed.Add(this, [this, &text] { SetText(text); });
    TextChanged += [this, &text] { text = Text(); };
}

unsigned TextInput::States() const
{
    return Element::States() | (m_isInvalid ? State::Invalid : 0u);
}

void TextInput::SetInvalid(bool isInvalid)
{
    m_isInvalid = isInvalid;
    update();
}

void TextInput::ApplyColors()
{
    QPalette colors = palette();
    // Transparent, so that the element's own background shows through.
    colors.setColor(QPalette::Base, Colors::Transparent);
    colors.setColor(QPalette::Text, Foreground());
    m_field->setPalette(colors);
}

void TextInput::changeEvent(QEvent* event)
{
    Element::changeEvent(event);
    // The field is null until `SetField` has run.
    if (event->type() == QEvent::EnabledChange && m_field)
        ApplyColors();
}

bool TextInput::eventFilter(QObject* object, QEvent* event)
{
    // The query is answered here and stopped, since the field would otherwise answer for itself
    // and let an input method in.
    if (event->type() == QEvent::InputMethodQuery && Own().Latin.value_or(false)) {
        static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
        return true;
    }
    // The focus is on the field, so Qt doesn't repaint the element around it by itself.
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)
        update();
    // An empty preedit text means that the composition was committed or dropped. The filter runs
    // before the field handles the event, so a committed text isn't in the field yet when
    // `CompositionEnded` fires.
    if (event->type() == QEvent::InputMethod)
        SetComposing(!static_cast<QInputMethodEvent*>(event)->preeditString().isEmpty());
    else if (event->type() == QEvent::FocusOut)
        SetComposing(false); // not every input method tells the field that it leaves
    return Element::eventFilter(object, event);
}

void TextInput::SetComposing(bool isComposing)
{
    // The state changes before the event fires, so handlers see the new one in `IsComposing()`;
    // repeated reports of the same state fire nothing.
    if (std::exchange(m_isComposing, isComposing) != isComposing)
        isComposing ? CompositionStarted() : CompositionEnded();
}

// Takes presses beside the field, on the element itself.
void TextInput::mousePressEvent(QMouseEvent*)
{
    Focus();
}

TextBox::TextBox(ElementKind kind, const Properties& properties)
    : TextInput(kind, properties), m_edit(new QLineEdit(this))
{
    m_edit->setFrame(false);
    m_edit->setTextMargins(-2, 0, -2, 0);
    m_edit->setValidator(new OneLine(m_edit));
    connect(m_edit, &QLineEdit::textChanged, this, [this] { TextChanged(); });
    connect(m_edit, &QLineEdit::returnPressed, this, [this] { Entered(); });
    SetField(m_edit);
}

void TextBox::PropertiesChanged()
{
    m_edit->setPlaceholderText(Own().Placeholder);
    // Qt also cuts a text that is already longer than the new limit.
    m_edit->setMaxLength(MaxLength(Own()));
    m_edit->setReadOnly(Own().ReadOnly.value_or(false));
    m_edit->setAccessibleName(accessibleName().isEmpty() ? Own().Placeholder : accessibleName());
}

QString TextBox::Text() const
{
    return m_edit->text();
}

void TextBox::SetText(const QString& text)
{
    // Setting an equal text would move the cursor to the end and clear the undo history while the
    // user types in a bound field.
    if (text != m_edit->text())
        m_edit->setText(text);
}

void TextBox::Select(int start, int length)
{
    m_edit->setSelection(start, length);
}

QSize TextBox::MeasureContent(QSize available)
{
    return {std::min(available.width(), 120), LineHeight(font())};
}

void TextBox::ArrangeContent(const QRect& room)
{
    m_edit->setGeometry(room.translated(0, -Lift(font())));
}

PasswordBox::PasswordBox(const Properties& properties) : TextBox(ElementKind::PasswordBox, properties)
{
    Reveal(false);
}

void PasswordBox::Reveal(bool isRevealed)
{
    // Must come before the hints, because `setEchoMode` changes some of them itself.
    m_edit->setEchoMode(isRevealed ? QLineEdit::Normal : QLineEdit::Password);
    // Even while the password can be read, no input method may take part, or learn it.
    m_edit->setInputMethodHints(Qt::ImhHiddenText | Qt::ImhSensitiveData | Qt::ImhNoAutoUppercase |
                                Qt::ImhNoPredictiveText);
}

QString PasswordBox::ShownText() const
{
    return QString(Text().size(), u'●');
}

MultiLineTextBox::MultiLineTextBox(const Properties& properties)
    : TextInput(ElementKind::TextBox, properties), m_edit(new QPlainTextEdit(this))
{
    m_edit->setFrameShape(QFrame::NoFrame);
    m_edit->setTabChangesFocus(true);
    m_edit->viewport()->setAutoFillBackground(false);
    m_edit->document()->setDocumentMargin(0);
    connect(m_edit, &QPlainTextEdit::textChanged, this, [this] {
        // Cut first, so that handlers of `TextChanged` don't see what is over the limit.
        CutToLength();
        TextChanged();
    });
    SetField(m_edit);
}

void MultiLineTextBox::PropertiesChanged()
{
    m_edit->setPlaceholderText(Own().Placeholder);
    m_edit->setReadOnly(Own().ReadOnly.value_or(false));
    m_edit->setAccessibleName(accessibleName().isEmpty() ? Own().Placeholder : accessibleName());
}

void MultiLineTextBox::CutToLength()
{
    const int tooMany = int(m_edit->toPlainText().size()) - MaxLength(Own());
    if (tooMany <= 0)
        return;
    // Without this the removal would raise `textChanged` again, from within its own handler.
    const QSignalBlocker quiet(m_edit);
    QTextCursor cursor = m_edit->textCursor();
    // Removes what lies before the cursor, which is what was just typed or pasted. With a limit of
    // 5, "xy" pasted into "abcde" after "ab" gives "abxycde" with the cursor at 4, and "xy" goes
    // again.
    cursor.movePosition(QTextCursor::Left, QTextCursor::KeepAnchor, tooMany);
    cursor.removeSelectedText();
}

QString MultiLineTextBox::Text() const
{
    return m_edit->toPlainText();
}

void MultiLineTextBox::SetText(const QString& text)
{
    // Shortened beforehand, because `setPlainText` leaves the cursor at the start, where
    // `CutToLength` finds nothing to remove.
    if (text != Text())
        m_edit->setPlainText(Truncated(text, MaxLength(Own())));
}

void MultiLineTextBox::Select(int start, int length)
{
    QTextCursor cursor = m_edit->textCursor();
    cursor.setPosition(start);
    cursor.setPosition(start + length, QTextCursor::KeepAnchor);
    // `textCursor()` returns a copy, so the selection shows only once it is set back.
    m_edit->setTextCursor(cursor);
}

QSize MultiLineTextBox::MeasureContent(QSize available)
{
    return {std::min(available.width(), 120), 3 * LineHeight(font())};
}

void MultiLineTextBox::ArrangeContent(const QRect& room)
{
    m_edit->setGeometry(room.adjusted(0, 7, 0, -7));
}

}
