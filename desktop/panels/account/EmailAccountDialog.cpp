/*
 * Runs one window through the modes of EmailAccountForm, with a single set of six inputs that Open
 * shows or hides to suit the mode. Submit and SendCode take the same path: clear old faults, check
 * locally, lock the content, await the request, unlock, then show the failure or go on. m_form
 * decides what is shown, checked and sent; the locked content holds the buttons that would change
 * it during a request. A failure ends up beneath a field if the form has one for it, otherwise in
 * the notice above the submit button.
 */
#include "desktop/panels/account/EmailAccountDialog.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "core/LibraryClient.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"
#include "ui/icons/AppBrand.h"

#include <QScopeGuard>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

using enum EmailAccountField;

constexpr int Width = 440;
constexpr int LogoSize = 24;
constexpr int InputHeight = 40;

struct FieldText
{
    const char* Name; // of its element
    const char* Caption;
    const char* Placeholder;
};

/// The fields' texts, in the order of `EmailAccountField`.
constexpr FieldText FieldTexts[] = {
    {"email", "邮箱", "请输入邮箱地址"}, {"name", "Tarvane昵称", "你在Tarvane显示的名字"},
    {"currentPassword", "当前密码", ""}, {"password", "密码", ""},
    {"confirmPassword", "确认密码", ""}, {"code", "邮箱验证码", "6 位数字"},
};

/// Sends a request. If that changes a signed-in account, only the new session is valid afterwards: it is handed on even
/// if nobody waits for the answer any more.
Task<LoginPoll> Ask(EmailAccountOptions options, QString action, EmailAccountRequest request)
{
    // The options came by value, so client, session and callback live in this coroutine's own
    // frame and don't depend on the dialog's copy.
    const LoginPoll answer =
        co_await ToItsEnd(&LibraryClient::EmailAccount, options.Client, action, request, options.Session);
    // Both parts are needed: User is dereferenced below and again in SignIn without another check.
    if (answer.SessionToken.isEmpty() || !answer.User)
        throw LibraryException("INVALID_RESPONSE", "账号服务响应无效，请稍后重试。");
    if (options.Session)
        options.SignedIn(answer.SessionToken, *answer.User);
    co_return answer;
}

Button* Link(const QString& text, std::function<void()> click)
{
    return new Button(
        text, std::move(click),
        {.Style = "ghost", .Height = 28, .MinHeight = 0, .Padding = {4, 0}, .Foreground = Colors::Accent});
}

}

