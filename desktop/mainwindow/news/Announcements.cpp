/*
 * Fetches the service's announcements every quarter of an hour and shows those not yet read: quiet
 * ones in a banner, urgent ones in a dialog. Ask replaces the list and goes on to ShowDue, which
 * also runs whenever the main window is activated, so that what was held back gets another chance.
 * Closing the banner or the dialog records the announcement in m_read, and ShowBanner then moves
 * on to the next quiet one.
 */
#include "desktop/mainwindow/news/Announcements.h"

#include "base/Clock.h"
#include "base/Version.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/news/AnnouncementDialog.h"
#include "ui/Kit.h"

#include <QVersionNumber>

#include <algorithm>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto Pause = 15min;
/// How long an announcement waits: the user may be on the way from one dialog to the next.
constexpr auto Courtesy = 300ms;

// An announcement of a kind in neither list is never shown.
const QStringList Quiet = {"normal"}, Urgent = {"important", "update"};

/// The program's version, with the four parts that the service wants.
QVersionNumber OwnVersion()
{
    const QVersionNumber release = QVersionNumber::fromString(QString(ReleaseVersion));
    // segmentAt gives 0 for a part that is missing, so 2.5 becomes 2.5.0.0.
    return {release.segmentAt(0), release.segmentAt(1), release.segmentAt(2), release.segmentAt(3)};
}

}

Announcements::Announcements(MainWindowState& state, const Updates& updates)
    : m_state(state),
      m_updates(updates),
      m_read(state.DataFolder),
      m_title(new OverflowText({}, {.FontSize = 13, .V = Center})),
      m_close(
          new OneClickButton(new Icon(AppIconKind::Close, 14, Colors::Secondary), [this] { CloseBanner(); },
                             {.Style = "flat", .Size = {28, 30}, .MinHeight = 0, .Padding = 0, .ToolTip = "关闭公告"})),
      m_banner(new Border({.Background = Colors::SelectedBack,
                           .Radius = 8,
                           .Padding = {10, 4},
                           .Margin = {0, 0, 0, 8},
                           .Visible = false}))
{
    // The banner is visible only while m_quiet has a value; ShowBanner sets both together, so it
    // can be dereferenced here.
    auto* open =
        new Button("查看", [this] { Spawn(this, Open(*m_quiet)); }, {.Style = "flat", .Height = 30, .MinHeight = 0});
    m_banner->SetContent(new Columns("*,auto,auto", {.Spacing = 8}, {m_title, open, m_close}));
    m_timer.callOnTimeout([this] { Check(); });
    m_timer.start(Pause);
    state.Frame.Activated.Add(this, [this] { Spawn(this, ShowDue()); });
    // Ends the waits and requests that are still running, which would otherwise go on to use a
    // closed window.
    state.Frame.Closed.Add(this, [this] { EndTasks(this); });
}

void Announcements::Check()
{
    if (!m_isAsking)
        Spawn(this, Ask());
}

Task<> Announcements::Ask()
{
    m_isAsking = true;
    try {
        const AnnouncementPage page =
            co_await OnWorker(this, &LibraryClient::Announcements, m_state.AccountClient, OwnVersion());
        m_all = {page.Items.begin(), page.Items.end()};
        // Cleared before the question is asked: if that fails, the announcement is still shown,
        // but without the offer to update.
        m_hasUpdate = false;
        if (m_updates.AreOffered && std::ranges::count(m_all, "update", &Announcement::Kind) > 0)
            m_hasUpdate = co_await For(this, m_updates.AreOffered());
    } catch (const std::exception&) {
        // What was told before still holds.
    }
    // Must come before ShowDue, which does nothing while a request is running.
    m_isAsking = false;
    co_await ShowDue();
}

Task<> Announcements::ShowDue()
{
    co_await Delay(this, Courtesy);
    // Checked after the delay, as things may have changed meanwhile. Several calls can be waiting
    // at once; the first to open a dialog sets m_isOpen, and the others stop here.
    if (m_isOpen || m_isAsking || !CanInterrupt())
        co_return;
    ShowBanner();
    if (const Announcement* urgent = FindUnread(Urgent))
        co_await Open(*urgent);
}

bool Announcements::CanInterrupt() const
{
    return m_state.Frame.isVisible() && !m_state.Frame.isMinimized() && !m_state.Work.AnyRunning() &&
           !m_state.Work.IsOtherWindowOpen();
}

// Answers the first match in the service's order. The pointer leads into m_all and holds until Ask
// replaces the list, so callers copy what they keep.
const Announcement* Announcements::FindUnread(const QStringList& kinds) const
{
    const DateTime now = SystemClock.Now();
    const auto found = std::ranges::find_if(
        m_all, [&](const Announcement& one) { return kinds.contains(one.Kind) && m_read.IsUnread(one, now); });
    return found == m_all.end() ? nullptr : &*found;
}

void Announcements::ShowBanner()
{
    const Announcement* next = FindUnread(Quiet);
    // A copy, so that closing the banner marks the announcement the user saw, even if the list has
    // been replaced since.
    m_quiet = next ? std::optional(*next) : std::nullopt;
    m_title->SetText(next ? next->Title.simplified() : QString());
    m_banner->Show(next);
}

void Announcements::CloseBanner()
{
    m_read.Remember(*m_quiet, m_quiet->EndsAt, SystemClock.Now());
    m_close->ForgetInput(); // the next one hasn't been read yet
    ShowBanner();
}

// Takes the announcement by value, because the timer can replace m_all while the dialog is open.
Task<> Announcements::Open(Announcement announcement)
{
    // Settled before the dialog opens and used again afterwards, so that a later answer from the
    // service can't change what the user's choice meant.
    const bool offersUpdate = announcement.Kind == "update" && m_hasUpdate;
    m_isOpen = true;
    const bool wantsUpdate = co_await For(this, ShowAnnouncement(&m_state.Frame, announcement, offersUpdate));
    m_isOpen = false;
    const DateTime now = SystemClock.Now();
    // An update put off at 10:00 is remembered until 10:00 the next day and then comes again;
    // anything else is remembered until it ends.
    m_read.Remember(announcement, offersUpdate && !wantsUpdate ? now + 24h : announcement.EndsAt, now);
    // If the dialog was opened from the banner, its announcement is read now and has to make room
    // for the next.
    ShowBanner();
    if (wantsUpdate)
        m_updates.Open();
}

}
