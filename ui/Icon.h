#pragma once

#include "ui/Element.h"

#include <QPainterPath>

namespace Quillmere {

/// A picture drawn in lines on a grid of 24 × 24, in its own colour or in that of the texts around it.
class Icon : public Element
{
public:
    /// `path` must outlive the icon.
    Icon(const QPainterPath& path, int size, const QColor& color = {}, const Properties& properties = {});

    void SetPath(const QPainterPath& path, bool isFilled = false);
    void SetColor(const QColor& color) { Set({.Foreground = color}); }

    static constexpr double LineWidth = 1.6;

protected:
    QSize MeasureContent(QSize available) override;
    void paintEvent(QPaintEvent* event) override;

private:
    const QPainterPath* m_path;
    const int m_size;
    bool m_isFilled = false;
    QPixmap m_picture;
    QColor m_pictureColor;
};

}