// The order of the members in the class matters. MakeHeader and MakeFields run while m_viewer is
// initialised and use the title, links, password box and buttons, so these must be declared before
// it. MakeFoot needs members that come after m_viewer and therefore runs in the body.
EmailAccountDialog::EmailAccountDialog(Window* owner, const EmailAccountOptions& options)
    : Window({.Size = {Width, 0}, .MinSize = {400, 320}, .Owner = owner}),
      m_options(options),
      m_title(new TextBlock({}, {.FontSize = 18, .Weight = 700, .V = Center})),
      m_description(WorkspaceVisuals::Note({})),
      m_back(Link(options.Session ? "返回账户" : "返回登录", [this] { GoBack(); })),
      m_baidu(Link("原百度账号登录",
                   [this] {
                       // Open shows this link only if BaiduWanted is set, so there is a function
                       // to call.
                       m_options.BaiduWanted();
                       Close();
                   })),
      m_password(new PasswordBox({.Padding = {10, 0, 54, 0}})),
      m_passwordHint(WorkspaceVisuals::Note("6～128 个字符，无需刻意组合大小写或符号。", {.FontSize = 11})),
      m_reveal(new Button("显示", [this] { RevealPassword(!m_isRevealed); },
                          {.Style = "ghost", .Width = 46, .Height = 32, .MinHeight = 0, .Padding = 0})),
      m_forgotten(Link("忘记密码？", [this] { Open(EmailAccountMode::Reset); })),
      m_sendCode(
          new Button("发送验证码", [this] { Spawn(this, SendCode()); }, {.Style = "secondary", .Height = InputHeight})),
      m_viewer(new ScrollViewer(new VStack({.Spacing = 16, .Margin = {24, 24, 24, 4}}, {MakeHeader(), MakeFields()}))),
      m_notice(new TextBlock({}, {.FontSize = 12, .Wrap = true, .Selectable = true})),
      m_noticeBox(new Border({.Radius = 8, .Padding = 12}, m_notice)),
      m_noticeArea(new ScrollViewer(m_noticeBox, {.MaxHeight = 88, .Margin = {0, 0, 0, 8}})),
      m_submit(new Button("", [this] { Spawn(this, Submit()); }, {.Style = "primary", .Height = InputHeight})),
      m_registration(new HStack({.Spacing = 4, .H = Center},
                                {new TextBlock("还没有账号？", {.Foreground = Colors::Secondary, .V = Center}),
                                 Link("注册账号", [this] { Open(EmailAccountMode::Register); })}))
{
    m_viewer->setObjectName("fields");
    m_notice->setObjectName("notice");
    m_noticeArea->setObjectName("noticeArea");
    SetContent(new Border({.Background = Colors::White}, new Rows("*,auto", {m_viewer, MakeFoot()})));
    PreviewKeyDown += [this](KeyPress& key) { HandleKey(key); };
    Closed += [this] { ClearPasswords(); };
    // A session or a migration token turns every mode but Change into Migrate. With a session and
    // the default Mode, Login, the dialog opens as Migrate; with a session and Change it stays
    // Change.
    const bool isMigration =
        (options.Session || !options.MigrationToken.isEmpty()) && options.Mode != EmailAccountMode::Change;
    Open(isMigration ? EmailAccountMode::Migrate : options.Mode);
    // Open empties the notice and sets the focus itself, so the caller's notice and address have
    // to follow it.
    ShowNotice(options.Notice);
    Of(Email).Input->SetText(options.Email);
    if (!options.Email.isEmpty())
        Focus(Password);
}

bool EmailAccountDialog::IsInUse() const
{
    const auto isTyped = [this](const Field& field) {
        // An address that was filled in beforehand counts as typed only once it differs from the
        // one in the options; the other fields start out empty.
        return field.Input->Text() != (&field == &Of(Email) ? m_options.Email : "");
    };
    return m_isBusy || std::ranges::any_of(m_fields, isTyped);
}

Element* EmailAccountDialog::MakeHeader()
{
    auto* logo = new Image(AppBrand::Logo(LogoSize * 4).toImage(), {.Size = {LogoSize, LogoSize}, .V = Center});
    return new VStack(6, {new Columns("28,*,auto", {.Spacing = 8}, {logo, m_title, new HStack(0, {m_back, m_baidu})}),
                          m_description});
}

// Fills the field's slot in m_fields, which Of relies on. The input spans both columns of the
// second row, so the second column is free beside the caption; a caller that wants something next
// to the input must narrow its span or lay it on top.
Grid* EmailAccountDialog::MakeField(EmailAccountField field, TextBox* input)
{
    const auto& [name, caption, placeholder] = FieldTexts[int(field)];
    input->Set({.Row = 1, .ColumnSpan = 2, .Height = InputHeight, .Placeholder = placeholder, .Name = caption});
    auto* label = new TextBlock(caption, {.FontSize = 12, .V = Center});
    auto* grid = new Grid("*,auto", "auto,auto", {.RowSpacing = 6}, {label, input});
    TextBlock* fault = WorkspaceVisuals::Note({}, {.Foreground = Colors::Error, .Selectable = true});
    m_fields[int(field)] = {new VStack(6, {grid, fault}), label, input, fault};
    input->setObjectName(name);
    fault->setObjectName(QString(name) + "Fault");
    m_fields[int(field)].Group->setObjectName(QString(name) + "Field");
    // Since an edit removes the fault, code that empties a field and also reports a fault must do
    // the emptying first.
    input->TextChanged += [this, field] { ClearFault(Of(field)); };
    return grid;
}

