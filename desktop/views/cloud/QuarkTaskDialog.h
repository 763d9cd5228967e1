#pragma once

#include "ui/Window.h"

namespace Quillmere {

class Button;
struct CloudContext;
class StackPanel;
class TextBlock;

/// What became of the last changes to the user's Quark drive. It only asks, and sends nothing again.
class QuarkTaskDialog : public Window
{
public:
    explicit QuarkTaskDialog(const CloudContext& context);

private:
    Task<> Read();

    const CloudContext& m_context;
    const std::stop_token m_left; // the user has gone whose drive it is
    StackPanel* const m_tasks;
    TextBlock* const m_status;
    Button* const m_refresh;
};

}
