#pragma once

#include "ui/Border.h"

namespace Quillmere {

class Button;
class Icon;
class NotificationHost;
class OverflowText;

/// The line in which a window shows its notice.
class NotificationBar : public Border
{
public:
    /// The host must outlive it.
    explicit NotificationBar(NotificationHost& host);

private:
    void Render();

    NotificationHost& m_host;
    Icon* const m_icon;
    OverflowText* const m_text;
    Button* const m_action;
    Button* const m_secondary;
};

}