Element* EmailAccountDialog::MakeFields()
{
    MakeField(Email, new TextBox({.Latin = true}));
    MakeField(Nickname, new TextBox);
    MakeField(CurrentPassword, new PasswordBox);

    // Tab leads to the field before it leads to what stands above it.
    Grid* password = MakeField(Password, m_password);
    // The button lies over the right end of the input. Its width of 46 and a margin of 4 on either
    // side make up the 54 that m_password keeps free as padding, so the text doesn't run beneath
    // it.
    m_reveal->Set({.Row = 1, .Column = 1, .Margin = {4, 0}, .H = Align::Right, .V = Center});
    m_forgotten->Set({.Column = 1, .H = Align::Right});
    password->Add(m_reveal);
    password->Add(m_forgotten);
    Of(Password).Group->Add(m_passwordHint);

    MakeField(Confirmation, new PasswordBox);

    Grid* code = MakeField(Code, new TextBox({.Latin = true}));
    code->SetColumns("*,128");
    code->Set({.Spacing = 8});
    // Gives up the second column, now 128 wide, to m_sendCode.
    Of(Code).Input->Set({.ColumnSpan = 1});
    m_sendCode->Set({.Row = 1, .Column = 1});
    code->Add(m_sendCode);

    auto* fields = new VStack(12);
    // Every slot must have been filled by now, as each Group is added without a check. Going
    // through the array shows the fields in the order of the enum, not in the order of the calls
    // above.
    for (const Field& field : m_fields)
        fields->Add(field.Group);
    return fields;
}

// Stands in a row of its own below m_viewer, so notice and submit button stay in view while the
// fields scroll.
Element* EmailAccountDialog::MakeFoot()
{
    return new Border({.Background = Colors::White, .Padding = {24, 12, 24, 20}},
                      new VStack(4, {m_noticeArea, m_submit, m_registration}));
}

QString EmailAccountDialog::Text(EmailAccountField field) const
{
    return Of(field).Input->Text();
}

// Passwords, code and faults go with a change of mode, but address and nickname stay: an address
// typed for the login is still there in Reset. A running countdown on m_sendCode goes on as well.
// The final Focus must come last, because RevealPassword moves the focus to the password.
void EmailAccountDialog::Open(EmailAccountMode mode)
{
    m_form = &EmailAccountForm::For(mode);
    ClearPasswords();
    Of(Code).Input->SetText({});
    RevealPassword(false);
    ClearFaults();

    setWindowTitle(m_form->Title);
    m_title->SetText(m_form->Title);
    m_description->SetText(m_form->Description);
    m_description->Show(*m_form->Description);
    Of(Password).Caption->SetText(m_form->PasswordCaption);
    m_submit->SetText(m_form->Submit);
    // The index doubles as the EmailAccountField, so the array needs one slot for each value of
    // the enum.
    for (int i = 0; i < int(m_fields.size()); i++)
        m_fields[i].Group->Show(m_form->Has(EmailAccountField(i)));
    const bool isLogin = m_form->IsLogin();
    m_back->Show(!isLogin);
    m_baidu->Show(isLogin && m_options.BaiduWanted);
    m_passwordHint->Show(!isLogin);
    m_forgotten->Show(isLogin);
    m_registration->Show(isLogin);

    m_viewer->ScrollTo(0);
    // The size comes before the notice, since ShowNotice calls Grow, which enlarges the window if
    // the form needs more than its nominal height.
    SetSize({Width, m_form->Height});
    ShowNotice({});
    // Change is the one form without an address, and it starts with the current password.
    Focus(m_form->Has(Email) ? Email : CurrentPassword);
}

void EmailAccountDialog::GoBack()
{
    // With a session the dialog didn't start from a login form, so there is none to return to; the
    // caption of m_back is chosen by the same condition.
    if (m_options.Session)
        Close();
    else
        Open(EmailAccountMode::Login);
}

void EmailAccountDialog::RevealPassword(bool isRevealed)
{
    m_isRevealed = isRevealed;
    m_password->Reveal(isRevealed);
    m_reveal->SetText(isRevealed ? "隐藏" : "显示");
    m_password->Focus();
}

