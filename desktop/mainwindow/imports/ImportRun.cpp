/*
 * Takes one import from its stored record to its end: checks the drive's binding, has the service
 * look into the share where that is still due, polls the service's job until the copies are in the
 * drive, and downloads them if wanted. The steps report through `Enter`, `Take` and `Keep`, and
 * the record is written before the listener hears of a change. A step that can't go on throws, and
 * `Halt` turns that into a pause, a later try or a call for the user.
 */
#include "desktop/mainwindow/imports/ImportRun.h"

#include "base/ErrorSink.h"
#include "core/LibraryClient.h"
#include "core/drives/SharePlan.h"
#include "core/service/Display.h"
#include "desktop/mainwindow/downloads/ProgressMeter.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/UserMessages.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr char Operation[] = "ImportRun";
constexpr auto Interval = 3s;
// Counted anew in each run. With 3 s between two polls, one watch asks at most about 400 times.
constexpr auto LongestWatch = 20min;

QString TextOf(const FolderProgress& progress)
{
    return QString("云端已保存 · 本地 %1/%2 · ").arg(progress.Completed).arg(progress.Files) +
           Display::Size(progress.Bytes) + '/' + Display::Size(progress.Total) + '\n' + progress.Filename;
}

}

ImportRun::ImportRun(const Setup& setup, const ImportTask& task) : m_setup(setup), m_task(task) {}

const ShareImports& ImportRun::Service() const
{
    return m_setup.Client->ImportsInto(m_setup.Drive.Share().Provider);
}

void ImportRun::Run(std::stop_token stop)
{
    m_stop = std::move(stop);
    try {
        // If this throws, `m_isLoaded` stays false and `m_import` is empty, so `Keep` doesn't
        // write it.
        m_import = ShareImport::Load(m_setup.Drive.Share(), m_setup.Folder + '/' + m_task.Id + ".json");
        m_isLoaded = true;
        Carry();
    } catch (const std::exception& failure) {
        m_failure = std::current_exception();
        Halt(dynamic_cast<const Exception*>(&failure));
    }
}

void ImportRun::Carry()
{
    RequireBinding();
    // `Cloud` is tested before `Stage()`, which dereferences it. A share that wanted a passcode is
    // looked into again, since the user may have brought one; otherwise the known job goes on.
    if (m_import.JobId.isEmpty() || !m_import.Cloud || Stage() == "access_required")
        Inspect();
    AwaitCopies();
    if (m_import.Download)
        Download();
    const QString drive = m_setup.Drive.Name;
    Enter("completed",
          m_import.Download ? "已完成：" + drive + "转存及本地下载均完成。" : "已完成：已转存到" + drive + "。");
}

void ImportRun::Fail(const QString& code, const QString& message) const
{
    throw LibraryException(m_setup.Drive.ErrorCodes + code, message);
}

void ImportRun::RequireBinding() const
{
    if (Service().Context(m_setup.Session(), m_stop).BindingId != m_import.BindingId)
        Fail("BINDING_CHANGED", m_setup.Drive.Name + QString("账户已重新绑定，请重新设置分享链接识别规则。"));
}

void ImportRun::Inspect()
{
    Enter("inspecting", "正在解析分享及统计全部文件…");
    const ShareInspect share{.RequestId = m_import.RequestId,
                             .ShareId = m_import.ShareId,
                             .Passcode = m_setup.Passcode,
                             .ParentId = m_import.ParentId,
                             .BindingId = m_import.BindingId};
    Take(Service().Inspect(m_setup.Session(), share, m_stop));
    m_import.JobId = m_import.Cloud->Id;
    // Set after the call has returned: if it throws, the next run still needs the passcode.
    m_hasInspected = true;
    Keep();
}

void ImportRun::AwaitCopies()
{
    const auto end = m_setup.Time.Uptime() + LongestWatch;
    for (;;) {
        if (m_setup.Time.Uptime() >= end)
            Fail("PENDING", "核验仍在等待，任务已保留，可稍后继续核验。");
        Take(Service().Job(m_setup.Session(), m_import.JobId, m_stop));
        if (Stage() == "cloud_saved")
            return Keep();
        React();
        m_setup.Tries->TellProgress();
        m_setup.Time.Wait(Interval, m_stop);
    }
}

// Answers a stage short of the end: starts the copying, throws if waiting won't help, or tells
// what is awaited. `stage` refers into `m_import.Cloud`, which `Start` overwrites, so nothing may
// read it after that call.
void ImportRun::React()
{
    const QString& stage = Stage();
    if (stage == "ready" || stage == "folder_created")
        return Start();
    if (stage == "access_required" && !m_setup.Passcode.isEmpty())
        throw Exception::ForUser(ErrorKind::AccessDenied, "提取码不正确，或分享已失效。");
    if (stage == "access_required")
        Fail("ACCESS_REQUIRED", "分享需要提取码、已失效或受访问限制，请补充提取码后重试。");
    // Keeps `PlanNextTry` from planning another try. For a drive that doesn't know "blocked", that
    // stage counts as waiting.
    m_hasFailedThere = stage == "failed" || (stage == "blocked" && m_setup.Drive.KnowsBlocked);
    if (m_hasFailedThere) {
        const QString& code = m_import.Cloud->ErrorCode;
        throw LibraryException(code.isEmpty() ? m_setup.Drive.ErrorCodes + QString("FAILED") : code,
                               stage == "failed" ? "分享转存未完成，请检查任务。"
                                                 : "百度授权或接口访问受限，已停止自动请求；请核对授权后继续原任务。");
    }
    if (stage == "inspecting")
        return Enter(stage, QString("正在统计分享目录，已发现 %1 项…").arg(m_import.Cloud->Items.size()));
    const bool isVerifying = stage == "verifying" || stage == "save_unconfirmed" || stage == "save_submitted";
    Enter("verifying", isVerifying ? "正在核验目标目录；文件显示可能延迟，不会重复转存。"
                                   : "正在等待" + QString(m_setup.Drive.Name) + "转存任务完成…");
}

