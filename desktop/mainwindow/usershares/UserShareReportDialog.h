#pragma once

#include "ui/Window.h"

namespace Quillmere {

class Button;
class TextBlock;
struct UserShareReportResult;

/// Asks whether to tell the service that a shared link no longer opens.
class UserShareReportDialog : public Window
{
public:
    struct Actions
    {
        /// Sends the report. Uses nothing of the dialog: the report arrives even when that closes.
        std::function<Task<UserShareReportResult>()> Send;
        std::function<void()> Sent;
    };

    /// `name` is that of what was shared.
    UserShareReportDialog(Window* owner, const QString& name, Actions actions);

private:
    Task<> Submit();
    void ShowSubmitting(bool isSubmitting);

    const Actions m_actions;
    TextBlock* const m_note;
    Button* const m_cancel;
    Button* const m_confirm;
};

}
