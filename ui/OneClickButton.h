#pragma once

#include "ui/Button.h"

namespace Quillmere {

/// A button for what must not happen twice, or turns into another action at once: a double-click is one click, and for
/// a second nobody who clicks again gets another action. `StrayClicks` sees to that.
class OneClickButton : public Button
{
public:
    using Button::Button;
};

}
