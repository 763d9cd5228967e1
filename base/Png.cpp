/*
 * Decodes Base64 strictly, and keeps the result only if it begins with PNG's signature.
 */
#include "base/Png.h"

namespace Quillmere {

QByteArray DecodePng(const QString& base64, qsizetype longest)
{
    if (base64.size() > longest)
        return {};
    const auto file = QByteArray::fromBase64Encoding(base64.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    return file && (*file).startsWith("\x89PNG\r\n\x1a\n") ? *file : QByteArray();
}

}
