#include "sampleservice/QrCode.h"

#include "base/Errors.h"

#include <QtEndian>

#include <memory>

#include <qrencode.h>
#include <zlib.h>

namespace Quillmere::Sample {

namespace {

constexpr int Scale = 8;  // pixels to a module
constexpr int Margin = 4; // modules

QByteArray BigEndian(quint32 value)
{
    value = qToBigEndian(value);
    return QByteArray(reinterpret_cast<const char*>(&value), sizeof value);
}

QByteArray Chunk(const QByteArray& type, const QByteArray& data)
{
    const QByteArray content = type + data;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(content.data()), uInt(content.size()));
    return BigEndian(quint32(data.size())) + content + BigEndian(quint32(sum));
}

QByteArray Compressed(const QByteArray& data)
{
    uLongf size = compressBound(uLong(data.size()));
    QByteArray result(qsizetype(size), 0);
    compress(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(data.data()),
             uLong(data.size()));
    result.truncate(qsizetype(size));
    return result;
}

/// One byte a pixel, each row after the number of its filter, which is none.
QByteArray Pixels(const QRcode& code, int side)
{
    QByteArray pixels;
    pixels.reserve(side * (side + 1));
    for (int y = 0; y < side; y++) {
        pixels += '\0';
        for (int x = 0; x < side; x++) {
            const int column = x / Scale - Margin, row = y / Scale - Margin;
            const bool isInside = std::min(column, row) >= 0 && std::max(column, row) < code.width;
            pixels += isInside && code.data[row * code.width + column] & 1 ? '\0' : '\xff';
        }
    }
    return pixels;
}

}

QByteArray MakeQrPng(const QByteArray& link)
{
    const std::unique_ptr<QRcode, void (*)(QRcode*)> code(
        QRcode_encodeData(int(link.size()), reinterpret_cast<const unsigned char*>(link.data()), 0, QR_ECLEVEL_M),
        QRcode_free);
    if (!code)
        throw Exception(ErrorKind::Argument, "The link doesn't fit into a QR code");
    const int side = (code->width + 2 * Margin) * Scale;
    const QByteArray grey8("\x08\x00\x00\x00\x00", 5);
    return QByteArray("\x89PNG\r\n\x1a\n", 8) +
           Chunk("IHDR", BigEndian(quint32(side)) + BigEndian(quint32(side)) + grey8) +
           Chunk("IDAT", Compressed(Pixels(*code, side))) + Chunk("IEND", {});
}

}
