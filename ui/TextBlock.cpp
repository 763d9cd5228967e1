/*
 * Breaks a text into lines for a given width, then measures, draws and hit-tests them. `Lines`
 * does the breaking and keeps its result until the text, font, properties or limit change;
 * measuring, `IsCut` and `ShownLines` start from it. `ShownLines` adds ellipses and positions, and
 * both painting and `IndexAt` work on what it returns, so that a click finds the characters that
 * are drawn. Indices count in the text without direction marks, also those of the selection.
 */
#include "ui/TextBlock.h"

#include "base/Text.h"
#include "ui/TextSelection.h"

#include <QAccessible>
#include <QEvent>
#include <QFontMetricsF>
#include <QTextLayout>

#include <cmath>

namespace Quillmere {

namespace {

/// Asks where the characters of one drawn line are.
auto InLine(const QString& text, const QFont& font, auto ask)
{
    // A `QTextLine` refers to its layout, so `ask` runs while the layout exists, and must return a
    // value, not the line.
    QTextLayout layout(text, font);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    line.setLineWidth(Unlimited);
    layout.endLayout();
    return ask(line);
}

/// Leaves out marks by which others could make their titles and names read like something else.
QString WithoutDirectionMarks(QString text)
{
    text.removeIf(IsDirectionMark);
    return text;
}

}

int LineHeight(const QFont& font)
{
    // Needs a font whose size is set in pixels, as `pixelSize()` is -1 otherwise. 14 pixels give
    // 19.6, so 20.
    return int(std::lround(font.pixelSize() * 1.4));
}

double BaseLine(const QFont& font, double top, double height)
{
    // For 14 pixels in a height of 20 from 0: 10 + 5.32, rounded to 15.
    return std::round(top + height / 2 + font.pixelSize() * 0.38);
}

TextBlock::TextBlock(const QString& text, const Properties& properties)
    : Element(ElementKind::TextBlock, properties), m_text(WithoutDirectionMarks(text))
{
    TextBlock::PropertiesChanged();
}

TextBlock::TextBlock(Observable<QString>& text, const Properties& properties) : TextBlock(text.Get(), properties)
{
    text.Changed.Add(this, [this, &text] { SetText(text); });
}

void TextBlock::SetText(const QString& text)
{
    // Compared after the cleaning, so a text that differs only in direction marks changes nothing.
    const QString shown = WithoutDirectionMarks(text);
    if (shown == m_text)
        return;
    m_text = shown;
    // Kept lines and selected indices belong to the old text; the indices could reach past the end
    // of a shorter one.
    m_linesWidth = Unset;
    if (m_selection)
        m_selection->Select(0, 0);
    if (QAccessible::isActive()) {
        QAccessibleEvent change(this, QAccessible::NameChanged);
        QAccessible::updateAccessibility(&change);
    }
    InvalidateLayout();
    update();
}

void TextBlock::PropertiesChanged()
{
    m_linesWidth = Unset;
    // The second condition keeps it at one selection however often the properties change. It is a
    // child of this block and dies with it.
    if (Own().Selectable.value_or(false) && !m_selection)
        m_selection = new TextSelection(*this);
}

void TextBlock::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::FontChange)
        m_linesWidth = Unset;
    Element::changeEvent(event);
}

// The reference shows these lines only until a call with another limit. Without `Wrap` the limit
// is the same for every width, so one result serves them all.
const std::vector<TextBlock::Line>& TextBlock::Lines(int width) const
{
    const int limit = Own().Wrap.value_or(false) ? width : Unlimited;
    if (m_linesWidth == limit)
        return m_lines;
    m_linesWidth = limit;
    m_lines.clear();
    if (limit >= Unlimited && !m_text.contains('\n')) {
        m_lines.push_back({m_text, QFontMetricsF(font()).horizontalAdvance(m_text)});
        return m_lines;
    }
    // `QTextLayout` breaks at a line separator, not at '\n'. One character replaces one, so
    // positions hold for `m_text` too: "ab\ncd" gives "ab" from 0 and "cd" from 3, with the break
    // chopped off.
    QTextLayout layout(QString(m_text).replace('\n', QChar::LineSeparator), font());
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(limit);
        QString text = m_text.mid(line.textStart(), line.textLength());
        if (text.endsWith('\n'))
            text.chop(1);
        m_lines.push_back({text, line.naturalTextWidth(), line.textStart()});
    }
    layout.endLayout();
    return m_lines;
}

