#pragma once

#include <QByteArray>

namespace Quillmere::Sample {

/// A PDF file whose pages begin with the title, which is ASCII text.
QByteArray MakePdf(const QByteArray& title, int pages);

}
