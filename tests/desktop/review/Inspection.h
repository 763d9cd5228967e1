#pragma once

#include <QStringList>

namespace Quillmere {

class Window;

/// What somebody would stumble over who looks at a window as it is: a text that is cut without a tool tip that tells
/// the whole, a button that lies over another or is partly out of sight where nothing scrolls. Each names its element.
QStringList FaultsOf(const Window& window);

}
