/*
 * Makes a dialog for accounts by e-mail that runs on a fixture and reports its state as JSON. The
 * switches are read once, into the fixture's scenario and the dialog's options. The dialog then
 * gets its title mark and its Escape key, and ReviewFiles gets a function that builds a new
 * EmailState each time it is called.
 */
#include "core/LibraryClient.h"
#include "desktop/panels/account/EmailAccountDialog.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/Standalone.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/account/AccountPreview.h"
#include "desktop/review/account/EmailFeedback.h"
#include "desktop/review/fixtures/EmailFixture.h"
#include "desktop/review/windows/StandaloneWindows.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr char Session[] = "original-review-session-00000";
constexpr char MigrationToken[] = "original-review-migration-00000";
const QString TitleMark = " · 界面预览（不发邮件）";

// ProcessId keeps its default when the state is built below, where only the other three fields are
// named.
struct EmailState
{
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    bool Closed = false;
    std::optional<EmailFeedback> Feedback;

    RECORD(EmailState, ProcessId, Handle, Closed, Feedback)
};

QString ScenarioOf(const QStringList& arguments)
{
    return arguments.contains("--network-error") ? "network"
           : arguments.contains("--code-error")  ? "code-error"
                                                 : "success";
}

// The first match wins, so `--register --change` gives Register.
EmailAccountMode ModeOf(const QStringList& arguments)
{
    return arguments.contains("--register") ? EmailAccountMode::Register
           : arguments.contains("--reset")  ? EmailAccountMode::Reset
           : arguments.contains("--change") ? EmailAccountMode::Change
                                            : EmailAccountMode::Login;
}

void MarkTitle(Window& window)
{
    const auto mark = [&window](const QString& title) {
        // Setting the title emits windowTitleChanged again. The suffix is there by then, so the
        // second call stops here instead of recursing.
        if (!title.endsWith(TitleMark))
            window.setWindowTitle(title + TitleMark);
    };
    QObject::connect(&window, &QWidget::windowTitleChanged, &window, mark);
    // The signal tells of later changes only, so the present title is marked by hand.
    mark(window.windowTitle());
}

}

std::unique_ptr<Window> MakeEmailAccountReview(const QStringList& arguments, const Clock& clock)
{
    // The preview returns before a fixture is made and gets neither title mark nor describing
    // function from here.
    if (arguments.contains("--account-preview"))
        return CreateAccountPreview(arguments);
    const auto fixture = std::make_shared<EmailFixture>(ScenarioOf(arguments), clock);
    auto dialog = std::make_unique<EmailAccountDialog>(
        nullptr, EmailAccountOptions{.Client = fixture->Connect(),
                                     .Mode = ModeOf(arguments),
                                     .Session = arguments.contains("--change") ? std::optional(Session) : std::nullopt,
                                     .MigrationToken = arguments.contains("--migrate") ? MigrationToken : "",
                                     .SignedIn = [](const QString&, const AccountUser&) {}});
    MarkTitle(*dialog);
    CloseOnEscape(*dialog);
    // The reference is to the dialog itself, not to the unique_ptr, so it stays valid when that is
    // returned.
    const auto describe = [fixture, &window = *dialog] { // the fixture lives as long as the window
        return ReviewFiles::ToJson(EmailState{
            .Handle = HandleOf(&window), .Closed = window.IsClosed(), .Feedback = EmailFeedback::Of(window)});
    };
    ReviewFiles::Follow(*dialog, ReviewFiles::PathFor("email"), 100ms, describe);
    return dialog;
}

}
