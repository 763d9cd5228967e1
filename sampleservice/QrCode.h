#pragma once

#include <QByteArray>

namespace Quillmere::Sample {

/// A PNG picture of a QR code that leads to the link.
QByteArray MakeQrPng(const QByteArray& link);

}
