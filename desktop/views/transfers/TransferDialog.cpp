#include "desktop/views/transfers/TransferDialog.h"

#include "core/LibraryClient.h"
#include "core/service/Display.h"
#include "core/service/ReportPace.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudContext.h"
#include "desktop/views/transfers/CloudTransferWorkspace.h"
#include "platform/Folders.h"
#include "platform/FreeSpace.h"
#include "ui/OneClickButton.h"
#include "ui/OverflowText.h"
#include "ui/Prompts.h"
#include "ui/TextInput.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

using ProgressReceiver = std::function<void(const CloudTransferProgress&)>;

const CloudDrive& SourceDrive(const CloudFile& source)
{
    return source.Provider == "baidu" ? CloudDrive::Baidu : CloudDrive::Quark;
}

const CloudDrive& TargetDrive(const CloudFile& source)
{
    return source.Provider == "baidu" ? CloudDrive::Quark : CloudDrive::Baidu;
}

Button* Action(const char* text, const QString& style, int height, const std::function<void()>& click)
{
    return new OneClickButton(text, click, {.Height = height, .MinHeight = 0, .Padding = {12, 0}, .Style = style});
}

/// Passes on every step of every item, and in between as much as people can read.
ProgressReceiver Readable(const ProgressReceiver& show)
{
    return [show, pace = ReportPace(), item = -1, phase = QString()](const CloudTransferProgress& progress) mutable {
        const bool isNext = progress.ItemIndex != item || progress.Phase != phase;
        if (!pace.IsDue() && !isNext)
            return;
        item = progress.ItemIndex;
        phase = progress.Phase;
        show(progress);
    };
}

/// Makes sure that the picked folder can take files on their way. Returns its canonical path. For a worker.
QString ValidChoice(const QString& picked)
{
    const QString folder = CanonicalFolder(picked);
    ValidateTransferCache(folder);
    return folder;
}

QString SizeOf(const CloudTransferPlan& plan)
{
    return QString("共 %1 个文件 · ").arg(plan.Files()) + Display::Size(plan.TotalBytes);
}

/// The hint below the target's folders.
QString HintFor(const TransferTasks::Task& task)
{
    const QString hint = "选择目录后开始互传。";
    if (!task)
        return hint;
    const CloudTransferPlan& plan = *task->Journal.Plan;
    return SizeOf(plan) + "；预计临时空间 " + Display::Size(plan.RequiredSpace()) + "。" + hint;
}

/// The item that holds up the transfer, if it is one.
QString PlaceOfFailure(const CloudTransferJournal& journal)
{
    const int index = journal.CurrentIndex;
    if (journal.CurrentPhase.isEmpty() || !journal.IsOpen(index))
        return "";
    return "失败阶段：" + journal.CurrentPhase + "。" + journal.File(index).Name.simplified() + "：";
}

QStringList MissingFiles(const CloudTransferJournal& journal)
{
    QStringList names;
    for (const int index : journal.Missing) {
        if (!journal.File(index).IsDirectory)
            names += journal.File(index).Name;
    }
    return names;
}

/// Whether the transfer wants coupons, which this window doesn't offer.
bool IsCouponRefusal(const std::exception_ptr& failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const Exception& exception) {
        return exception.Kind() == ErrorKind::Cancelled && exception.IsForUser();
    } catch (...) {
        return false;
    }
}

}

