#pragma once

#include "ui/Element.h"
#include "ui/icons/AppIcons.h"

namespace Quillmere {

/// One of the program's icons, in its own colour where none is given.
class Icon : public Element
{
public:
    Icon(AppIconKind icon, int size, const QColor& color = {}, const Properties& properties = {});

    AppIconKind Picture() const { return m_icon; }
    /// Changes picture and colour in place.
    void Apply(AppIconKind icon, const QColor& color = {});

protected:
    QSize MeasureContent(QSize available) override;
    void paintEvent(QPaintEvent* event) override;

private:
    AppIconKind m_icon;
    QColor m_color;
    const int m_size;
};

}
