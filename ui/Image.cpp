/*
 * Shows a picture scaled to its room, and reads pictures from bytes within limits. Measuring only
 * shrinks, but painting fills the room that was given, keeping the proportions. The scaled copy is
 * kept between paints.
 */
#include "ui/Image.h"

#include <QBuffer>
#include <QImageReader>

#include <algorithm>

namespace Quillmere {

Image::Image(const QImage& picture, const Properties& properties)
    : Element(ElementKind::Image, properties), m_picture(picture)
{
}

void Image::SetPicture(const QImage& picture)
{
    m_picture = picture;
    // `paintEvent` compares sizes only, so a new picture of equal size would otherwise leave the
    // old one on show.
    m_scaled = {};
    InvalidateLayout();
    update();
}

QSize Image::MeasureContent(QSize available)
{
    const QSize size = m_picture.size();
    const bool isLarger = size.width() > available.width() || size.height() > available.height();
    return isLarger ? size.scaled(available, Qt::KeepAspectRatio) : size;
}

void Image::paintEvent(QPaintEvent* event)
{
    Element::paintEvent(event);
    if (m_picture.isNull())
        return;
    const QRect room = ContentRoom();
    const double scale = devicePixelRatioF();
    // Counted in device pixels to stay sharp: 400x300 in a room of 100x100 at ratio 2 becomes
    // 200x150, shown as 100x75.
    const QSize size = m_picture.size().scaled(room.size() * scale, Qt::KeepAspectRatio);
    if (m_scaled.size() != size) {
        m_scaled = QPixmap::fromImage(m_picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
        m_scaled.setDevicePixelRatio(scale);
    }
    const QSizeF shown = QSizeF(size) / scale;
    QPainter(this).drawPixmap(
        QPointF(room.x() + (room.width() - shown.width()) / 2, room.y() + (room.height() - shown.height()) / 2),
        m_scaled);
}

/// Whether the format holds nothing but pixels.
static bool IsRaster(const QByteArray& format)
{
    constexpr std::string_view formats[] = {"png", "jpeg", "gif", "webp", "bmp"};
    return std::ranges::find(formats, std::string_view(format)) != std::end(formats);
}

/// Whether a picture takes too long to read: a small file can hold thousands of scans, each over the whole picture.
static bool HasTooManyScans(const QByteArray& jpeg)
{
    constexpr qsizetype mostScans = 100; // cameras and programs make about ten
    // Counts the markers that start a scan, without decoding anything; 100 still pass.
    return jpeg.count("\xFF\xDA") > mostScans;
}

QImage ReadPicture(const QByteArray& file, int longest)
{
    QBuffer buffer;
    buffer.setData(file);
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    if (!IsRaster(reader.format()) || (reader.format() == "jpeg" && HasTooManyScans(file)))
        return {};
    // The size is checked before `read` decodes the pixels. It may be the size before rotation,
    // which doesn't matter to the longer side. Refused and unreadable files alike give a null
    // image.
    const QSize size = reader.size();
    if (!size.isValid() || std::max(size.width(), size.height()) > longest)
        return {};
    return reader.read();
}

}