TransferDialog::TransferDialog(const CloudContext& context, const CloudFile& source, Cache cache)
    : SendDialog(context,
                 {.Title = "网盘互传", .Size = {1100, 740}, .MinSize = {960, 660}, .Owner = &context.View.Frame}),
      m_source(source),
      m_cache(std::move(cache)),
      m_tasks(context.View.DataFolder),
      m_uploadRoot(Action("进入Tarvane上传目录", "ghost", 28,
                          [this] { m_target.EnterDrive(CloudDrive::Baidu, {{"root", "我的网盘"}, {"", "Tarvane"}}); })),
      m_cacheLine(
          new OverflowText({}, {.MaxWidth = 260, .V = Center, .FontSize = 12, .Foreground = Colors::Secondary})),
      m_changeCache(Action("更换临时缓存目录…", "secondary", 32, [this] { Spawn(this, ChangeCache()); })),
      m_giveUp(Action("放弃未完成任务并清理缓存", "secondary", 32, [this] { Spawn(this, GiveUp()); })),
      m_cancel(Action("取消当前互传", "secondary", 32,
                      [this] {
                          Cancel();
                          m_cancel->ForgetInput(); // the next key doesn't begin it again
                      })),
      m_confirm(Action("确认互传", "primary", 34, [this] { Spawn(this, Run()); })),
      m_close(Action("关闭", "secondary", 34, [this] { Close(); })),
      m_view(MakeView())
{
    SetContent(m_view);
    m_uploadRoot->setObjectName("uploadRoot");
    m_confirm->setObjectName("confirm");
    m_changeCache->setObjectName("cache");
    m_cancel->setObjectName("cancel");
    m_cancel->SetSuccessor(m_confirm);
    m_cacheLine->SetText(m_cache.Folder());
    m_view->TargetOpened += [this](const CloudFile& folder) {
        if (m_target.IsEnabled() && m_target.IsReady())
            m_target.Enter(folder);
    };
    m_target.Arrived += [this](const CloudPage& page, bool isFirst) { ShowFolder(page, isFirst); };
    Closing += [this](CloseRequest& request) { DecideClose(request); };
    Activated += [this] { Spawn(this, PrepareAgain()); };
    Enter(Phase::Preparing);
    Spawn(this, Open());
}

CloudTransferWorkspace* TransferDialog::MakeView()
{
    Button* const hide = Action("隐藏窗口", "ghost", 34, [this] { Hide(); });
    hide->setObjectName("hide");
    m_target.Up->Set({.Height = 28, .MinWidth = 0, .MinHeight = 0});
    m_target.More->Set({.Height = 24, .MinWidth = 0, .MinHeight = 0});
    m_target.NewName->Set({.Height = 30});
    m_target.NewFolder->Set({.Height = 30, .MinWidth = 0, .MinHeight = 0});
    m_uploadRoot->Show(m_source.Provider == "quark");
    m_status->Set({.MinHeight = 52});
    return new CloudTransferWorkspace({.Source = SourceDrive(m_source).Name,
                                       .Target = TargetDrive(m_source).Name,
                                       .UploadRoot = m_uploadRoot,
                                       .TargetPlace = m_target.Place,
                                       .TargetUp = m_target.Up,
                                       .FolderName = m_target.NewName,
                                       .NewFolder = m_target.NewFolder,
                                       .LoadMore = m_target.More,
                                       .Detail = m_status,
                                       .Cache = m_cacheLine,
                                       .CacheAction = m_changeCache,
                                       .Abandon = m_giveUp,
                                       .Cancel = m_cancel,
                                       .Confirm = m_confirm,
                                       .Hide = hide,
                                       .Close = m_close});
}

void TransferDialog::Enter(Phase phase)
{
    m_phase = phase;
    m_target.Enable(phase == Phase::Ready && !m_isBegun);
    Render();
}

void TransferDialog::Render()
{
    const bool isReady = m_phase == Phase::Ready;
    const bool canBegin = m_target.CanReceive() && (m_hasSpace || m_isDone);
    m_uploadRoot->Enable(m_target.IsEnabled());
    m_changeCache->Enable(m_target.IsEnabled());
    m_changeCache->Show(!m_isBegun);
    m_giveUp->Show(m_isBegun && isReady);
    m_cancel->Show(m_phase == Phase::Running || IsVerifying());
    m_cancel->Enable(!m_stop.stop_requested());
    m_cancel->SetText(m_stop.stop_requested() ? "正在取消…" : IsVerifying() ? "停止自动核验" : "取消当前互传");
    m_confirm->Enable(isReady && (m_isBegun || canBegin));
    if (!m_isBegun)
        m_confirm->SetText(m_isDone ? "再次互传" : "确认互传");
}

void TransferDialog::Hide()
{
    hide();
    if (Owner()->isVisible())
        Owner()->activateWindow();
}

