/*
 * Opens the login dialog of Baidu or Quark against a fixture, and tells in a JSON file what the
 * dialog shows and what the fixture has counted. `Read` checks the switches; `OpenBaidu` or
 * `OpenQuark` then builds fixture, flow and dialog, and returns the dialog with a function that
 * reads the counters. `Describe` joins both for each drawn frame and at an interval. The lambdas
 * share ownership of the fixture and counters, which therefore outlive the functions that make
 * them.
 */
#include "base/Errors.h"
#include "base/Files.h"
#include "core/LibraryClient.h"
#include "core/baidu/BaiduLoginFlow.h"
#include "core/quark/QuarkBindingFlow.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/Standalone.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/account/LoginProbe.h"
#include "desktop/review/fixtures/AccountFixture.h"
#include "desktop/review/fixtures/CloudDrivesFixture.h"
#include "desktop/review/windows/StandaloneWindows.h"
#include "ui/Button.h"

#include <QCoreApplication>
#include <QFileInfo>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// `Read` accepts these names, and `OpenBaidu` hands the chosen one to the fixture as text, so a
// new one has to be known there too.
constexpr const char* Scenarios[] = {"waiting",       "denied",        "expired",         "poll-network",
                                     "start-network", "start-service", "binding-conflict"};

struct QrBounds
{
    double X = 0;
    double Y = 0;
    double Width = 0;
    double Height = 0;

    RECORD(QrBounds, X, Y, Width, Height)
};

// `OpenBaidu` fills these by position, so their order has to match there. For Quark, `Starts`,
// `Polls` and `Cancels` are left at 0, which doesn't mean that none took place.
struct QrCounts
{
    int Requests = 0;
    int Starts = 0;
    int Polls = 0;
    int Cancels = 0;
    int Blocked = 0;
    int CredentialViolations = 0;
    int CompletedCallbacks = 0;

    RECORD(QrCounts, Requests, Starts, Polls, Cancels, Blocked, CredentialViolations, CompletedCallbacks)
};

struct QrState
{
    QString Fixture = "offline-original-pattern";
    QString Provider;
    QString Scenario;
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    bool Closed = false;
    QString Phase;
    QString Title;
    double Width = 0;
    double Height = 0;
    int Dpi = 0;
    bool QrVisible = false;
    bool RefreshEnabled = false;
    int RefreshClicks = 0;
    // The type is qualified because the member has the same name and would otherwise hide it
    // within the class.
    std::optional<Quillmere::QrBounds> QrBounds;
    std::optional<QrCounts> Counts;
    std::optional<UiReviewProbe> Ui;

    RECORD(QrState, Fixture, Provider, Scenario, ProcessId, Handle, Closed, Phase, Title, Width, Height, Dpi, QrVisible,
           RefreshEnabled, RefreshClicks, QrBounds, Inline(Counts), OmitNull(Ui))
};

struct Choice
{
    QString Provider;
    QString Scenario;
    QString Path;
};

[[noreturn]] void Refuse(const char* reason)
{
    throw Exception::ForUser(ErrorKind::Argument, reason);
}

// Gives a choice that can be played, or throws with a message for the user. Without switches that
// is Baidu, "waiting" and the file from `PathFor("qr")`.
Choice Read(const QStringList& arguments)
{
    const auto valueOf = [&](const char* name, const QString& usual) {
        const QString value = SwitchValue(arguments, name);
        return value.isNull() ? usual : value;
    };
    // The path is made absolute once, so a later change of the working directory doesn't move the
    // file.
    const Choice choice{valueOf("--qr-provider", "baidu"), valueOf("--qr-scenario", "waiting"),
                        QFileInfo(valueOf("--qr-probe", ReviewFiles::PathFor("qr"))).absoluteFilePath()};
    if (choice.Provider != "baidu" && choice.Provider != "quark")
        Refuse("Unknown offline authorization provider.");
    if (std::ranges::find(Scenarios, choice.Scenario) == std::end(Scenarios))
        Refuse("Unknown offline authorization scenario.");
    // `OpenQuark` takes no scenario. Without this, "quark" with "denied" would show a waiting
    // dialog and report it as denied.
    if (choice.Provider == "quark" && choice.Scenario != "waiting")
        Refuse("The Quark fixture supports the waiting scenario only.");
    return choice;
}

/// The dialog, and what its service has seen.
struct Reviewed
{
    std::unique_ptr<Window> Dialog;
    std::function<QrCounts()> Count;
};

/// A flow whose fixture lives as long: it may still run when the dialog has gone.
template <class Flow, class... Arguments>
std::shared_ptr<Flow> MakeFlow(std::shared_ptr<Fixture> fixture, Arguments&&... arguments)
{
    // The deleter owns a share of the fixture, so the flow is deleted while what it is connected
    // to still exists.
    return {new Flow(fixture->Connect(), std::forward<Arguments>(arguments)...),
            [fixture](const Flow* flow) { delete flow; }};
}

