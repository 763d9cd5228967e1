/*
 * Shows a QR code for a drive authorisation and follows its progress until the user has confirmed
 * or the attempt ends. FetchCode runs the LoginFlow on a worker, whose states return to the UI
 * thread and reach the window through Tell. Each refresh starts another round, and a round may
 * touch the window only while it is still the current one. SignInWithBaidu puts the dialog in
 * front of the e-mail dialog and reads the outcome from the flow it shares with it.
 */
#include "desktop/panels/account/LoginDialog.h"

#include "core/LibraryClient.h"
#include "core/baidu/BaiduLoginFlow.h"
#include "desktop/panels/AccountVisuals.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/panels/account/EmailAccountDialog.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"
#include "ui/icons/AppBrand.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// Padding of 8 on each side leaves at most 208 for the picture; the placeholder, 192 wide, fits
// into that.
constexpr int CodeSize = 224;

const char* PlaceholderFor(LoginPhase phase)
{
    return phase == LoginPhase::Authorized ? "授权已完成"
           : phase == LoginPhase::Loading  ? "正在获取二维码…"
                                           : "二维码暂不可用";
}

}

// Tell picks a phase's texts by its number, so the entries must follow the order of LoginPhase,
// here and in Quark alike.
constinit const LoginTexts LoginTexts::Baidu{
    .Title = "更新网盘授权",
    .Heading = "百度网盘授权",
    .Instruction = "请使用百度网盘扫码，在手机上确认授权。",
    .Phases = {{"正在获取二维码", "请稍候，正在安全获取登录信息。"},
               {"等待扫码并确认授权", "使用百度网盘扫码，并在手机上确认授权。"},
               {"授权成功", "登录成功，正在更新账户信息。"},
               {"已取消授权", "你已取消本次授权，可刷新后重新扫码。"},
               {"二维码已过期", "请刷新二维码后重新扫码。"},
               {"网络连接异常", "请检查网络。可刷新二维码，或等待自动重试。"},
               {"登录服务暂不可用", "请稍后重试，或刷新二维码。"},
               {"百度绑定冲突", "该百度网盘已绑定另一个Tarvane账号，请使用原账号或联系管理员处理。"}}};

constinit const LoginTexts LoginTexts::Quark{
    .Title = "绑定夸克网盘",
    .Heading = "夸克网盘授权",
    .Instruction = "请使用夸克扫码，在手机上确认授权。",
    .Phases = {{"正在获取二维码", "请稍候，正在获取夸克官方授权二维码。"},
               {"等待扫码并确认授权", "使用夸克网盘 App 或夸克 App 扫码，并在手机上确认授权。"},
               {"绑定成功", "夸克网盘已绑定，正在更新账号信息。"},
               {"授权已取消", "可重新获取二维码，再次发起授权。"},
               {"二维码已过期", "请重新获取二维码后扫码。"},
               {"网络连接异常", "请检查网络，然后重新获取二维码。"},
               {"夸克授权暂不可用", "请稍后重试，或重新获取二维码。"},
               {"夸克授权暂不可用", "请稍后重试，或重新获取二维码。"}}};

LoginDialog::LoginDialog(Window* owner, const LoginOptions& options)
    : Window({.Title = options.Title, .Size = {400, 500}, .MinSize = {360, 380}, .Owner = owner}),
      m_options(options),
      m_code(new Image),
      m_placeholder(new TextBlock(
          {}, {.Width = 192, .H = Center, .V = Center, .FontSize = 13, .Wrap = true, .TextAlign = Center})),
      m_icon(AccountVisuals::StatusIcon()),
      m_title(new TextBlock({}, {.V = Center, .FontSize = 14, .Weight = 700})),
      m_description(WorkspaceVisuals::Note({}, {.TextAlign = Center, .Selectable = true})),
      m_refresh(new Button("重新获取二维码", [this] { Spawn(this, FetchCode()); }, {.Style = "ghost", .Height = 34}))
{
    m_code->setObjectName("code");
    m_title->setObjectName("state");
    m_refresh->setObjectName("refresh");
    SetContent(MakeContent());
    DialogFrame::ConfirmationKeys(*this, m_refresh);
    // Comes last because the round writes to the widgets that were created and placed above.
    Spawn(this, FetchCode());
}

Element* LoginDialog::MakeContent()
{
    constexpr int logoSize = 24;
    auto* logo = new Image(AppBrand::Logo(logoSize * 4).toImage(), {.Size = {logoSize, logoSize}, .V = Center});
    auto* heading = new TextBlock(m_options.Texts.Heading, {.V = Center, .FontSize = 18, .Weight = 700});
    auto* code = new Border({.Size = {CodeSize, CodeSize},
                             .Padding = 8,
                             .H = Center,
                             .Background = Colors::White,
                             .Border = Colors::Border,
                             .Radius = 8},
                            new Grid("*", "*", {m_code, m_placeholder}));
    auto* guide = new VStack(8, {new HStack({.H = Center, .Spacing = 8}, {logo, heading}),
                                 WorkspaceVisuals::Note(m_options.Texts.Instruction, {.TextAlign = Center})});
    auto* status = new VStack(6, {new HStack({.H = Center, .Spacing = 8}, {m_icon, m_title}), m_description});
    auto* close = new Button("关闭", [this] { Close(); }, {.Style = "secondary", .Height = 34, .MinWidth = 88});
    m_refresh->Set({.H = Align::Left});
    // Only guide, code and status scroll; the buttons have a row of their own and stay reachable
    // in a small window.
    return new Border({.Background = Colors::White, .Padding = 24},
                      new Rows("*,auto", {.RowSpacing = 20},
                               {new ScrollViewer(new VStack(16, {guide, code, status})),
                                new Columns("*,auto", {.Spacing = 12}, {m_refresh, close})}));
}

