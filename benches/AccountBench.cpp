/*
 * Opens the account center 20 times against a sample service with a fixed delay, and runs the
 * event loop by hand until the panel is complete. One figure is the time from construction to
 * completion, the other the processor time of each pass through the event loop. User and window
 * are set up once, before the first measurement.
 */
#include "benches/Figures.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/AccountCenter.h"
#include "desktop/mainwindow/account/UserAvatar.h"
#include "desktop/panels/account/AccountPanel.h"
#include "sampleservice/SampleService.h"
#include "tests/core/QuarkBinding.h"
#include "ui/Application.h"
#include "ui/Button.h"
#include "ui/Window.h"

#include <QApplication>
#include <QTemporaryDir>

using namespace std::chrono_literals;
using namespace Quillmere;

namespace {

// Both the delay given to the service and the unit of the result, so the two can't drift apart.
constexpr auto RequestTime = 100ms;

}

/// How soon the account center is complete, in times of one request, and how long the program is busy at a stretch
/// meanwhile.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    const Deployment deployment = Deployment::OfBuild();
    const auto service =
        std::make_shared<SampleService>(deployment, SampleOptions{.Session = "s", .Delay = RequestTime});
    const auto client = std::make_shared<LibraryClient>(service->ConnectAll(), deployment);
    BindQuark(client->Requests(), "s");
    const QTemporaryDir data;
    Window frame({.Size = {960, 600}});
    MainWindowState state{.Frame = frame, .DataFolder = data.path(), .AccountClient = client};
    UserAvatar avatar(state);
    // Signing in makes its own request, which therefore stays out of the measured times.
    state.User.SignIn("s", client->Me("s", {}));
    frame.Show();

    std::vector<double> times, turns;
    for (int i = 0; i < 20; i++) {
        const double start = Milliseconds();
        auto* center = new AccountCenter(state, avatar, {.TakeMembership = [](auto) {}});
        center->Show();
        const auto* panel = static_cast<AccountPanel*>(center->Content());
        // The enabled button is taken as the sign that everything has loaded. Should it stay
        // disabled, the loop wouldn't end.
        while (!panel->Refresh->isEnabled()) {
            // The thread's processor time leaves out waiting: a pass that sleeps 90 ms and works 3
            // ms counts as 3. Construction and `Show()` come before the loop, so they are only in
            // the total time.
            const double turn = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            turns.push_back(Milliseconds(CLOCK_THREAD_CPUTIME_ID) - turn);
        }
        // The divisor is 100, so 250 ms becomes 2.5 requests.
        times.push_back((Milliseconds() - start) / double(RequestTime / 1ms));
        center->Close();
    }
    std::printf("account_complete_p50 %.2f requests\n", Median(times));
    Print("account_turn_work", turns);
    FinishTasks();
    return 0;
}
