#pragma once

#include "ui/Window.h"

namespace Quillmere {

class Account;
class Button;
class LibraryClient;
class TextBlock;

/// Asks before the user's Baidu drive is unbound.
class BaiduUnbindingDialog : public Window
{
public:
    /// The account tells when the drive is unbound, also after the dialog has gone, and when the dialog closes while
    /// nobody knows.
    BaiduUnbindingDialog(Window* owner, std::shared_ptr<LibraryClient> client, Account& user);

private:
    Task<> Unbind();
    void Render(bool isBusy);

    const std::shared_ptr<LibraryClient> m_client;
    const QString m_session;
    const std::function<void()> m_tell;
    bool m_isUncertain = false;
    TextBlock* const m_status;
    Button* const m_cancel;
    Button* const m_confirm;
};

}
