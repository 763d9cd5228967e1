#include "ui/icons/AppBrand.h"

#include "ui/icons/PixelFit.h"
#include "ui/icons/SvgPath.h"

#include <QPainter>

namespace Quillmere::AppBrand {

QPixmap Logo(int size)
{
    static const QPainterPath book = ReadSvgPath("M12 7.8C10.3 6.7 7.8 6.2 4.8 6.2V17C7.8 17 10.3 17.5 12 18.6"
                                                 "C13.7 17.5 16.2 17 19.2 17V6.2C16.2 6.2 13.7 6.7 12 7.8V18.6");
    QPixmap logo(size, size);
    logo.fill(Qt::transparent);
    QPainter painter(&logo);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0x25, 0x63, 0xEB));
    const double radius = size * 0.23;
    painter.drawRoundedRect(logo.rect(), radius, radius);
    DrawShape(painter, book, size, Qt::white);
    return logo;
}

const QIcon& Icon()
{
    static const QIcon icon = [] {
        QIcon sizes;
        for (const int size : {16, 20, 24, 32, 40, 48, 64, 128})
            sizes.addPixmap(Logo(size));
        return sizes;
    }();
    return icon;
}

}
