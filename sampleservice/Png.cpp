/*
 * Encodes square pictures as PNG. `MakePng` asks for the colour of each pixel, row by row,
 * compresses the rows with zlib and wraps them in chunks with length and checksum; `MakeAvatar`
 * draws a simple figure through it.
 */
#include "sampleservice/Png.h"

#include <QtEndian>

#include <zlib.h>

namespace Quillmere::Sample {

namespace {

QByteArray BigEndian(quint32 value)
{
    value = qToBigEndian(value);
    return QByteArray(reinterpret_cast<const char*>(&value), sizeof value);
}

quint32 CheckSum(const QByteArray& data)
{
    return quint32(crc32(0, reinterpret_cast<const Bytef*>(data.data()), uInt(data.size())));
}

QByteArray Chunk(const QByteArray& type, const QByteArray& data)
{
    // The checksum covers the type and the data, but not the length.
    return BigEndian(quint32(data.size())) + type + data + BigEndian(CheckSum(type + data));
}

QByteArray Compressed(const QByteArray& data)
{
    // Room for the worst case; `compress` then sets `size` to what it has used, and the rest is
    // cut off.
    uLongf size = compressBound(uLong(data.size()));
    QByteArray result(qsizetype(size), 0);
    compress(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(data.data()),
             uLong(data.size()));
    result.truncate(qsizetype(size));
    return result;
}

}

QByteArray MakePng(int side, const std::function<unsigned(int x, int y)>& color)
{
    QByteArray pixels;
    pixels.reserve(side * (3 * side + 1));
    for (int y = 0; y < side; y++) {
        pixels += '\0'; // the row's filter: none
        // 0x00RRGGBB becomes the bytes 00 RR GG BB, of which the last three are wanted.
        for (int x = 0; x < side; x++)
            pixels += BigEndian(color(x, y)).last(3);
    }
    // The length is given because the literal contains zero bytes, at the first of which it would
    // otherwise end.
    const QByteArray rgb8("\x08\x02\x00\x00\x00", 5);
    return QByteArray("\x89PNG\r\n\x1a\n", 8) +
           Chunk("IHDR", BigEndian(quint32(side)) + BigEndian(quint32(side)) + rgb8) +
           Chunk("IDAT", Compressed(pixels)) + Chunk("IEND", {});
}

QByteArray MakeAvatar(const QByteArray& user)
{
    constexpr unsigned backgrounds[] = {0x2563EB, 0x15803D, 0xB45309, 0x584A93};
    const unsigned background = backgrounds[CheckSum(user) % std::size(backgrounds)];
    // Both discs are centred on column 100. The lower one, at 195 with radius 72, is cut off by
    // the edge at 200.
    const auto isWithin = [](int x, int y, int centerY, int radius) {
        return (x - 100) * (x - 100) + (y - centerY) * (y - centerY) < radius * radius;
    };
    return MakePng(
        200, [&](int x, int y) { return isWithin(x, y, 75, 36) || isWithin(x, y, 195, 72) ? 0xFFE0C0U : background; });
}

}
