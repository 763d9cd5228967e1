#include "desktop/views/local/FileWork.h"

#include "base/Errors.h"
#include "core/local/LocalFileTransfers.h"
#include "desktop/shell/Activities.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/ViewContext.h"
#include "desktop/views/local/FileQuestions.h"
#include "desktop/views/local/FileWorkWindow.h"
#include "desktop/views/local/LocalBrowser.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr char FinishFirst[] = "请先完成或取消当前文件操作。";
constexpr auto Moment = 500ms;
constexpr auto TidyingUp = 2s;
constexpr auto Step = 100ms;

}

/// "%1" is how many items are done.
struct FileWork::EndTexts
{
    const char* Done;
    const char* Cancelled;
    NotificationKind CancelledKind;
    const char* Failed; // before the reason
    const char* DiskFull;
};

FileWork::FileWork(const ViewContext& context, LocalLibrary& library, LocalBrowser& browser)
    : m_context(context), m_library(library), m_browser(browser)
{
    context.Work.Add({.IsRunning = [this] { return m_isRunning && !m_stop.stop_requested(); },
                      .ExitRefusal = FinishFirst,
                      .SettingsRefusal = FinishFirst,
                      .Show = [this](const QString&) { ShowWindow(); }});
}

bool FileWork::Refuses()
{
    if (!m_isRunning)
        return false;
    ShowWindow();
    m_context.Notices.Show({.Text = FinishFirst, .Kind = NotificationKind::Warning, .Key = "local-operation-busy"});
    return true;
}

Task<> FileWork::Paste(QString folder)
{
    constexpr EndTexts texts{
        .Done = "已将 %1 项粘贴到目标文件夹。",
        .Cancelled = "操作已取消。已确认完成 %1 项；已完成的修改会保留。请核对目标文件夹。",
        .CancelledKind = NotificationKind::Warning,
        .Failed = "已确认完成 %1 项，其余项目未确认完成。请核对目标文件夹。",
        .DiskFull = "目标磁盘空间不足，请释放空间后再次粘贴。",
    };
    if (Refuses())
        co_return;
    End end;
    try {
        const LocalClipboardFiles files = m_context.Shell.ReadFiles();
        if (files.Paths.isEmpty())
            co_return;
        const auto plan = co_await Plan(files, folder);
        if (!plan)
            co_return;
        if (plan->Items.empty())
            co_return m_browser.Tell("没有需要粘贴的项目。", NotificationKind::Information);
        end = co_await Transfer(files, *plan);
    } catch (const std::exception&) {
        end.Failure = std::current_exception();
    }
    TellEnd(end, texts);
}

Task<std::optional<LocalTransferPlan>> FileWork::Plan(LocalClipboardFiles files, QString folder)
{
    const LocalLibrary::Store store = co_await m_library.Open();
    auto choice = LocalConflictChoice::Fail;
    while (true) {
        const auto plan = std::make_shared<LocalTransferPlan>();
        const End end = co_await Run([=](FileProgress&, const std::stop_token&) {
            *plan = LocalFileTransfers::Plan(*store, files.Paths, folder, files.Move, choice);
        });
        if (!end.Failure)
            co_return std::move(*plan);
        if (!IsOfKind(end.Failure, ErrorKind::AlreadyExists))
            std::rethrow_exception(end.Failure);
        const FileQuestions::Choice question{.Title = "存在同名项目",
                                             .Message = "目标文件夹已有同名文件或文件夹，请选择处理方式。",
                                             .Options = {"保留两者", "跳过同名", "取消"}};
        const int answer = co_await For(this, FileQuestions::Choose(&m_context.Frame, question));
        if (answer != 0 && answer != 1)
            co_return std::nullopt;
        choice = answer == 0 ? LocalConflictChoice::KeepBoth : LocalConflictChoice::Skip;
    }
}

Task<FileWork::End> FileWork::Transfer(LocalClipboardFiles files, LocalTransferPlan plan)
{
    const LocalLibrary::Store store = co_await m_library.Open();
    End end = co_await Run([=, items = plan.Items](FileProgress& progress, const std::stop_token& stop) {
        store->Transfer(items, progress, stop);
    });
    for (int i = 0; i < end.Arrived; i++)
        end.Pasted.insert(plan.Items[i].Target);
    if (files.Move)
        co_await KeepRest(files.Sequence, plan, end.Arrived);
    co_return end;
}

