/*
 * Shows an `AccountPanel` with invented data and, on request, keeps telling in a JSON file what it
 * shows. `MakeAccount` puts the drives, wallet and user together from two flags, and the panel
 * renders that once, before its window exists. With `--account-probe`, `ReviewFiles::Follow` calls
 * back at an interval, and the window's `Describe` gathers sizes, controls and texts into a
 * `PreviewState`.
 */
#include "desktop/review/account/AccountPreview.h"

#include "base/Clock.h"
#include "desktop/panels/account/AccountPanel.h"
#include "desktop/panels/account/AccountPresentation.h"
#include "desktop/panels/account/ConnectionRow.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/Standalone.h"
#include "desktop/review/UiReviewProbe.h"
#include "sampleservice/Times.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

using DrivePhase = DriveConnection::Phase;

// A control's state and edges in its window. The edges are all 0 while it is hidden, so a driver
// has to look at `Visible` before it clicks.
struct PreviewControl
{
    bool Visible = false;
    bool Enabled = false;
    bool Focused = false;
    double Left = 0;
    double Top = 0;
    double Right = 0;
    double Bottom = 0;

    RECORD(PreviewControl, Visible, Enabled, Focused, Left, Top, Right, Bottom)
};
// `Describe` fills these by position. Two fields that change places here but not there still
// compile, and then each tells of the other's button.
struct PreviewControls
{
    std::optional<PreviewControl> BaiduDetails;
    std::optional<PreviewControl> QuarkDetails;
    std::optional<PreviewControl> BaiduBind;
    std::optional<PreviewControl> QuarkBind;
    std::optional<PreviewControl> BaiduUnbind;
    std::optional<PreviewControl> QuarkUnbind;
    std::optional<PreviewControl> Coupons;
    std::optional<PreviewControl> Logout;

    RECORD(PreviewControls, BaiduDetails, QuarkDetails, BaiduBind, QuarkBind, BaiduUnbind, QuarkUnbind, Coupons, Logout)
};
struct PreviewState
{
    // Set when the state is made, so `Describe` doesn't name it.
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    int Dpi = 0;
    double Width = 0;
    double Height = 0;
    double ContentTop = 0;
    double ContentBottom = 0;
    std::optional<PreviewControls> Controls;
    std::optional<UiReviewProbe> Ui;

    RECORD(PreviewState, ProcessId, Handle, Dpi, Width, Height, ContentTop, ContentBottom, Controls, Ui)
};

AccountStorage StorageOf(qint64 total, qint64 used)
{
    // What is left is computed, so the figures agree: of 100 GiB with 15 used, 85 remain.
    return {total, used, total - used, SystemClock.Now()};
}

CouponAccount MakeWallet(bool isMember)
{
    const DateTime now = SystemClock.Now();
    CouponAccount wallet{.Balance = 12,
                         .AvailableBalance = 12,
                         .QuotaDate = Sample::DayText(now),
                         .ShareFree = 0,
                         .TransferFree = 0,
                         .ShareLimit = 0,
                         .TransferLimit = 0,
                         .DownloadLimit = isMember ? 50 : 5,
                         .DownloadRemaining = isMember ? 42 : 4,
                         .TransferUnlimited = true,
                         .ShareUnlimited = true};
    // 24 days from now, so the membership is current whenever the preview is opened. For others
    // the field stays unset, and `MakeAccount` passes that on as `MembershipEnd`.
    if (isMember)
        wallet.MembershipExpiresAt = Sample::UnixSeconds(now + 24h * 24);
    return wallet;
}

// Attention outweighs `isBound`: with it the drive is expired whether or not `--bound` was given,
// and still counts as bound, with an account but no storage.
DriveConnection MakeBaidu(bool isBound, bool needsAttention)
{
    if (!isBound && !needsAttention)
        return {.State = DrivePhase::Unbound};
    DriveConnection drive{.State = needsAttention ? DrivePhase::Expired : DrivePhase::Bound,
                          .Account = "示例百度账户",
                          .IsBound = true,
                          .CanUnbind = true};
    if (!needsAttention)
        drive.Storage = StorageOf(107'374'182'400, 16'106'127'360);
    return drive;
}

