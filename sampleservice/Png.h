#pragma once

#include <QByteArray>

#include <functional>

namespace Quillmere::Sample {

/// A square picture. `color` gives each pixel as 0xRRGGBB.
QByteArray MakePng(int side, const std::function<unsigned(int x, int y)>& color);

/// Of a user, in a colour of their own.
QByteArray MakeAvatar(const QByteArray& user);

}