/// Hides the window instead of closing it while its transfer is unfinished: the user can come back to that.
void TransferDialog::DecideClose(CloseRequest& request)
{
    request.Refused = IsUnfinished() && !m_left.stop_requested() && !Owner()->IsClosed();
    if (!request.Refused)
        return;
    Hide();
    m_context.View.Notices.Show({.Text = "互传任务已保留，可在网盘空白处右键选择“网盘互传任务…”重新打开。"});
}

void TransferDialog::ShowFolder(const CloudPage& page, bool isFirst)
{
    m_view->Targets({page.Items.begin(), page.Items.end()}, !isFirst);
    if (!page.Location.isEmpty())
        m_target.Place->SetText(page.Location);
    if (TakeRenewal() || m_phase != Phase::Ready)
        return;
    if (m_isBegun) // the user has authorised the drive
        return m_status->SetText("目标目录已读取，可重试未完成项目。");
    m_status->SetText(m_target.IsWritable() ? HintFor(m_task) : ReadOnlyHint);
    if (!m_hasSpace && !m_isDone)
        Spawn(this, Prepare());
}

Task<> TransferDialog::Open()
{
    const TransferTasks::Finding found =
        co_await OnWorker(this, &TransferTasks::Find, m_tasks, m_context.User.User()->Id, m_source, m_cache.Folder());
    m_task = found.Unfinished;
    if (m_task)
        co_return co_await TakeUp();
    Enter(Phase::Ready);
    m_target.EnterDrive(TargetDrive(m_source));
    if (!found.Silent.isEmpty())
        Tell("以下目录没有响应，其中未完成的互传暂时无法继续：\n" + found.Silent.join('\n'));
}

Task<> TransferDialog::TakeUp()
{
    const CloudTransferJournal& journal = m_task->Journal;
    m_isBegun = true;
    m_confirm->SetText("继续未完成项目（先核验）");
    m_cacheLine->SetText(m_task->Folder);
    m_view->BindPlan(*journal.Plan, journal.Completed);
    co_await CheckSpace();
    m_isRenewing = true;
    m_target.EnterDrive(TargetDrive(m_source), {{journal.Target, "上次互传目标目录"}});
    Enter(Phase::Ready);
    co_await Verify();
}

Task<> TransferDialog::Prepare(bool mayAsk)
{
    Enter(Phase::Preparing);
    m_status->SetText("正在统计源文件及子目录，并检查本地磁盘空间…");
    std::exception_ptr failure;
    try {
        if (!m_task)
            co_await Plan(StopOf(this));
        co_await CheckSpace();
    } catch (const std::exception&) {
        failure = std::current_exception();
        Tell(mayAsk ? ReasonFor(failure) : UserMessages::For(failure, "TransferDialog"));
    }
    m_hasAsked = failure && (NeedsBaidu(failure) || NeedsQuark(failure));
    Enter(Phase::Ready);
    if (failure)
        GoOnAfter(failure, [this] { Spawn(this, Prepare()); });
}

bool TransferDialog::IsUnprepared() const
{
    return m_phase == Phase::Ready && m_target.IsReady() && !m_isBegun && !m_isDone && !m_hasSpace;
}

Task<> TransferDialog::PrepareAgain()
{
    if (!IsUnprepared())
        co_return;
    do
        co_await Delay(this, 200ms);
    while (QApplication::mouseButtons() != Qt::NoButton);
    const bool isHere = isActiveWindow() && m_context.User.IsSignedIn(); // else it goes on when they are back
    if (IsUnprepared() && isHere)
        co_await Prepare(!m_hasAsked);
}

Task<> TransferDialog::Plan(std::stop_token stop)
{
    const auto tell = ToUiThread(this, [this, counting = m_status->Text()](const QString& wait) {
        TellProgress(wait.isEmpty() ? counting : wait);
    });
    const auto list = [=, client = m_context.Client, session = m_session, source = m_source,
                       patience = m_context.Patience](std::stop_token cancelled) {
        return client->PlanCloudTransfer(session, source, patience, tell, cancelled);
    };
    const CloudTransferPlan plan = co_await OnWorker(this, list, stop);
    m_task = std::make_shared<TransferTask>(TransferTask{.Journal = {.Owner = m_context.User.User()->Id, .Plan = plan},
                                                         .Folder = TransferTasks::NewFolder(m_cache.Folder())});
    m_cacheLine->SetText(m_task->Folder);
    m_view->BindPlan(plan);
}

