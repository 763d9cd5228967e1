/*
 * Finds, downloads and installs new versions of the program, one step at a time as recorded in
 * m_step. Find fills m_foundUpdate with the signed text of an offer, Fetch turns that into
 * m_stagedUpdate, and InstallUpdate hands this to the launcher and ends the program. At start the
 * three can follow each other without the user, with a wait for idle time before the last. Each
 * step tells its status through Changed, and failures return to Step::None with a text for the
 * user.
 */
#include "desktop/mainwindow/updates/UpdateController.h"

#include "base/Clock.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/updates/UpdateSettings.h"
#include "ui/Window.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"
#include "updates/UpdateInstallation.h"
#include "updates/UpdateSignatures.h"
#include "updates/client/UpdateClient.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// The launcher records within moments that a new version works. Before that, it installs no other.
constexpr int ConfirmationLooks = 50;
constexpr auto ConfirmationPause = 100ms;
constexpr auto IdlePause = 2s;

/// What to tell the user of a failure. What no user can mend is reported.
QString Describe(const std::exception_ptr& error, const char* tooLate, const char* failed)
{
    try {
        std::rethrow_exception(error);
    } catch (const Exception& failure) {
        // Asked first, so that a timeout or cancellation gets its own text and is never reported.
        // Recoverable failures return next; what is left, including exceptions of other types,
        // reaches the report below.
        if (failure.Kind() == ErrorKind::TimeOut || failure.Kind() == ErrorKind::Cancelled)
            return tooLate;
        if (IsRecoverable(failure.Kind()))
            return failed;
    } catch (const std::exception&) { // a fault of the program
    }
    ReportError(error, "Updates");
    return failed;
}

}

// Without an update key there is no client, as no offer could be verified.
UpdateController::UpdateController(MainWindowState& state, const Launch& launch, const UpdateSource& source,
                                   std::function<void()> exit)
    : m_state(state),
      m_launch(launch),
      m_deployment(source.Deployment),
      m_client(m_deployment.UpdateKey.isEmpty() ? nullptr : std::make_shared<UpdateClient>(source.Http, m_deployment)),
      m_exit(std::move(exit))
{
    state.SettingsTabs.Add(SettingsTab::About, [this](StackPanel& content) { AddUpdateSettings(content, *this); });
    state.Frame.Closed.Add(this, [this] { EndTasks(this); });
}

void UpdateController::Start()
{
    // After a recovery the update is only looked for, not installed by itself. Otherwise a version
    // that has just failed could be installed again at each start.
    if (CanUpdate())
        Spawn(this, Find(!m_launch.HasRecovered));
}

void UpdateController::CheckForUpdate()
{
    if (CanUpdate() && IsIdle())
        Spawn(this, Find(false));
}

void UpdateController::DownloadUpdate()
{
    if (IsFound() && IsIdle())
        Spawn(this, Fetch(false));
}

/// Hands the update over and ends the program, unless something is at work. All in one turn of the event loop: nothing
/// can begin in between that would keep the program open while the launcher waits for its end.
void UpdateController::InstallUpdate()
{
    if (!IsStaged() || !CanInstall())
        return;
    // An open window holds back only the automatic installation. When the user asks for it outside
    // of that wait, just work that blocks updates counts.
    if (m_state.Work.BlocksUpdate() || (m_step == Step::Waiting && m_state.Work.IsOtherWindowOpen()))
        return TellRefusal();
    Enter(Step::Installing, "正在重启并安装更新…");
    try {
        HandOver();
    } catch (const std::exception&) {
        const char* failed = "无法启动更新，当前版本已保留。请检查安装目录或重新下载完整软件包。";
        return Enter(Step::None, Describe(std::current_exception(), failed, failed));
    }
    m_exit();
}

/// Hands over to the launcher. An update that it would refuse is forgotten instead, and can be downloaded again.
void UpdateController::HandOver()
{
    const UpdateInstallation installation(m_launch.Root, m_deployment);
    // Emptied while the checks run: if one of them throws, the update stays forgotten.
    const QString update = std::exchange(m_stagedUpdate, {});
    const QString signedText = UpdateFiles::SignedTextIn(installation.StagingDirectory(update));
    const UpdateManifest manifest =
        UpdateSignatures::Verify(UpdateFiles::BoundedText(signedText), m_deployment, SystemClock.Now());
    // The number must be higher than the highest one recorded: with 7 recorded, a staged 7 is
    // refused and an 8 goes on.
    Require(manifest.Sequence > installation.Load().HighestSequence, "更新已处理。");
    // Restored before the launcher starts, so that a failure to start it keeps the download for
    // another try.
    m_stagedUpdate = update;
    UpdateBootstrap::StartUpdate(m_launch.Root, m_stagedUpdate);
}

Task<> UpdateController::Find(bool installs)
{
    Enter(Step::Checking, "正在检查更新…");
    QString result;
    try {
        result = co_await FindNewer();
    } catch (const std::exception&) {
        result = Describe(std::current_exception(), "更新检查已取消或超时，请稍后重试。",
                          "暂时无法检查或验证更新，请稍后重试。当前版本仍可使用。");
    }
    Enter(Step::None, result);
    if (installs && IsFound())
        co_await Fetch(true);
}