Task<> LoginDialog::FetchCode()
{
    // Ties the round to two stops, the account's and its own. `mine` is asked again before each
    // change to the window, as either may have come during a wait.
    const StillMine mine(this, {m_options.Left, m_codes.Begin().Stop});
    Tell({});
    // Asked on the UI thread when the call gets there, not when the worker sends it: a newer round
    // may have begun in between, and an old code must not replace its picture.
    const auto show = ToUiThread(this, [=, this](const LoginState& state, const QImage& code) {
        if (mine)
            Tell(state, code);
    });
    // The worker reads the picture, so that none, whatever its size, keeps the window waiting.
    const auto tell = [show](const LoginState& state) { show(state, ReadPicture(state.Code)); };
    // Declared outside the try block, so that it still holds a default state if the run was
    // cancelled.
    LoginState end;
    try {
        end = co_await OnWorker(this, &LoginFlow::Run, m_options.Flow, tell, mine.Stop());
    } catch (const Exception&) { // cancelled
    }
    // Has to come before the test of `mine`, which fails for a changed account as well and would
    // end the round without a word.
    if (m_options.Left.stop_requested())
        Tell({LoginPhase::Denied, "Tarvane账号已改变，请关闭弹窗后重新绑定。"});
    if (!mine)
        co_return;
    // Does nothing if the flow has already reported this very state, so success isn't announced
    // twice. Otherwise the picture goes, as no code is passed along.
    Tell(end);
    if (end.Phase != LoginPhase::Authorized)
        co_return;
    // Called ahead of the pause, so the account can be updated while the user still reads the
    // success message.
    m_options.Authorized();
    co_await Delay(this, 650ms);
    Close();
}

void LoginDialog::Tell(const LoginState& state, const QImage& code)
{
    // Remembers the new state and compares it with the previous one in a single step. The picture
    // plays no part in the comparison, so a repeated state keeps the one on display.
    if (std::exchange(m_shown, state) == state)
        return;
    const bool isAuthorized = state.Phase == LoginPhase::Authorized;
    // Relies on the order of LoginPhase: whatever follows Authorized counts as a failure, from a
    // cancelled authorisation to a binding conflict.
    const bool isWarning = state.Phase > LoginPhase::Authorized;
    const LoginTexts::Phase& texts = m_options.Texts.Phases[int(state.Phase)];
    m_code->SetPicture(code);
    m_code->Show(!code.isNull());
    m_placeholder->SetText(PlaceholderFor(state.Phase));
    m_placeholder->Show(code.isNull());
    AccountVisuals::Status(*m_icon, isAuthorized, isWarning);
    m_title->Set({.Foreground = isAuthorized ? Colors::Success : isWarning ? Colors::Warning : Colors::Text});
    m_title->SetText(texts.Title);
    // What the flow itself has to say takes precedence over the general text for the phase.
    m_description->SetText(state.Detail.isEmpty() ? texts.Description : state.Detail);
    m_description->Show(true);
    // No new round may start in the pause before the dialog closes, nor after the account has
    // changed, when only closing helps.
    m_refresh->Enable(!isAuthorized && !m_options.Left.stop_requested());
    Announce(this, m_title->Text() + "。" + m_description->Text());
}

Task<> SignInWithBaidu(Window* owner, std::shared_ptr<LibraryClient> client,
                       std::function<void(const QString& session, const AccountUser& user)> signedIn)
{
    // Held here as well as by the dialog, so Result can be read, and the reference to it stays
    // valid, after the dialog has closed.
    const auto flow = std::make_shared<BaiduLoginFlow>(client);
    co_await (new LoginDialog(owner, {.Texts = LoginTexts::Baidu, .Flow = flow, .Title = "迁移原百度账号"}))
        ->ShowModal();
    const LoginPoll& result = flow->Result();
    // A migration token means that an address and a password must be set first, and the e-mail
    // dialog then reports the sign-in. Without a token, a user in the result is signed in
    // directly. With neither, `signedIn` isn't called.
    if (!result.MigrationToken.isEmpty())
        co_await (new EmailAccountDialog(owner, {.Client = client,
                                                 .Mode = EmailAccountMode::Migrate,
                                                 .MigrationToken = result.MigrationToken,
                                                 .SignedIn = signedIn}))
            ->ShowModal();
    else if (result.User)
        signedIn(result.SessionToken, *result.User);
}

}
