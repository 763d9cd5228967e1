/*
 * Takes a snapshot of the window's current download for the UI review. DownloadState::Of reads the
 * task, its presentation and the elements of panel and footer, and the helpers turn these into
 * records for places, buttons and the fixture. TellFile adds what depends on the file last. The
 * part about the fixture is left out when no DownloadReview is given.
 */
#include "desktop/review/library/DownloadState.h"

#include "desktop/mainwindow/LibraryWindow.h"
#include "desktop/review/library/DownloadReview.h"
#include "ui/Button.h"

#include <QApplication>
#include <QFileInfo>

namespace Quillmere {

namespace {

// The phase's value is the index, so the names must keep the order of the enum and a new phase
// needs its name at the same place. The value 3, for example, gives "Paused".
const char* NameOf(DownloadPhase phase)
{
    constexpr const char* names[] = {"Empty", "Preparing", "Downloading", "Paused", "Failed", "Canceled", "Completed"};
    return names[size_t(phase)];
}

// `isMeant` affects only Visible. Enabled and the box are told as they are, even for a button that
// currently stands for something else. A box from 100 to 140 across gives X = 120.
DownloadButtonState Describe(const QString& name, const Element* button, bool isMeant = true)
{
    const QRectF box = BoxOf(button);
    return {.Name = name,
            .Visible = isMeant && button->isVisible(),
            .Enabled = button->isEnabled(),
            .X = box.center().x(),
            .Y = box.center().y(),
            .Left = box.left(),
            .Top = box.top(),
            .Right = box.right(),
            .Bottom = box.bottom()};
}

/// One button of the panel is "暂停" or "重试下载", as the download stands.
List<DownloadButtonState> ButtonsOf(const QWidget& window, const QWidget& panel, const DownloadPresentation& view)
{
    const auto describe = [&](const char* name) { return Describe(name, FindElement(panel, name)); };
    // Told twice below, as "pause" and as "retry", with the same box. CanPause decides which of
    // the two may be visible, so they never are both.
    const Element* other = FindElement(panel, "pauseOrRetry");
    // "tasks" is sought in the window, the others in the panel.
    return std::vector{describe("close"),
                       Describe("pause", other, view.CanPause),
                       describe("cancel"),
                       Describe("retry", other, !view.CanPause),
                       describe("open"),
                       describe("folder"),
                       Describe("tasks", FindElement(window, "downloadEntry"))};
}

// Adds the question's window to the fixture's counters. Without a visible one the handle stays 0
// and CouponDialog has no value.
CouponTicketState CouponsOf(const DownloadFixture& fixture)
{
    CouponTicketState state{.CouponRequiredTickets = fixture.CouponRequiredTickets,
                            .CouponApprovedTickets = fixture.CouponApprovedTickets,
                            .CouponBalanceRequests = fixture.CouponBalanceRequests};
    for (const QWidget* window : QApplication::topLevelWidgets()) {
        // The name is what makes the cast below valid: a widget called "couponQuestion" must be a
        // Window.
        if (window->objectName() != "couponQuestion" || !window->isVisible())
            continue;
        state.CouponDialogHandle = HandleOf(window);
        state.CouponDialog = UiReviewProbe::Of(static_cast<const Window*>(window)->Content());
    }
    return state;
}

// Brings together two sources: the fixture counts what reaches the service, the review counts the
// prompts and the wishes to open something.
DownloadServiceState ServiceOf(const DownloadReview& review)
{
    const DownloadFixture& fixture = *review.Service;
    return {.Scenario = fixture.Scenario(),
            .Tickets = fixture.Tickets,
            .Transfers = fixture.Transfers,
            .Range = fixture.Range,
            .CredentialViolations = fixture.CredentialViolations,
            .Blocked = fixture.Blocked,
            .ReauthorizationPrompts = review.ReauthorizationPrompts,
            .OpenRequests = review.OpenRequests,
            .Paid = fixture.HasCoupons() ? std::optional(CouponsOf(fixture)) : std::nullopt};
}

// `panel` must be an Element, as the cast isn't checked. PanelRootX and PanelRootY repeat the
// panel's own corner.
DownloadPlaces PlacesOf(const QWidget& panel, const QRectF& footer)
{
    const QRectF box = BoxOf(static_cast<const Element*>(&panel)), ring = BoxOf(FindElement(panel, "ring")),
                 name = BoxOf(FindElement(panel, "name"));
    // The footer's point is its middle, but the name's lies just off its top left corner: a name
    // at (100, 200) gives (105, 212).
    return {.PanelX = box.x(),
            .PanelY = box.y(),
            .PanelWidth = box.width(),
            .PanelHeight = box.height(),
            .PanelRootX = box.x(),
            .PanelRootY = box.y(),
            .RingX = ring.x(),
            .RingY = ring.y(),
            .RingWidth = ring.width(),
            .RingHeight = ring.height(),
            .FooterEntryX = footer.center().x(),
            .FooterEntryY = footer.center().y(),
            .NameX = name.x() + 5,
            .NameY = name.y() + 12};
}

// Without a file the fields keep their defaults: null paths and 0 bytes.
void TellFile(const DownloadTask& task, DownloadState& state)
{
    const std::optional<DownloadRecord>& file = task.File();
    if (!file)
        return;
    state.Destination = file->Target;
    // Stays null until the phase is Completed, though Destination is known from the start.
    state.CompletedPath = task.View().Phase == DownloadPhase::Completed ? file->Target : QString();
    // While the task runs, -1 stands for "not measured", as the file may still be growing.
    // Afterwards it is the size on disk: 4096 if that much was left, and 0 if there is no partial
    // file, since QFileInfo gives 0 then.
    state.PartialBytes = task.IsRunning() ? -1 : QFileInfo(file->PartialPath()).size();
}

}

DownloadState DownloadState::Of(LibraryWindow& window, const DownloadReview* review)
{
    const DownloadTask& task = window.Downloads().Current();
    // Taken once, so that the texts, numbers and buttons below describe the same moment.
    const DownloadPresentation view = task.View();
    const Element* panel = FindElement(window, "downloadPanel");
    const Element* status = FindElement(window, "downloadStatus");
    const QRectF footer = BoxOf(status);
    // The footer's height is set to 0 when it is hidden, because its box may keep an old size.
    // UpdateBlocked comes from the window's work as a whole, not from this task.
    DownloadState state{.Phase = NameOf(view.Phase),
                        .Name = view.Name,
                        .StatusVisible = status->isVisible(),
                        .StatusHeight = status->isVisible() ? footer.height() : 0,
                        .Summary = view.Summary(),
                        .Footer = status->ShownText(),
                        .Amount = view.Amount(),
                        .Speed = view.Speed(),
                        .Detail = view.Detail,
                        .Bytes = view.Bytes,
                        .Total = view.Total,
                        .Percent = view.Percent(),
                        .UpdateBlocked = window.State().Work.BlocksUpdate(),
                        .RetryRetained = task.IsWaiting(),
                        .Cloud = view.Cloud,
                        .Active = task.IsRunning(),
                        .Where = PlacesOf(*panel, footer),
                        .Buttons = ButtonsOf(window, *panel, view),
                        .Fixture = review ? std::optional(ServiceOf(*review)) : std::nullopt};
    TellFile(task, state);
    return state;
}

}
