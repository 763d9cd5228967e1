#pragma once

#include <QByteArray>
#include <QString>

namespace Quillmere {

/// A picture that came as Base64 text; empty when the text has more than `longest` characters or holds no PNG file.
QByteArray DecodePng(const QString& base64, qsizetype longest);

}