/// Leaves on the clipboard what wasn't moved, so that the user can paste again.
Task<> FileWork::KeepRest(quint32 clipboard, LocalTransferPlan plan, int arrived)
{
    const auto rest = co_await UntilStop(this, StopAfter(this, TidyingUp),
                                         OnWorker(this, &LocalFileTransfers::StillToMove, std::move(plan), arrived));
    if (rest)
        m_context.Shell.KeepAfterMove(*rest, clipboard);
}

Task<> FileWork::Recycle(QStringList paths)
{
    constexpr EndTexts texts{
        .Done = "已将 %1 项移到回收站。",
        .Cancelled = "操作已取消。已确认将 %1 项移到回收站，请核对其余项目。",
        .CancelledKind = NotificationKind::Information,
        .Failed = "已确认将 %1 项移到回收站，请核对其余项目。",
        .DiskFull = "磁盘已满，无法移到回收站。请先清空回收站。",
    };
    if (Refuses())
        co_return;
    const QString what =
        paths.size() == 1 ? "“" + FolderName(paths[0]) + "”" : "选中的 " + QString::number(paths.size()) + " 项";
    const FileQuestions::Choice question{.Title = "移到回收站",
                                         .Message = "将" + what + "移到回收站？",
                                         .Options = {"移到回收站", "取消"},
                                         .IsDangerous = true};
    if (co_await For(this, FileQuestions::Choose(&m_context.Frame, question)) != 0)
        co_return;
    const LocalLibrary::Store store = co_await m_library.Open();
    const End end = co_await Run([=](FileProgress& progress, const std::stop_token& stop) {
        LocalFileTransfers::Recycle(*store, paths, progress, stop);
    });
    if (!end.Failure)
        m_browser.SelectNext();
    TellEnd(end, texts);
}

void FileWork::TellEnd(const End& end, const EndTexts& texts)
{
    const auto tell = [&](const char* text, NotificationKind kind, const QString& reason = {}) {
        m_browser.Tell(QString(text).arg(end.Done) + reason, kind);
    };
    m_browser.Renew({.Paths = end.Pasted});
    if (!end.Failure)
        tell(texts.Done, NotificationKind::Success);
    else if (IsOfKind(end.Failure, ErrorKind::Cancelled))
        tell(texts.Cancelled, texts.CancelledKind);
    else {
        const QString reason = UserMessages::For(end.Failure, "FileWork");
        tell(texts.Failed, NotificationKind::Error,
             IsOfKind(end.Failure, ErrorKind::DiskFull) ? texts.DiskFull : reason);
    }
}

Task<FileWork::End> FileWork::Run(std::function<void(FileProgress&, const std::stop_token&)> work)
{
    m_isRunning = true;
    m_stop = {};
    const auto progress = std::make_shared<FileProgress>();
    std::stop_source ended;
    Spawn(this, ShowWhenLong(progress, ended.get_token()));
    End end;
    try {
        const StillMine isWanted(this, {m_stop.get_token()});
        const auto job = [=](const std::stop_token& stop) { work(*progress, stop); };
        co_await WithGrace(this, m_stop.get_token(), TidyingUp, OnWorker(this, job, isWanted.Stop()));
    } catch (const std::exception&) {
        end.Failure = std::current_exception();
    }
    progress->IsLeftBehind = true; // if it still runs
    end.Done = progress->Done;
    end.Arrived = progress->Arrived;
    ended.request_stop();
    m_isRunning = false;
    co_return end;
}

Task<> FileWork::ShowWhenLong(std::shared_ptr<FileProgress> progress, std::stop_token end)
{
    co_await Delay(this, Moment, end);
    m_window = new FileWorkWindow(m_context.Frame, [this] { Cancel(); });
    const auto close = qScopeGuard([window = m_window] {
        if (window)
            window->deleteLater();
    });
    m_window->Show();
    while (m_window) {
        m_window->Tell(progress->Share());
        if (progress->IsFlushing && !m_stop.stop_requested())
            m_window->TellFlushing();
        co_await Delay(this, Step, end);
    }
}

void FileWork::ShowWindow()
{
    if (m_window)
        m_window->activateWindow();
}

void FileWork::Cancel()
{
    if (m_stop.stop_requested())
        return;
    m_stop.request_stop();
    m_window->TellCancelled();
}

}
