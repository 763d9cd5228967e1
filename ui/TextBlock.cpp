#include "ui/TextBlock.h"

#include <QAccessible>
#include <QEvent>
#include <QFontMetricsF>
#include <QTextLayout>

#include <cmath>

namespace Quillmere {

int LineHeight(const QFont& font)
{
    return int(std::lround(font.pixelSize() * 1.4));
}

double BaseLine(const QFont& font, double top, double height)
{
    return std::round(top + height / 2 + font.pixelSize() * 0.38);
}

TextBlock::TextBlock(const QString& text, const Properties& properties)
    : Element(ElementKind::TextBlock, properties), m_text(text)
{
}

TextBlock::TextBlock(Observable<QString>& text, const Properties& properties) : TextBlock(text.Get(), properties)
{
    text.Changed.Add(this, [this, &text] { SetText(text); });
}

void TextBlock::SetText(const QString& text)
{
    if (text == m_text)
        return;
    m_text = text;
    m_linesWidth = Unset;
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
}

void TextBlock::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::FontChange)
        m_linesWidth = Unset;
    Element::changeEvent(event);
}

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
        m_lines.push_back({text, line.naturalTextWidth()});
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
    return int(lines.size()) * LineHeight(font()) > room.height() + LineHeight(font()) / 2 ||
           std::any_of(lines.begin(), lines.end(), [&](const Line& line) { return line.Width > room.width() + 0.5; });
}

void TextBlock::paintEvent(QPaintEvent* event)
{
    Element::paintEvent(event);
    const QRect room = ContentRoom();
    const std::vector<Line>& lines = Lines(room.width());
    const int lineHeight = LineHeight(font());
    const int fitting =
        std::clamp(int((room.height() + lineHeight / 2) / lineHeight), 1, std::max(1, int(lines.size())));
    double top = room.y() + std::max(0.0, (room.height() - fitting * lineHeight) / 2.0);
    if (fitting == 1)
        top = room.y() + (room.height() - lineHeight) / 2.0;

    QPainter painter(this);
    painter.setPen(Foreground());
    const QFontMetricsF metrics(font());
    for (int i = 0; i < fitting && i < int(lines.size()); i++, top += lineHeight) {
        const bool isLastOfMore = i + 1 == fitting && fitting < int(lines.size());
        Line line = lines[i];
        if (isLastOfMore || line.Width > room.width() + 0.5) {
            line.Text = metrics.elidedText(isLastOfMore ? line.Text + QChar(0x2026) : line.Text, Qt::ElideRight,
                                           room.width() + 0.5);
            line.Width = metrics.horizontalAdvance(line.Text);
        }
        const double free = room.width() - line.Width;
        const double indent = Own().TextAlign == Center ? free / 2 : Own().TextAlign == Align::Right ? free : 0;
        painter.drawText(QPointF(room.x() + std::floor(indent), BaseLine(font(), top, lineHeight)), line.Text);
    }
}

}
