#pragma once

#include "ui/Button.h"

namespace Quillmere {

/// For what must not happen twice, or turns into another action at once: a double-click is one click, and for a second
/// nobody who clicks again gets another action.
class OneClickButton : public Button
{
public:
    using Button::Button;

protected:
    bool IsStray(const Pressed& press, const Pressed& before) const override
    {
        return press.IsSoonAfter(before, 1000) && (before.Target != this || before.Text != press.Text);
    }
    void mouseDoubleClickEvent(QMouseEvent*) override {}
};

}
