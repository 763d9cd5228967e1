#pragma once

#include "ui/Window.h"

namespace Quillmere {

/// Offers `take` each key before the window gets it, also while one of the window's lists is open. One that it takes
/// goes no further.
void OfferKeys(Window& window, std::function<bool(const KeyPress& key)> take);

}
