#include "desktop/views/cloud/QuarkUploader.h"

#include "core/LibraryClient.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/Activities.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudBrowser.h"
#include "desktop/views/cloud/CloudContext.h"

#include <QLocale>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr char Operation[] = "UploadQuark";

bool HasFailed(const QuarkBatchItem& item)
{
    return !item.ErrorCode.isEmpty();
}

QString ResultOf(const QuarkBatchItem& item)
{
    const QString result = item.Filename + "：" + QuarkState(item.Status);
    if (!HasFailed(item))
        return result;
    const auto failure = std::make_exception_ptr(LibraryException(item.ErrorCode, ""));
    return result + "（" + UserMessages::For(failure, Operation) + "）";
}

/// What failed comes first, before a list that can be long.
QString ResultsOf(const std::vector<QuarkBatchItem>& items)
{
    QStringList results;
    for (const QuarkBatchItem& item : items)
        results.insert(HasFailed(item) ? 0 : results.size(), ResultOf(item));
    return results.join("；");
}

}

QuarkUploader::QuarkUploader(const CloudContext& context, CloudBrowser& browser)
    : m_context(context), m_browser(browser)
{
    context.View.Work.Add({.IsRunning = [this] { return m_isRunning; },
                           .ExitRefusal = "上传或网盘互传仍在结束，请等待任务结果后再退出。"});
}

void QuarkUploader::SetRunning(bool isRunning)
{
    m_isRunning = isRunning;
    Changed();
}

bool QuarkUploader::ShowsQuark() const
{
    return &m_browser.Drive() == &CloudDrive::Quark;
}

void QuarkUploader::Start(const QStringList& paths, const QString& folder)
{
    if (!m_isRunning && !paths.isEmpty())
        Spawn(this, Run(paths, folder));
}

Task<> QuarkUploader::Run(QStringList paths, QString folder)
{
    m_cancellation = std::stop_source();
    const std::stop_token left = m_context.User.Stop();
    const StillMine goesOn(this, {left, m_cancellation.get_token()});
    const std::function<void(qint64)> progress = ToUiThread(this, [=, this](qint64 bytes) {
        if (goesOn && ShowsQuark())
            m_browser.TellProgress("已上传 " + QLocale(QLocale::Chinese).toString(bytes) + " 字节");
    });
    SetRunning(true);
    QString end;
    bool isComplete = false;
    try {
        const std::vector<QuarkBatchItem> items =
            co_await OnWorker(this, &LibraryClient::QuarkUploadBatch, m_context.Client,
                              CurrentSession(m_context.User.Session()), paths, folder, progress, goesOn.Stop());
        isComplete = std::ranges::all_of(items, [](const auto& item) { return item.Status == "completed"; });
        end = goesOn || isComplete ? ResultsOf(items) : "上传已中断。请先查看任务状态，确认结果后再继续操作。";
    } catch (const std::exception&) {
        end = UserMessages::For(std::current_exception(), Operation);
    }
    SetRunning(false);
    if (left.stop_requested())
        co_return;
    if (ShowsQuark())
        m_browser.Renew();
    m_browser.Tell(end, isComplete ? NotificationKind::Success : NotificationKind::Warning);
}

}
