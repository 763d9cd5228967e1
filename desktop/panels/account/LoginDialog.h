#pragma once

#include "base/RequestGate.h"
#include "core/drives/LoginFlow.h"
#include "ui/Window.h"

namespace Quillmere {

struct AccountUser;
class Button;
class Icon;
class Image;
class LibraryClient;
class TextBlock;

/// What the dialog tells about one drive.
struct LoginTexts
{
    struct Phase
    {
        const char* Title;
        const char* Description;
    };

    const char* Title; // of the window
    const char* Heading;
    const char* Instruction;
    Phase Phases[8]; // by `LoginPhase`

    static const LoginTexts Baidu;
    static const LoginTexts Quark;
};

struct LoginOptions
{
    const LoginTexts& Texts;
    std::shared_ptr<LoginFlow> Flow;
    const char* Title = Texts.Title;
    /// Fires when the user has gone whose drive it is.
    std::stop_token Left = {};
    /// Called when the drive is authorised, while the dialog still tells the user.
    std::function<void()> Authorized = [] {};
};

/// Authorises a cloud drive: shows the code to scan with the drive's phone app, and how that goes.
///
/// The answer that tells of success can be lost: if the dialog closes without it, its opener reads the account again.
class LoginDialog : public Window
{
public:
    LoginDialog(Window* owner, const LoginOptions& options);

    LoginPhase Phase() const { return m_shown ? m_shown->Phase : LoginPhase::Loading; }

private:
    Element* MakeContent();
    Task<> FetchCode();
    void Tell(const LoginState& state, const QImage& code = {});

    const LoginOptions m_options;
    RequestGate m_codes;
    std::optional<LoginState> m_shown;
    Image* const m_code;
    TextBlock* const m_placeholder;
    Icon* const m_icon;
    TextBlock* const m_title;
    TextBlock* const m_description;
    Button* const m_refresh;
};

/// Signs in with a Baidu drive, for those who had an account before there were e-mail addresses. Lets them set an
/// address where they have none.
Task<> SignInWithBaidu(Window* owner, std::shared_ptr<LibraryClient> client,
                       std::function<void(const QString& session, const AccountUser& user)> signedIn);

}