/// Looks for a newer release. Returns what to tell the user.
Task<QString> UpdateController::FindNewer()
{
    const UpdateClient::Offer offer = co_await OnWorker(this, &UpdateClient::Check, m_client);
    const InstallationState installed = co_await LoadState();
    // An equal number means that there is nothing new: with 7 installed, an offer of 7 clears what
    // was found and staged before, and only 8 or more goes on.
    if (installed.HighestSequence >= offer.Manifest.Sequence) {
        m_foundUpdate.clear();
        m_stagedUpdate.clear();
        co_return "当前已是最新可用版本。";
    }
    if (installed.Pending && !co_await IsConfirmedSoon())
        co_return "当前版本仍在完成启动确认，稍后可重新检查更新。";
    // The staged files belong to the offer found earlier. If the signed text is the same, they
    // stay and needn't be downloaded again.
    if (offer.SignedText != m_foundUpdate)
        m_stagedUpdate.clear();
    m_foundUpdate = offer.SignedText;
    co_return "发现新版 " + offer.Manifest.Version + "\n" + offer.Manifest.Notes;
}

Task<bool> UpdateController::IsConfirmedSoon()
{
    // Pauses before each look, since the caller has just seen the state pending. 50 looks with 100
    // ms between them give the launcher at least 5 seconds.
    for (int look = 0; look < ConfirmationLooks; look++) {
        co_await Delay(this, ConfirmationPause);
        if (!(co_await LoadState()).Pending)
            co_return true;
    }
    co_return false;
}

Task<InstallationState> UpdateController::LoadState()
{
    // The worker gets copies, so it doesn't depend on this object's members while it reads.
    return OnWorker(this, [root = m_launch.Root, deployment = m_deployment] {
        return UpdateInstallation(root, deployment).Load();
    });
}

Task<> UpdateController::Fetch(bool installs)
{
    Enter(Step::Downloading, "正在下载更新…");
    if (installs)
        m_state.Notices.Show({.Text = "正在获取Tarvane更新，完成后将在空闲时自动重启。"});
    const auto showProgress = ToUiThread(this, [this](int percent) {
        // Progress arrives through the event loop and may come after the download has ended. It
        // must not overwrite the final text then.
        if (m_step == Step::Downloading)
            Tell("正在下载更新：" + QString::number(percent) + "%");
    });
    QString result = installs ? "更新已下载并验证，正在准备自动重启。" : "更新已下载并验证。准备好后可重启安装。";
    try {
        // Assigned only when the download succeeds; an exception skips it and replaces the text
        // prepared above.
        m_stagedUpdate =
            co_await OnWorker(this, &UpdateClient::Download, m_client, m_foundUpdate, m_launch.Root, showProgress);
    } catch (const std::exception&) {
        result = Describe(std::current_exception(), "下载已取消或超时，当前版本不受影响。",
                          "更新下载或校验失败，请检查网络、目录权限和可用空间后重试。");
    }
    Enter(Step::None, result);
    if (installs && IsStaged())
        co_await InstallUpdateWhenIdle();
}

Task<> UpdateController::InstallUpdateWhenIdle()
{
    const auto isHeldBack = [this] { return m_state.Work.BlocksUpdate() || m_state.Work.IsOtherWindowOpen(); };
    // Changes the step but keeps the text that the download left.
    Enter(Step::Waiting, m_status);
    if (isHeldBack()) {
        Tell("更新已就绪，等待当前任务完成或操作窗口关闭后自动重启。");
        m_state.Notices.Show({.Text = "Tarvane更新已就绪，当前任务完成并关闭操作窗口后将自动重启。"});
    }
    // Looks again every 2 seconds. The step changes as soon as the user starts the installation,
    // and the loop ends.
    while (m_step == Step::Waiting) { // until the user installs it
        // Installs without a pause after the look, so that no other work can begin in between.
        if (!isHeldBack())
            co_return InstallUpdate();
        co_await Delay(this, IdlePause);
    }
}

Task<bool> UpdateController::IsOffered()
{
    const UpdateClient::Offer offer = co_await OnWorker(this, &UpdateClient::Check, m_client);
    const InstallationState installed = co_await LoadState();
    // The same comparison as in FindNewer, but nothing found or staged is changed and no status is
    // told.
    co_return offer.Manifest.Sequence > installed.HighestSequence;
}

void UpdateController::TellRefusal()
{
    const Activity* activity = m_state.Work.RefusingUpdate();
    // If no activity is named as the reason, the general text about file operations and downloads
    // serves.
    Tell(activity ? activity->UpdateRefusal : "请先完成文件操作，并完成或取消正在下载、暂停或等待重试的任务。");
}

void UpdateController::Tell(const QString& status)
{
    m_status = status;
    Changed();
}

void UpdateController::Enter(Step step, const QString& status)
{
    // Set before the status is told, so that handlers of Changed see the new step together with
    // its text.
    m_step = step;
    Tell(status);
}

}
