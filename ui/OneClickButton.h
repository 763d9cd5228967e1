#pragma once

#include "ui/Button.h"

namespace Quillmere {

/// For what must not happen twice, or turns into another action at once: a double-click is one click.
class OneClickButton : public Button
{
public:
    using Button::Button;

protected:
    void mouseDoubleClickEvent(QMouseEvent*) override {}
};

}
