/*
 * Gives scroll bars and menus their look and size on top of Qt's Fusion style. Qt asks for sizes
 * through pixelMetric and sizeFromContents, for areas through subControlRect, and has the draw
 * methods paint into them. Each override picks out the cases it handles and hands the rest to
 * QProxyStyle. LeastSlider and MenuIndent serve both sizes and painting, so a change to one side
 * has to fit the other.
 */
#include "ui/NativeStyle.h"

#include "ui/Element.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QRegularExpression>
#include <QStyleOption>

namespace Quillmere {

namespace {

constexpr int BarWidth = 12;
constexpr int LeastSlider = 36;
constexpr int MenuIndent = 12;

/// A scroll bar without arrow buttons: its slider's start and length along the bar.
std::pair<int, int> Slider(const QStyleOptionSlider& bar)
{
    const int length = bar.orientation == Qt::Vertical ? bar.rect.height() : bar.rect.width();
    const int range = bar.maximum - bar.minimum;
    // With nothing to scroll, the slider fills the whole bar.
    if (range <= 0)
        return {0, length};
    // The slider takes the page's share of the whole: in a bar of 400 with a range of 600 and a
    // page of 200, it is 400 * 200 / 800 = 100 long. With a range of 9800 the share would be 8, so
    // the least length of 36 holds. The product is taken in 64 bits, since it may not fit an int.
    const int slider = std::max(LeastSlider, int(qint64(length) * bar.pageStep / (range + bar.pageStep)));
    return {
        QStyle::sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition, length - slider, bar.upsideDown),
        slider};
}

/// A single "&" marks the next character as a shortcut, two stand for one.
QString WithoutShortcutMark(const QString& text)
{
    // Each match takes the mark and its next character together, so the second "&" of a pair isn't
    // read as a mark again: "Save && E&xit" becomes "Save & Exit". A mark at the very end has no
    // next character and stays.
    static const QRegularExpression mark(QStringLiteral("&(.)"));
    return QString(text).replace(mark, QStringLiteral("\\1"));
}

void DrawMenuItem(const QStyleOptionMenuItem& item, QPainter& painter)
{
    const QRect& box = item.rect;
    if (item.menuItemType == QStyleOptionMenuItem::Separator) {
        painter.fillRect(box.x() + 8, box.center().y(), box.width() - 16, 1, Colors::Border);
        return;
    }
    const bool isEnabled = item.state & QStyle::State_Enabled;
    if (isEnabled && item.state & QStyle::State_Selected)
        DrawBox(painter, box.adjusted(4, 0, -4, 0), Colors::SelectedBack, {}, 0, 6);
    painter.setPen(isEnabled ? Colors::Text : Colors::DisabledText);
    QFont font = item.font;
    if (item.menuItemType == QStyleOptionMenuItem::DefaultItem)
        font.setBold(true);
    painter.setFont(font);
    // Qt puts the shortcut's text after a tab. Without a tab the split still gives one part, so
    // parts[0] exists.
    const QStringList parts = item.text.split('\t');
    const double baseLine = BaseLine(item.font, box.y(), box.height());
    painter.drawText(QPointF(box.x() + MenuIndent, baseLine), WithoutShortcutMark(parts[0]));
    if (parts.size() > 1) {
        const int width = item.fontMetrics.horizontalAdvance(parts[1]);
        painter.setPen(Colors::Secondary);
        painter.drawText(QPointF(box.right() - MenuIndent - width, baseLine), parts[1]);
    }
}

}

NativeStyle::NativeStyle() : QProxyStyle(QStringLiteral("Fusion")) {}

int NativeStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const
{
    switch (metric) {
    case PM_ScrollBarExtent: return BarWidth;
    case PM_ScrollBarSliderMin: return LeastSlider;
    // Room for the border of 1 that drawPrimitive paints around a menu.
    case PM_MenuPanelWidth: return 1;
    case PM_MenuVMargin: return 4;
    // Items reach the border; DrawMenuItem itself keeps the highlight 4 away from both sides.
    case PM_MenuHMargin: return 0;
    case PM_TextCursorWidth: return 1;
    default: return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int NativeStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                           QStyleHintReturn* answer) const
{
    if (hint == SH_ToolTip_WakeUpDelay)
        return 500;
    return QProxyStyle::styleHint(hint, option, widget, answer);
}

QRect NativeStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                                  const QWidget* widget) const
{
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (control != CC_ScrollBar || !bar)
        return QProxyStyle::subControlRect(control, option, part, widget);
    const bool isVertical = bar->orientation == Qt::Vertical;
    const int length = isVertical ? bar->rect.height() : bar->rect.width();
    const auto [start, slider] = Slider(*bar);
    const auto along = [&](int from, int to) {
        return isVertical ? QRect(0, from, bar->rect.width(), to - from)
                          : QRect(from, 0, to - from, bar->rect.height());
    };
    // The parts meet without gap or overlap: with a length of 400, a start of 150 and a slider of
    // 100, they take 0 to 150, 150 to 250 and 250 to 400. Arrow buttons fall to the default and
    // get an empty rectangle.
    switch (part) {
    case SC_ScrollBarSlider: return along(start, start + slider);
    case SC_ScrollBarGroove: return along(0, length);
    case SC_ScrollBarSubPage: return along(0, start);
    case SC_ScrollBarAddPage: return along(start + slider, length);
    default: return {};
    }
}

void NativeStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                                     const QWidget* widget) const
{
    if (control != CC_ScrollBar)
        return QProxyStyle::drawComplexControl(control, option, painter, widget);
    const bool isHot = option->state & State_MouseOver || option->activeSubControls & SC_ScrollBarSlider;
    // Asked from subControlRect, so that the slider is painted just where it is said to be.
    const QRect slider = subControlRect(control, option, SC_ScrollBarSlider, widget);
    // An inset of 3 on each side leaves 6 of the bar's width of 12, and a radius of 3 then makes
    // the ends fully round.
    DrawBox(*painter, QRectF(slider).adjusted(3, 3, -3, -3), isHot ? Rgb(0xA9B6C8) : Rgb(0xCFD8E3), {}, 0, 3);
    if (option->state & State_HasFocus)
        DrawFocusRing(*painter, option->rect, 6);
}

void NativeStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                const QWidget* widget) const
{
    // Qt's own focus frame is left out; scroll bars get their ring in drawComplexControl.
    if (element == PE_FrameFocusRect)
        return;
    if (element == PE_PanelMenu || element == PE_FrameMenu)
        return DrawBox(*painter, option->rect, Colors::White, Rgb(0xCBD5E1), 1, 0);
    QProxyStyle::drawPrimitive(element, option, painter, widget);
}

void NativeStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const
{
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (element == CE_MenuItem && item)
        return DrawMenuItem(*item, *painter);
    if (element == CE_MenuEmptyArea)
        return;
    QProxyStyle::drawControl(element, option, painter, widget);
}

QSize NativeStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                    const QWidget* widget) const
{
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (type != CT_MenuItem || !item)
        return QProxyStyle::sizeFromContents(type, option, size, widget);
    const bool isSeparator = item->menuItemType == QStyleOptionMenuItem::Separator;
    // The width adds the indent on both sides and 16 more: 200 becomes 240, while 100 gives 140
    // and is raised to 160. The height ignores the size passed in; in a separator's 9, the line
    // from DrawMenuItem has 4 above and 4 below it.
    return {std::max(160, size.width() + 2 * MenuIndent + 16), isSeparator ? 9 : 32};
}

}