void EmailAccountDialog::ClearPasswords()
{
    for (const EmailAccountField field : {CurrentPassword, Password, Confirmation})
        Of(field).Input->SetText({});
}

// Disabling the whole content keeps its buttons from starting a second request or changing the
// mode. The caption is taken from m_form again, so m_form must be set before the first call.
void EmailAccountDialog::SetBusy(bool isBusy)
{
    m_isBusy = isBusy;
    Content()->Enable(!isBusy);
    m_submit->SetText(isBusy ? "正在处理…" : m_form->Submit);
}

void EmailAccountDialog::Focus(EmailAccountField field)
{
    Of(field).Input->Focus();
    // Brings the field's caption into view, too, and what is said to be wrong with the field.
    PostAfterLayout(this, [this, field] {
        // This runs after a later layout, when the focus may have moved on; scrolling back to the
        // old field would then hide the one in use.
        if (Of(field).Input->HasFocus())
            m_viewer->BringIntoView(Of(field).Group);
    });
}

void EmailAccountDialog::ShowFault(const EmailAccountForm::Fault& fault)
{
    const Field& field = Of(fault.Field);
    field.Fault->SetText(fault.Message);
    field.Fault->Show(true);
    field.Input->SetInvalid(true);
    Announce(this, fault.Message);
    // Removes the progress text or an older complaint, so that only the fault is left to read.
    ShowNotice({});
    Focus(fault.Field);
}

void EmailAccountDialog::ClearFault(const Field& field)
{
    field.Fault->Show(false);
    field.Input->SetInvalid(false);
}

void EmailAccountDialog::ClearFaults()
{
    std::ranges::for_each(m_fields, ClearFault);
}

void EmailAccountDialog::ShowNotice(const QString& text, bool isError)
{
    m_notice->SetText(text);
    Announce(this, text);
    m_notice->Set({.Foreground = isError ? Colors::Error : Colors::Accent});
    m_noticeBox->Set({.Background = isError ? Colors::ErrorBack : Colors::SelectedBack});
    m_noticeArea->Show(!text.isEmpty());
    m_noticeArea->ScrollTo(0);
    Grow();
}

// Measures the content at the present width without a limit on its height. A window of 500 whose
// content wants 530 becomes 530; one whose content wants 480 stays at 500. Only Open makes it
// smaller again.
void EmailAccountDialog::Grow()
{
    const int wanted = Content()->Measure({width(), Unlimited}).height();
    if (wanted > height())
        SetSize({width(), wanted});
}

void EmailAccountDialog::ShowFailure(const std::exception_ptr& error, EmailAccountField next)
{
    ReportError(error, "SignIn", false);
    m_options.Failed(error);
    QString message = "网络连接异常，请稍后重试。";
    try {
        std::rethrow_exception(error);
    } catch (const LibraryException& refusal) {
        // In Register, EMAIL_CONFLICT lands beneath the address. In Login, INVALID_LOGIN belongs
        // to CurrentPassword, which that form lacks, so the message goes to the notice and the
        // focus to `next`.
        if (const auto field = m_form->FieldFor(refusal.Code))
            return ShowFault({*field, refusal.Message()});
        message = refusal.Message();
    } catch (const std::exception&) {
    }
    ShowNotice(message, true);
    Focus(next);
}

void EmailAccountDialog::HandleKey(KeyPress& key)
{
    // Enter submits only from an input. On a focused button it keeps its usual meaning, such as
    // revealing the password.
    if (!key.IsEnter() || std::ranges::none_of(m_fields, [](const Field& field) { return field.Input->HasFocus(); }))
        return;
    key.Handled = true;
    Spawn(this, Submit());
}

