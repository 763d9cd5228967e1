#pragma once

#include "ui/Element.h"

#include <QImage>

namespace Quillmere {

/// A picture, scaled evenly into its element.
class Image : public Element
{
public:
    explicit Image(const QImage& picture = {}, const Properties& properties = {});

    void SetPicture(const QImage& picture);

protected:
    QSize MeasureContent(QSize available) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QImage m_picture;
    QPixmap m_scaled;
};

/// Reads a picture from the bytes of a file, wherever it comes from. Null when they hold none, or one with a longer
/// side than `longest`: that is checked before memory is taken for it. Drawings that can name other files are no
/// pictures.
QImage ReadPicture(const QByteArray& file, int longest = 4096);

}
