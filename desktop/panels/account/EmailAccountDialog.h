#pragma once

#include "desktop/panels/account/EmailAccountForm.h"
#include "ui/Window.h"

#include <array>

namespace Quillmere {

class Border;
class Button;
class Grid;
class LibraryClient;
class Panel;
class PasswordBox;
class ScrollViewer;
class TextBlock;
class TextBox;

struct EmailAccountOptions
{
    std::shared_ptr<LibraryClient> Client;
    EmailAccountMode Mode = EmailAccountMode::Login;
    std::optional<QString> Session = {}; // of the signed-in account
    QString MigrationToken = {};         // of an account that has no address to sign in with yet
    QString Notice = {};                 // why the dialog opens
    QString Email = {};                  // with which the user most likely signs in
    /// Called when a request has failed, unless the dialog has closed meanwhile.
    std::function<void(const std::exception_ptr& error)> Failed = [](const std::exception_ptr&) {};
    /// Called after the sign-in, while the dialog still tells the user of it; with a `Session`, also when the dialog
    /// has gone.
    std::function<void(const QString& session, const AccountUser& user)> SignedIn;
    /// Called when the user chooses `SignInWithBaidu`, which is to follow once the dialog has closed. Without this,
    /// nobody is offered that.
    std::function<void()> BaiduWanted = {};
};

/// Signs in with an e-mail address, registers, and sets address and password. Each request is sent once; one that is
/// under way when the dialog closes runs to its end, but signs nobody in who wasn't.
class EmailAccountDialog : public Window
{
public:
    EmailAccountDialog(Window* owner, const EmailAccountOptions& options);

    /// Whether the user has typed something, or waits for the answer.
    bool IsInUse() const;

private:
    struct Field
    {
        Panel* Group;
        TextBlock* Caption;
        TextBox* Input;
        TextBlock* Fault;
    };

    Element* MakeHeader();
    Element* MakeFields();
    Element* MakeFoot();
    /// Makes a field. Returns the grid that holds it and its caption, with room for more in the second column.
    Grid* MakeField(EmailAccountField field, TextBox* input);
    const Field& Of(EmailAccountField field) const { return m_fields[int(field)]; }
    QString Text(EmailAccountField field) const;

    void Open(EmailAccountMode mode);
    void GoBack();
    void RevealPassword(bool isRevealed);
    void ClearPasswords();
    void SetBusy(bool isBusy);

    void Focus(EmailAccountField field);
    void ShowFault(const EmailAccountForm::Fault& fault);
    static void ClearFault(const Field& field);
    void ClearFaults();
    void ShowNotice(const QString& text, bool isError = false);
    /// Makes room for what has to be said, so that it hides no field.
    void Grow();
    void ShowFailure(const std::exception_ptr& error, EmailAccountField next);

    void HandleKey(KeyPress& key);
    Task<> Submit();
    Task<> SignIn(EmailAccountRequest request);
    Task<> SendCode();
    Task<> RequestCode(EmailAccountRequest request);
    Task<> CountDown(std::chrono::seconds duration);

    const EmailAccountOptions m_options;
    const EmailAccountForm* m_form = nullptr;
    bool m_isBusy = false;
    bool m_isRevealed = false;
    std::array<Field, 6> m_fields{};

    TextBlock* const m_title;
    TextBlock* const m_description;
    Button* const m_back;
    Button* const m_baidu; // in its place
    PasswordBox* const m_password;
    TextBlock* const m_passwordHint;
    Button* const m_reveal;
    Button* const m_forgotten;
    Button* const m_sendCode;
    ScrollViewer* const m_viewer;
    TextBlock* const m_notice;
    Border* const m_noticeBox;
    ScrollViewer* const m_noticeArea;
    Button* const m_submit;
    Element* const m_registration;
};

}
