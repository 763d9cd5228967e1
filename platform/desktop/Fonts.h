#pragma once

#include <thread>

namespace Quillmere {

/// Reads the list of the system's fonts on a thread of its own. To be called first of all: the list is then there when
/// the program has connected to its display.
std::jthread ReadFontsAhead();

}