QSize TextBlock::MeasureContent(QSize available)
{
    double width = 0;
    const std::vector<Line>& lines = Lines(available.width());
    for (const Line& line : lines)
        width = std::max(width, line.Width);
    return {std::min(int(std::ceil(width)), available.width()), LineHeight(font()) * int(lines.size())};
}

bool TextBlock::IsCut() const
{
    const QRect room = ContentRoom();
    const std::vector<Line>& lines = Lines(room.width());
    // Agrees with the rounding in `ShownLines`: three lines of 20 need 60; a room of 50 still
    // shows all three, one of 49 only two.
    return int(lines.size()) * LineHeight(font()) > room.height() + LineHeight(font()) / 2 ||
           std::any_of(lines.begin(), lines.end(), [&](const Line& line) { return line.Width > room.width() + 0.5; });
}

std::vector<TextBlock::Line> TextBlock::ShownLines() const
{
    const QRect room = ContentRoom();
    const int lineHeight = LineHeight(font());
    std::vector<Line> lines = Lines(room.width());
    const int all = int(lines.size());
    const int fitting = std::clamp(int((room.height() + lineHeight / 2) / lineHeight), 1, std::max(1, all));
    double top = room.y() + std::max(0.0, (room.height() - fitting * lineHeight) / 2.0);
    // A single line is centred even in a room lower than itself: 20 in 14 begins 3 above it.
    if (fitting == 1)
        top = room.y() + (room.height() - lineHeight) / 2.0;
    lines.resize(std::min(fitting, all));

    const QFontMetricsF metrics(font());
    for (Line& line : lines) {
        const bool isLastOfMore = fitting < all && &line == &lines.back();
        if (isLastOfMore || line.Width > room.width() + 0.5) {
            // The last line shown gets an ellipsis even if it fits, because more text follows. If
            // it becomes too wide, the appended one is cut off with the rest and `elidedText` puts
            // its own.
            line.Text = metrics.elidedText(isLastOfMore ? line.Text + QChar(0x2026) : line.Text, Qt::ElideRight,
                                           room.width() + 0.5);
            line.Width = metrics.horizontalAdvance(line.Text);
        }
        const double free = room.width() - line.Width;
        const double indent = Own().TextAlign == Center ? free / 2 : Own().TextAlign == Align::Right ? free : 0;
        line.Place = {room.x() + std::floor(indent), top};
        top += lineHeight;
    }
    return lines;
}

int TextBlock::IndexAt(QPointF point) const
{
    const std::vector<Line> lines = ShownLines();
    // Points above all lines count for the first, points below for the last.
    const Line* nearest = &lines.front();
    for (const Line& line : lines)
        nearest = line.Place.y() <= point.y() ? &line : nearest;
    const int inside = InLine(nearest->Text, font(),
                              [&](const QTextLine& line) { return line.xToCursor(point.x() - nearest->Place.x()); });
    // The drawn line may hold an ellipsis that the text lacks, so the sum is held to the text's
    // length.
    return std::min(nearest->Start + inside, int(m_text.size()));
}

void TextBlock::PaintSelection(QPainter& painter, const Line& line) const
{
    const int length = int(line.Text.size());
    // A selection from 2 to 7 becomes 0 to 2 on a line of four characters that starts at 5. On
    // lines outside it both ends fall together.
    const int start = std::clamp(m_selection->Start() - line.Start, 0, length);
    const int end = std::clamp(m_selection->End() - line.Start, 0, length);
    if (start == end)
        return;
    InLine(line.Text, font(), [&](const QTextLine& drawn) {
        const double left = drawn.cursorToX(start);
        painter.fillRect(QRectF(line.Place.x() + left, line.Place.y(), drawn.cursorToX(end) - left, LineHeight(font())),
                         Colors::InputFocusedBorder);
    });
}

void TextBlock::paintEvent(QPaintEvent* event)
{
    Element::paintEvent(event);
    QPainter painter(this);
    painter.setPen(isEnabled() ? Foreground() : Colors::DisabledText);
    for (const Line& line : ShownLines()) {
        if (m_selection)
            PaintSelection(painter, line);
        painter.drawText(QPointF(line.Place.x(), BaseLine(font(), line.Place.y(), LineHeight(font()))), line.Text);
    }
}

}
