/*
 * Turns a link into a QR code with libqrencode and paints it, with its margin, through `MakePng`.
 */
#include "sampleservice/QrCode.h"

#include "base/Errors.h"
#include "sampleservice/Png.h"

#include <memory>

#include <qrencode.h>

namespace Quillmere::Sample {

namespace {

constexpr int Scale = 8;  // pixels to a module
constexpr int Margin = 4; // modules

}

QByteArray MakeQrPng(const QByteArray& link)
{
    const std::unique_ptr<QRcode, void (*)(QRcode*)> code(
        QRcode_encodeData(int(link.size()), reinterpret_cast<const unsigned char*>(link.data()), 0, QR_ECLEVEL_M),
        QRcode_free);
    if (!code)
        throw Exception(ErrorKind::Argument, "The link doesn't fit into a QR code");
    // A code of 21 modules gives (21 + 2 * 4) * 8 = 232 pixels a side.
    return MakePng((code->width + 2 * Margin) * Scale, [&](int x, int y) {
        const int column = x / Scale - Margin, row = y / Scale - Margin;
        const bool isInside = std::min(column, row) >= 0 && std::max(column, row) < code->width;
        // Only the lowest bit of a module tells dark from light. Pixels of the margin have no
        // module, so `isInside` must be tested before the index is used.
        return isInside && code->data[row * code->width + column] & 1 ? 0U : 0xFFFFFFU;
    });
}

}
