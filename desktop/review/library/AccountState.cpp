/*
 * Gathers what the account shows on screen, and what its fixture has counted, into one
 * AccountState. Of fills in what holds at any time and calls TellWindow only when the account's
 * own window is open. That fills either the profile, for the account center, or the login, for any
 * other window. For the profile, PhaseOf first reduces the account to one word, and message and
 * storage figures depend on that word.
 */
#include "desktop/review/library/AccountState.h"

#include "core/service/Display.h"
#include "desktop/mainwindow/LibraryWindow.h"
#include "desktop/mainwindow/account/AccountCenter.h"
#include "desktop/panels/account/AccountPanel.h"
#include "desktop/panels/account/ConnectionRow.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/account/LoginProbe.h"
#include "desktop/review/library/AccountReview.h"
#include "desktop/shell/TimeText.h"

namespace Quillmere {

namespace {

using DrivePhase = DriveConnection::Phase;

/// One word for the whole center, as files know it. It goes by the Baidu drive.
QString PhaseOf(const AccountPresentation& account)
{
    // The first case that fits wins, so the order matters. Signing out hides everything else, and
    // without a user the drive isn't looked at.
    if (account.State == AccountPresentation::Phase::SigningOut)
        return "LoggingOut";
    if (!account.User)
        return account.State == AccountPresentation::Phase::Reading ? "Loading"
               : account.IsStatusWarning                            ? "SessionExpired"
                                                                    : "LoggedOut";
    // Comes before the failed sign-out, so a center that is busy again says Loading even if the
    // old status is still there.
    if (account.IsBusy() || account.IsReading)
        return "Loading";
    if (account.Status == AccountPresentation::SignOutFailed)
        return "LogoutFailed";
    if (account.Baidu.State == DrivePhase::Expired)
        return "Reauthorize";
    // An unbound drive is a finished answer, so it is Ready without storage. Any other drive
    // without storage is Unavailable.
    return account.Baidu.State == DrivePhase::Unbound || account.Baidu.Storage ? "Ready" : "Unavailable";
}

QString ReadyMessage(const DriveConnection& drive)
{
    if (!drive.IsBound)
        return "百度网盘尚未绑定，Tarvane账号可正常使用。";
    if (!drive.KnowsCapacity())
        return "容量信息异常，请刷新后重试。";
    // Storage is dereferenced only after KnowsCapacity has agreed. ProfileOf keeps to the same
    // rule.
    return "更新于 " + TimeText::Minute(drive.Storage->UpdatedAt);
}

QString MessageOf(const AccountPresentation& account, const QString& phase)
{
    // Holds each phase except Ready, whose text depends on the drive. at() throws for a missing
    // word, so a new phase in PhaseOf needs an entry here.
    static const std::map<QString, QString> texts = {
        {"Loading", "正在读取账户和网盘空间…"},
        {"Reauthorize", "百度网盘授权已过期，请更新授权。"},
        {"SessionExpired", "登录已过期，请使用邮箱登录。"},
        {"LoggingOut", "正在退出登录…"},
        {"LogoutFailed", AccountPresentation::SignOutFailed},
        {"LoggedOut", "已退出登录，本机账户状态已清理。"},
        {"Unavailable", "暂时无法获取账户或网盘空间，请重试。"},
    };
    if (phase == "Unavailable" && !account.Status.isEmpty())
        return account.Status;
    return phase == "Ready" ? ReadyMessage(account.Baidu) : texts.at(phase);
}

AccountProfileState ProfileOf(const AccountCenter& center)
{
    const AccountPresentation& account = center.Shown();
    const QRectF name = BoxOf(FindElement(center, "name"));
    const QString phase = PhaseOf(account);
    // The point lies a little in from the name's top left corner: a box at 100, 40 gives 105, 50.
    // The dashes stay when no storage is shown.
    AccountProfileState state{.NameX = name.x() + 5,
                              .NameY = name.y() + 10,
                              .Phase = phase,
                              .Username = account.User ? account.User->Username : QString(),
                              .BaiduName = account.User ? account.User->BaiduName : QString(),
                              .Used = "—",
                              .Free = "—",
                              .Total = "—",
                              .Message = MessageOf(account, phase),
                              .ShowStorage = phase == "Ready" && account.Baidu.KnowsCapacity()};
    if (!state.ShowStorage)
        return state;
    const AccountStorage& storage = *account.Baidu.Storage;
    state.Used = Display::Capacity(storage.UsedBytes);
    state.Free = Display::Capacity(storage.FreeBytes);
    state.Total = Display::Capacity(storage.TotalBytes);
    // A total of 0 leaves Percent empty instead of dividing by it. 25 of 200 bytes give 12.5; in
    // whole numbers that would be 12.
    if (storage.TotalBytes > 0)
        state.Percent = double(storage.UsedBytes) * 100 / double(storage.TotalBytes);
    return state;
}

AccountLoginState LoginOf(const LoginProbe& login)
{
    // The code counts as visible when its box has an area, so QrVisible and the sizes come from
    // one measurement.
    const QRectF code = ShownBoxOf(login.Code);
    return {.Phase = login.Phase,
            .Message = login.Title,
            .QrVisible = !code.isEmpty(),
            .QrWidth = code.width(),
            .QrHeight = code.height()};
}

AccountServiceState ServiceOf(const AccountFixture& fixture)
{
    return {.Requests = fixture.Requests,
            .Starts = fixture.Starts,
            .Polls = fixture.Polls,
            .Cancels = fixture.Cancels,
            .CanceledRequests = fixture.CanceledRequests,
            .MeRequests = fixture.MeRequests,
            .SpaceRequests = fixture.SpaceRequests,
            .LogoutRequests = fixture.LogoutRequests,
            .CompletedCallbacks = fixture.CompletedCallbacks,
            .Blocked = fixture.Blocked,
            .CredentialViolations = fixture.CredentialViolations};
}

AccountButtonState Describe(const QString& name, const Element* button)
{
    // A button that isn't there is still listed, but neither enabled nor focused.
    const QRectF box = ShownBoxOf(button);
    return {.Name = name,
            .Enabled = button && button->isEnabled(),
            .X = box.center().x(),
            .Y = box.center().y(),
            .Left = box.left(),
            .Right = box.right(),
            .Bottom = box.bottom(),
            .Focused = button && button->HasFocus()};
}

List<AccountButtonState> ButtonsOf(const AccountPanel& panel)
{
    // `renew` is the button for signing in while that is shown, otherwise the one that connects
    // the Baidu drive.
    const Element* renew = panel.SignIn->IsShown() ? panel.SignIn : panel.Baidu->Connect;
    return std::vector{Describe("refresh", panel.Refresh), Describe("renew", renew), Describe("logout", panel.SignOut)};
}

void TellWindow(const Window& open, AccountState& state)
{
    state.Window = {HandleOf(&open), double(open.width()), double(open.height()), DpiOf(open)};
    if (const auto* center = dynamic_cast<const AccountCenter*>(&open)) {
        state.Buttons = ButtonsOf(center->Panel());
        state.Profile = ProfileOf(*center);
        return;
    }
    // A sign-in by e-mail gets the probe's defaults: phase Loading and no button to refresh.
    const LoginProbe login = LoginProbe::Of(open);
    state.Buttons = std::vector{Describe("refresh", login.Refresh)};
    state.Login = LoginOf(login);
}

}

AccountState AccountState::Of(LibraryWindow& window, AccountReview& review)
{
    // Written out in full because AccountState has a member named Window, which hides the class
    // here.
    const Quillmere::Window* open = window.Accounts().OpenWindow();
    const QPointF entry = BoxOf(FindElement(window, "accountEntry")).center();
    // NeedsBaidu gets null both for no window and for one that isn't the center. The call also
    // updates what the review remembers.
    AccountState state{.Open = open != nullptr,
                       .LoggedIn = window.State().User.IsSignedIn(),
                       .NeedsAuthorization = review.NeedsBaidu(dynamic_cast<const AccountCenter*>(open)),
                       .EntryText = FindElement(window, "accountName")->ShownText(),
                       .EntryX = entry.x(),
                       .EntryY = entry.y(),
                       .Version = review.Version(),
                       .Buttons = std::vector<AccountButtonState>(),
                       .Fixture = review.Service ? std::optional(ServiceOf(*review.Service)) : std::nullopt};
    if (open)
        TellWindow(*open, state);
    return state;
}

}