Task<> TransferDialog::CheckSpace()
{
    const CloudTransferPlan plan = *m_task->Journal.Plan;
    const QString required = Display::Size(plan.RequiredSpace());
    m_hasSpace = false;
    QString end;
    try {
        const qint64 free = co_await OnWorker(this, &TransferTasks::CheckSpace, m_tasks, m_task);
        m_hasSpace = true;
        const QString available = Display::Size(free == UntoldSpace ? std::nullopt : std::optional(free));
        end = SizeOf(plan) + "\n临时空间预计 " + required + "，磁盘可用 " + available + "。\n" +
              (m_isBegun || m_target.IsWritable() ? "同名自动重命名；目标容量未核验。"
                                                  : "当前目录仅浏览，请点击“进入Tarvane上传目录”。");
    } catch (const TransferSpaceException& full) {
        end = "本地磁盘空间不足：预计需 " + required + "，可用 " + Display::Size(full.AvailableBytes) +
              "。请更换缓存目录后重试。";
    } catch (const std::exception&) {
        end = ReasonFor(std::current_exception());
    }
    Tell(end);
}

Task<> TransferDialog::ChangeCache()
{
    const QString picked = co_await PickFolder(this, "选择互传临时缓存所在文件夹");
    if (picked.isEmpty() || !m_target.IsEnabled())
        co_return;
    Enter(Phase::Preparing);
    try {
        const QString folder = co_await OnWorker(this, &ValidChoice, picked);
        m_cache.Change(folder);
        m_cacheLine->SetText(folder);
        if (m_task) {
            m_task->Folder = TransferTasks::NewFolder(folder);
            m_cacheLine->SetText(m_task->Folder);
            co_await CheckSpace();
        }
    } catch (const std::exception&) {
        Tell(ReasonFor(std::current_exception()));
    }
    Enter(Phase::Ready);
}

