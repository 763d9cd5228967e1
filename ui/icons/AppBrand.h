#pragma once

#include <QIcon>

namespace Quillmere::AppBrand {

/// The product's sign, an open book on a blue square, `size` device pixels wide.
QPixmap Logo(int size);

/// The program's icon, for every window and the tray.
const QIcon& Icon();

}