Task<> EmailAccountDialog::Submit()
{
    // Blanks around address and nickname are dropped, but passwords are taken exactly as typed,
    // since a blank may belong to them.
    EmailAccountRequest request{.Email = Text(Email).trimmed(),
                                .Password = Text(Password),
                                .Username = Text(Nickname).trimmed(),
                                .Code = Text(Code),
                                .MigrationToken = m_options.MigrationToken,
                                .CurrentPassword = Text(CurrentPassword)};
    // Wipes this request's passwords on every way out: after a fault, after the answer, and when
    // the coroutine is destroyed while it waits.
    const auto wiping = qScopeGuard([&] {
        Wipe(request.Password);
        Wipe(request.CurrentPassword);
    });
    ClearFaults();
    if (const auto fault = m_form->Check(request, Text(Confirmation))) {
        ShowFault(*fault);
        co_return;
    }
    SetBusy(true);
    ShowNotice(m_form->IsLogin() ? "正在登录，请稍候…" : "正在验证并保存账号，请稍候…");
    // The failure is kept until the steps that both outcomes share are done.
    std::exception_ptr failure;
    try {
        co_await SignIn(request);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // Must precede ShowFailure: emptying the inputs afterwards could remove the fault it has just
    // shown. The content must be enabled again, too, before a field gets the focus.
    ClearPasswords();
    SetBusy(false);
    if (failure)
        ShowFailure(failure, Password);
    else
        Close();
}

Task<> EmailAccountDialog::SignIn(EmailAccountRequest request)
{
    const LoginPoll answer = co_await For(this, Ask(m_options, m_form->Action, request));
    ClearPasswords();
    Of(Code).Input->SetText({});
    ShowNotice("登录成功，正在进入Tarvane…");
    // With a session, Ask has already handed the new one on; without one it happens here, after
    // the wait that is tied to the dialog, so a dialog that has gone signs nobody in.
    if (!m_options.Session)
        m_options.SignedIn(answer.SessionToken, *answer.User);
    // Leaves the success notice readable for a moment before Submit closes the dialog.
    co_await Delay(this, 400ms);
}

Task<> EmailAccountDialog::SendCode()
{
    ClearFaults();
    const EmailAccountRequest request{
        .Email = Text(Email).trimmed(), .Purpose = m_form->Action, .MigrationToken = m_options.MigrationToken};
    // Only the address is checked, because the user may ask for the code before filling in the
    // rest.
    if (const auto fault = CheckEmail(request.Email)) {
        ShowFault(*fault);
        co_return;
    }
    SetBusy(true);
    ShowNotice("正在提交邮件请求…");
    std::exception_ptr failure;
    try {
        co_await RequestCode(request);
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    SetBusy(false);
    if (failure)
        ShowFailure(failure, Code);
    else
        Focus(Code);
}

Task<> EmailAccountDialog::RequestCode(EmailAccountRequest request)
{
    const EmailCodeResult answer =
        co_await For(this, ToItsEnd(&LibraryClient::EmailCode, m_options.Client, request, m_options.Session));
    ShowNotice("邮件请求已受理，请检查收件箱及垃圾邮件。验证码 10 分钟内有效，送达可能延迟。");
    // Spawned rather than awaited, so that SendCode can unlock the form while the countdown runs.
    Spawn(this, CountDown(std::chrono::seconds(answer.CooldownSeconds)));
}

Task<> EmailAccountDialog::CountDown(std::chrono::seconds duration)
{
    // Fixing the end once and recomputing what is left keeps late wake-ups from adding up. A
    // cooldown of 0 skips the loop and enables the button at once.
    const std::chrono::milliseconds end = SystemClock.Uptime() + duration;
    m_sendCode->Enable(false);
    for (auto left = end - SystemClock.Uptime(); left > 0ms; left = end - SystemClock.Uptime()) {
        const auto seconds = std::chrono::ceil<std::chrono::seconds>(left);
        m_sendCode->SetText(QString("%1 秒后重发").arg(seconds.count()));
        // Waits until the shown number is due to change. With 58.4 s left, the button says 59 and
        // the wait is 58.4 - 58 = 0.4 s; with exactly 58 s left it says 58 and waits a full
        // second.
        co_await Delay(this, left - (seconds - 1s));
    }
    m_sendCode->SetText("发送验证码");
    m_sendCode->Enable(true);
}

}