Reviewed OpenBaidu(const QString& scenario, const Clock& clock)
{
    const auto fixture = std::make_shared<AccountFixture>(false, clock);
    // Set before there is a flow or dialog, so that no request comes ahead of the scenario.
    fixture->Play(&AccountFixture::Scenarios::Login, scenario);
    const auto flow =
        MakeFlow<BaiduLoginFlow>(fixture, [] { return QString(AccountFixture::UserA().Session); }, fixture->LoginPace);
    const auto count = [fixture]() -> QrCounts {
        return {fixture->Requests,          fixture->Starts,  fixture->Polls,
                fixture->Cancels,           fixture->Blocked, fixture->CredentialViolations,
                fixture->CompletedCallbacks};
    };
    return {std::make_unique<LoginDialog>(nullptr, LoginOptions{.Texts = ReviewTexts::Baidu(),
                                                                .Flow = flow,
                                                                .Authorized = [=] { fixture->CompletedCallbacks++; }}),
            count};
}

Reviewed OpenQuark(const Clock& clock)
{
    const auto fixture = std::make_shared<CloudDrivesFixture>(clock);
    // `SignIn` runs once, when the lambda is made; the flow gets that same session each time it
    // asks.
    const auto flow =
        MakeFlow<QuarkBindingFlow>(fixture, [session = fixture->SignIn()] { return session; }, std::cref(clock));
    // Shared between the dialog's callback, which raises it, and `count`, which reads it.
    const auto completed = std::make_shared<int>(0);
    const auto count = [=]() -> QrCounts {
        return {.Requests = fixture->Requests,
                .Blocked = fixture->Blocked,
                .CredentialViolations = fixture->CredentialViolations,
                .CompletedCallbacks = *completed};
    };
    return {
        std::make_unique<LoginDialog>(
            nullptr, LoginOptions{.Texts = ReviewTexts::Quark(), .Flow = flow, .Authorized = [=] { ++*completed; }}),
        count};
}

QrState Describe(const Window& dialog, const Choice& choice, int refreshClicks, const QrCounts& counts)
{
    const LoginProbe login = LoginProbe::Of(dialog);
    // Empty for a code that is hidden or has no size. `QrVisible` is then false and the bounds
    // tell of no area.
    const QRectF code = ShownBoxOf(login.Code);
    return {.Provider = choice.Provider,
            .Scenario = choice.Scenario,
            .Handle = HandleOf(&dialog),
            .Closed = dialog.IsClosed(),
            .Phase = login.Phase,
            .Title = login.Title,
            .Width = double(dialog.width()),
            .Height = double(dialog.height()),
            .Dpi = DpiOf(dialog),
            .QrVisible = !code.isEmpty(),
            .RefreshEnabled = login.Refresh->isEnabled(),
            .RefreshClicks = refreshClicks,
            .QrBounds = QrBounds{code.x(), code.y(), code.width(), code.height()},
            .Counts = counts,
            .Ui = UiReviewProbe::Of(dialog.Content())};
}

}

std::unique_ptr<Window> MakeAccountQrReview(const QStringList& arguments, const Clock& clock)
{
    const Choice choice = Read(arguments);
    // `Publish` makes no folders and `TryPublish` swallows file errors, so a missing folder would
    // show only as a file that doesn't appear.
    MakeFolderOf(choice.Path);
    auto [dialog, count] = choice.Provider == "baidu" ? OpenBaidu(choice.Scenario, clock) : OpenQuark(clock);
    const auto clicks = std::make_shared<int>(0);
    const auto describe = [=, &window = *dialog] {
        return ReviewFiles::ToJson(Describe(window, choice, *clicks, count()));
    };
    CloseOnEscape(*dialog);
    // Needs a `Button` named "refresh" in the dialog, so a new name there has to be followed here.
    // These are clicks, counted apart from the requests they may cause.
    dynamic_cast<Button*>(dialog->findChild<QWidget*>("refresh"))->Click += [=] { ++*clicks; };
    // Whatever changes is drawn.
    dialog->FrameRendered += [=, &window = *dialog] { ReviewFiles::Tell(window, choice.Path, describe); };
    // Catches counters that change without a new frame. `describe` isn't empty after closing, so
    // the last call from `Follow` leaves a file in which `Closed` is true.
    ReviewFiles::Follow(*dialog, choice.Path, 100ms, describe);
    // `dialog` is a structured binding, which `return` doesn't move by itself, and a `unique_ptr`
    // can't be copied.
    return std::move(dialog);
}

}