Task<> TransferDialog::Run()
{
    if (m_phase != Phase::Ready || NeedsSession([this] { Spawn(this, Run()); }))
        co_return;
    m_stop = {};
    const StillMine mine(this, {m_left, m_stop.get_token()});
    const auto show = ToUiThread(this, [=, this](const CloudTransferProgress& progress) {
        if (mine && IsRunning())
            ShowProgress(progress);
    });
    Enter(Phase::Running);
    m_status->SetText(m_task ? "正在检查本地文件…" : "正在重新统计源文件…");
    std::exception_ptr failure;
    try {
        if (!m_task)
            co_await Plan(mine.Stop());
        if (!m_isBegun)
            m_task->Journal.Target = m_target.Folder();
        m_isBegun = true;
        co_await OnWorker(this, &TransferTasks::Run, m_tasks, m_context.Client, m_session, m_task,
                          CloudTransferOptions{.Progress = Readable(show), .Patience = m_context.Patience},
                          mine.Stop());
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (!failure)
        co_return Complete();
    co_await Fail(failure);
    GoOnAfter(failure, [this] { Spawn(this, Run()); });
}

void TransferDialog::ShowProgress(const CloudTransferProgress& progress)
{
    m_view->Progress(progress);
    TellProgress(progress.Phase + " · " + progress.Filename + "\n当前阶段 " + Display::Size(progress.PhaseBytes) +
                 " / " + Display::Size(progress.PhaseTotal) +
                 QString("\n已完成 %1/%2 个文件 · ").arg(progress.Completed).arg(progress.Files) +
                 Display::Size(progress.Bytes) + " / " + Display::Size(progress.Total));
}

/// Tells how the transfer or its check has ended. While this window is hidden, the user reads it in the main one.
void TransferDialog::TellEnd(const QString& text)
{
    Tell(text);
    if (!isVisible())
        m_context.View.Notices.Show({.Text = text});
}

void TransferDialog::Complete()
{
    const QStringList missing = MissingFiles(m_task->Journal);
    const auto files = m_task->Journal.Plan->Files() - missing.size();
    m_view->Finish(true, m_task->Journal);
    m_task.reset();
    m_isBegun = m_hasSpace = false;
    m_isDone = true;
    Enter(Phase::Ready);
    m_close->Focus();
    TellEnd(QString("互传完成，共 %1 个文件。目标：").arg(files) + m_target.Place->Text() +
            TextOfMissing(missing, "互传"));
    Sent();
    RenewTarget();
}

/// Ends a run that has failed. A transfer that was refused before it changed anything hasn't begun: the user may choose
/// again.
Task<> TransferDialog::Fail(std::exception_ptr failure)
{
    m_isBegun = m_task && m_task->Journal.Version > 0;
    const QString reason = FailureOf(failure);
    Enter(Phase::Ready);
    if (!m_isBegun) {
        TellEnd(reason);
        co_return;
    }
    m_confirm->SetText("重试未完成项目（先核验）");
    m_view->Finish(false, m_task->Journal);
    TellEnd(reason + " 任务记录与可重用缓存已保存在临时缓存目录。");
    RenewTarget();
    co_await Verify();
}

QString TransferDialog::FailureOf(const std::exception_ptr& failure)
{
    if (m_stop.stop_requested())
        return "互传已取消，已完成项保留；可重试剩余项目。";
    if (IsCouponRefusal(failure))
        return "当前服务仍要求互传额度。请在服务更新后重试。";
    const QString reason = ReasonFor(failure);
    if (!m_isBegun)
        return reason;
    return PlaceOfFailure(m_task->Journal) + reason + " 已完成项和缓存保留；重试会复用原任务编号。";
}

/// Finds out what became of an upload to the Quark drive whose outcome is open.
Task<> TransferDialog::Verify()
{
    if (m_source.Provider != "baidu" || m_task->Journal.LastErrorCode != "QUARK_UNCERTAIN")
        co_return;
    m_stop = {};
    const StillMine mine(this, {m_left, m_stop.get_token()});
    Enter(Phase::Verifying);
    m_view->WaitingForVerification();
    m_status->SetText("正在自动核验已提交的网盘任务，不会重新上传文件。");
    QString end = "自动核验暂未确认全部完成，缓存和任务保留；可稍后重试原任务。";
    try {
        if (co_await IsConfirmed(mine.Stop())) {
            Complete();
            co_return;
        }
    } catch (const std::exception&) {
        if (mine)
            end = "自动核验未完成：" + ReasonFor(std::current_exception());
    }
    m_view->Finish(false, m_task->Journal);
    Enter(Phase::Ready);
    TellEnd(end);
}

Task<bool> TransferDialog::IsConfirmed(std::stop_token stop)
{
    constexpr int attempts = 10;
    for (int attempt = 0; attempt < attempts; attempt++) {
        if (attempt > 0)
            co_await Delay(this, 3s, stop);
        const bool isConfirmed =
            co_await OnWorker(this, &TransferTasks::Reconcile, m_tasks, m_context.Client, m_session, m_task, stop);
        m_checks++;
        if (isConfirmed)
            co_return true;
        if (m_task->Journal.Completed.contains(m_task->Journal.CurrentIndex))
            break; // and others haven't been sent yet
    }
    co_return false;
}

Task<> TransferDialog::GiveUp()
{
    if (NeedsSession([this] { Spawn(this, GiveUp()); }))
        co_return;
    Enter(Phase::Preparing);
    QString end = "已清理本地任务及缓存。已完成的网盘文件保留；重新互传请关闭后再选择源文件。";
    try {
        co_await For(this, ToItsEnd(&TransferTasks::GiveUp, m_tasks, m_context.Client, m_session, m_task));
        m_task.reset();
        m_isBegun = false;
    } catch (const std::exception&) {
        end = ReasonFor(std::current_exception());
    }
    Enter(m_isBegun ? Phase::Ready : Phase::Over);
    Tell(end);
}

}