// Here attention matters only to a drive that isn't bound, which becomes unavailable. With both
// flags, Baidu is expired while Quark stays bound and shows its storage.
DriveConnection MakeQuark(bool isBound, bool needsAttention)
{
    if (!isBound)
        return {.State = needsAttention ? DrivePhase::Unavailable : DrivePhase::Unbound};
    return {.State = DrivePhase::Bound,
            .Account = "示例夸克账户",
            .IsBound = true,
            .CanUnbind = true,
            .Storage = StorageOf(10'737'418'240, 629'145'600)};
}

// `isBound` also decides on the membership. The user's Baidu fields are taken from the drive, so
// the two can't disagree: with attention alone, `BaiduBound` is true although `isBound` is false.
AccountPresentation MakeAccount(bool isBound, bool needsAttention)
{
    const DriveConnection baidu = MakeBaidu(isBound, needsAttention);
    const CouponAccount wallet = MakeWallet(isBound);
    return {.State = AccountPresentation::Phase::Ready,
            .User = AccountUser{.Id = "original-id",
                                .Username = "示例账户",
                                .BaiduName = baidu.Account,
                                .Email = "review@example.test",
                                .EmailVerified = true,
                                .BaiduBound = baidu.IsBound},
            .Wallet = wallet,
            .MembershipEnd = wallet.MembershipExpiresAt,
            .Baidu = baidu,
            .Quark = MakeQuark(isBound, needsAttention)};
}

// The control mustn't be null. `isVisible` is also false when something around the control is
// hidden.
PreviewControl Describe(const Element* control)
{
    const QRectF box = ShownBoxOf(control);
    return {control->isVisible(), control->IsEnabledItself(), control->HasFocus(), box.left(), box.top(), box.right(),
            box.bottom()};
}

PreviewState Describe(const Window& window, const AccountPanel& panel)
{
    // Both edges are 0 if the panel has no element of this name.
    const QRectF content = BoxOf(FindElement(panel, "content"));
    return {.Handle = HandleOf(&window),
            .Dpi = DpiOf(window),
            .Width = double(window.width()),
            .Height = double(window.height()),
            .ContentTop = content.top(),
            .ContentBottom = content.bottom(),
            .Controls = PreviewControls{Describe(panel.Baidu->Details), Describe(panel.Quark->Details),
                                        Describe(panel.Baidu->Connect), Describe(panel.Quark->Connect),
                                        Describe(panel.Baidu->Unbind), Describe(panel.Quark->Unbind),
                                        Describe(panel.Entitlements), Describe(panel.SignOut)},
            .Ui = UiReviewProbe::Of(&panel)};
}

}

std::unique_ptr<Window> CreateAccountPreview(const QStringList& arguments)
{
    // The handlers below keep this bare pointer, so the panel has to last as long as they can be
    // called.
    auto* panel = new AccountPanel;
    panel->Render(MakeAccount(arguments.contains("--bound"), arguments.contains("--account-attention")));
    auto window = std::make_unique<Window>(Window::Options{.Title = "账户中心 · 离线预览",
                                                           .Size = AccountPanel::UsualSize,
                                                           .MinSize = AccountPanel::SmallestSize},
                                           panel);
    // Refers to the window itself, not to the local `unique_ptr`, which is gone once this function
    // has returned.
    panel->Close->Click += [&shown = *window] { shown.Close(); };
    CloseOnEscape(*window);
    if (!arguments.contains("--account-probe"))
        return window;
    // Gives each probed run the same first focus, on a button that isn't among `PreviewControls`.
    window->Loaded += [panel] { panel->Refresh->Focus(); };
    // Empty once the window has closed, so that the last call from `Follow` leaves the file with
    // what was shown before.
    ReviewFiles::Follow(*window, ReviewFiles::PathFor("account-preview"), 120ms, [panel, &shown = *window] {
        return shown.IsClosed() ? QByteArray() : ReviewFiles::ToJson(Describe(shown, *panel));
    });
    return window;
}

}
