#pragma once

#include <QByteArray>

#include <functional>

namespace Quillmere::Sample {

/// A square picture. `color` gives each pixel as 0xRRGGBB.
QByteArray MakePng(int side, const std::function<unsigned(int x, int y)>& color);

/// A user's picture, always in the same one of a few colours.
QByteArray MakeAvatar(const QByteArray& user);

}
