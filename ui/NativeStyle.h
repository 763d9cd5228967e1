/*
 * Declares a proxy style that answers Qt's questions about sizes, areas and painting for scroll
 * bars and menus. It has no fields of its own: the overrides work from the option they are given,
 * and pass on to the base style what they don't handle.
 */
#pragma once

#include <QProxyStyle>

namespace Quillmere {

/// Draws what the kit leaves to Qt, in the program's look: scroll bars and menus.
class NativeStyle : public QProxyStyle
{
public:
    NativeStyle();

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override;
    // Also used by drawComplexControl, so a change here moves the painted slider too.
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override;
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override;
};

}
