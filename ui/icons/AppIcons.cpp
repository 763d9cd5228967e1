#include "ui/icons/AppIcons.h"

#include "ui/icons/PixelFit.h"
#include "ui/icons/SvgPath.h"

#include <QPainter>
#include <QPixmapCache>

#include <mutex>

namespace Quillmere::AppIcons {
namespace {

QPixmap DrawPixmap(AppIconKind icon, int size, QColor color)
{
    QPixmap pixmap(size, size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    DrawShape(painter, Geometry(icon), size, color, Define(icon).Filled);
    return pixmap;
}

QPixmap CachedPixmap(AppIconKind icon, int size, QColor color)
{
    const QString key = u"icon %1 %2 %3"_qs.arg(int(icon)).arg(size).arg(color.rgba());
    QPixmap pixmap;
    if (!QPixmapCache::find(key, &pixmap)) {
        pixmap = DrawPixmap(icon, size, color);
        QPixmapCache::insert(key, pixmap);
    }
    return pixmap;
}

}

const QPainterPath& Geometry(AppIconKind icon)
{
    struct Entry
    {
        std::once_flag Once;
        QPainterPath Path;
    };
    static std::array<Entry, Count> entries;
    Entry& entry = entries.at(std::size_t(icon));
    std::call_once(entry.Once, [&] { entry.Path = ReadSvgPath(Define(icon).Path); });
    return entry.Path;
}

void Draw(QPainter& painter, QPointF place, double size, AppIconKind icon, QColor color)
{
    const QTransform& toDevice = painter.deviceTransform();
    const int deviceSize = qRound(size * toDevice.m11());
    const QPixmap pixmap = CachedPixmap(icon, deviceSize, color.isValid() ? color : QColor(Define(icon).Color));
    // On whole device pixels, or the pixmap would be smoothed.
    const QPointF corner = toDevice.inverted().map(QPointF(toDevice.map(place).toPoint()));
    painter.drawPixmap(QRectF(corner, QSizeF(deviceSize, deviceSize) / toDevice.m11()), pixmap, pixmap.rect());
}

}