/// Lets the service save the files in the drive. If they also come to this computer, not before it is certain that they
/// will fit here.
void ImportRun::Start()
{
    if (m_import.Download) {
        // Stays set if one of the two checks throws, so that `Reason` can tell that the import
        // failed at this point.
        m_isPlanning = true;
        PlanShare(m_setup.Drive.Share(), m_import, *m_import.Cloud);
        RequireSpace(m_setup.Drive.Share(), m_import.LocalRoot, m_import.Cloud->TotalBytes);
        m_isPlanning = false;
    }
    // Saved before the request goes out. If the run ends in between, the next one polls the job
    // and starts it again only if it is still "ready" or "folder_created".
    Enter("saving", "预检通过，正在转存到" + QString(m_setup.Drive.Name) + "…");
    Take(Service().Start(m_setup.Session(), m_import.JobId, m_stop));
    Keep();
}

void ImportRun::Download()
{
    Enter("downloading", QString("%1转存完成，正在下载到本地：%2/%3")
                             .arg(m_setup.Drive.Name)
                             .arg(m_import.Completed.size())
                             .arg(m_import.Cloud->Files));
    RequireSpace(m_setup.Drive.Share(), m_import.LocalRoot, 0); // a disk that hangs would hold up all imports
    ProgressMeter meter(m_import.Cloud->TotalBytes, m_setup.Time);
    const auto tell = [&](const FolderProgress& progress) {
        // Gets each report, while the listener hears of those that the meter lets through. They
        // change `m_task` alone, so `tell` itself writes no record.
        m_setup.Tries->TellProgress(progress.Bytes);
        if (!meter.Take(progress.Bytes))
            return;
        m_task.HasLocalFolder = true;
        m_task.Message = TextOf(progress);
        m_setup.Changed(m_task);
    };
    Service().Download(m_setup.Session, m_import, m_setup.Folder, tell, m_stop);
}

// A requested pause comes before the error that it may have caused, then a later try, then the
// user. A cancelled run or a refused session without a later try keeps its status.
void ImportRun::Halt(const Exception* failure)
{
    try {
        if (m_setup.Pause.stop_requested())
            Enter("paused", "已暂停。网盘中已开始的转存可能继续，恢复后会接着处理。");
        else if ((m_nextTry = PlanNextTry(failure)))
            Enter(m_task.IsUnderWay() ? m_task.Status : ShareImport().Status, WaitingAfter(*failure));
        else if (!IsOfKind(m_failure, ErrorKind::Cancelled) && !IsUnauthorized(m_failure))
            Enter("attention", Reason());
    } catch (const Exception&) { // the user reads it all the same
        ReportError(std::current_exception(), Operation, false);
    }
}

std::optional<std::chrono::milliseconds> ImportRun::PlanNextTry(const Exception* failure) const
{
    const bool mayPass = failure && !m_hasFailedThere;
    return mayPass ? m_setup.Tries->PauseAfter(*failure) : std::nullopt;
}

QString ImportRun::Reason() const
{
    if (!m_isLoaded)
        return UserMessages::For(m_failure, Operation);
    const QString stage =
        UserMessages::ShareFailureStage(m_import.Cloud ? Stage() : QString(), m_isPlanning, m_import.Download) + '\n';
    try {
        std::rethrow_exception(m_failure);
    } catch (const LibraryException& refusal) {
        if (refusal.Code.startsWith(m_setup.Drive.ErrorCodes))
            return stage + UserMessages::Share(refusal);
    } catch (const std::exception&) {
    }
    return stage + UserMessages::For(m_failure, Operation);
}

void ImportRun::Enter(const QString& status, const QString& message)
{
    // Compared before the values are overwritten. Polls that bring the same job and message leave
    // this true, so the record isn't rewritten every 3 s, though `Changed` is still called.
    m_isKept = m_isKept && m_import.Status == status && m_import.Message == message;
    m_task.Status = m_import.Status = status;
    m_task.Message = m_import.Message = message;
    Keep();
}

void ImportRun::Take(const ShareJob& job)
{
    m_isKept = m_isKept && m_import.Cloud == job;
    m_import.Cloud = job;
}

/// Saves the import and tells how it stands. It is on the disk before anything follows from it.
void ImportRun::Keep()
{
    if (!m_isKept && m_isLoaded)
        m_import.Save(m_setup.Drive.Share(), m_setup.Folder);
    // Not reached if saving throws, so the next `Keep` tries again.
    m_isKept = true;
    if (m_isLoaded)
        m_task = ImportTask::Of(m_setup.Drive, m_import);
    m_setup.Changed(m_task);
}

}
