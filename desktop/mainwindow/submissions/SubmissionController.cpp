/*
 * Guards the way to the submissions window and owns the uploads behind it. Open checks permission
 * and sign-in first, then the user's queue is opened, then files are added, and the window is
 * shown last. Files picked for a document take the same path through Open. The uploads belong to
 * the controller and not to the window, so the end of a run is told in the window or, when there
 * is none, in the main window.
 */
#include "desktop/mainwindow/submissions/SubmissionController.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/submissions/SubmissionsWindow.h"
#include "desktop/panels/NavigationPane.h"

namespace Quillmere {

namespace {

constexpr char Title[] = "我的投稿";
constexpr char SignInFirst[] = "submissions-sign-in"; // the notice's key
constexpr char WaitForUploads[] = "请等待当前投稿上传完成，或暂停后再添加文件。";

}

SubmissionController::SubmissionController(MainWindowState& state, const QString& folder)
    : m_state(state),
      m_uploads(state, folder.isEmpty() ? state.DataFolder + "/Submissions" : folder),
      m_entry(new NavigationItem(Title, [this] { Open(); }))
{
    m_entry->Enable(state.May.Transfer);
    state.User.Left.Add(this, [this] {
        if (m_window)
            m_window->Close();
    });
    state.Work.Add({.IsRunning = [this] { return m_uploads.IsWanted(); }, // a dead disk may hold up the pause
                    .ExitRefusal = "投稿仍在上传，请在“我的投稿”中暂停队列后退出。",
                    .Show =
                        [this](const QString& refusal) {
                            // Must come first: it makes the window if there is none or the last
                            // one was closed, and the next line uses it.
                            ShowWindow();
                            m_window->Tell(refusal);
                        }});
    m_uploads.IsRunning.Changed += [this] { m_entry->SetLabel(m_uploads.IsRunning ? "投稿上传中…" : Title); };
    m_uploads.Ended += [this](const QString& trouble) { TakeEnd(trouble); };
}

// Without a sign-in, the request is kept as a copy of the files and Open runs again afterwards, so
// all the checks are repeated for the user who then signed in.
void SubmissionController::Open(const FilesToSubmit& files)
{
    if (!m_state.May.Transfer || !m_state.RequireFirst())
        return;
    if (m_state.User.IsSignedIn())
        return Spawn(this, OpenOnce(files));
    m_state.Notices.Show({.Text = "请先登录，再打开我的投稿。", .Kind = NotificationKind::Warning, .Key = SignInFirst});
    m_state.User.AskToSignIn(Account::Wish::Upload, [=, this] {
        m_state.Notices.Clear(SignInFirst);
        Open(files);
    });
}

Task<> SubmissionController::OpenOnce(FilesToSubmit files)
{
    if (!m_opening.expired()) // by a double-click
        co_return;
    // The coroutine holds the strong reference, so m_opening expires by itself when the opening
    // ends, by an early return or a failure too. A call made meanwhile returns at once, and its
    // files are not added.
    const auto opening = std::make_shared<bool>();
    m_opening = opening;
    try {
        co_await Show(std::move(files));
    } catch (const std::exception&) {
        ReportError(std::current_exception(), "submissions");
        m_state.NotifyFailure("无法打开我的投稿，请稍后重试。");
    }
}

Task<> SubmissionController::Show(FilesToSubmit files)
{
    const StillMine mine(this, {m_state.User.Stop()});
    if (!co_await m_uploads.Open())
        co_return m_state.Notify("正在暂停上一账号的投稿，请稍后重试。");
    QString news;
    if (m_uploads.IsRunning && !files.IsEmpty())
        news = files.InDrive.empty() ? WaitForUploads : "请暂停当前投稿队列后再添加网盘文件。";
    else if (!files.IsEmpty() && mine)
        news = co_await m_uploads.Add(files);
    // The user may have changed during either wait above, so this is checked again before anything
    // is shown.
    if (!mine)
        co_return;
    ShowWindow();
    if (news.isEmpty())
        co_return;
    m_window->ShowQueue();
    m_window->Tell(news);
}

void SubmissionController::ShowWindow()
{
    // A closed window may not be deleted yet, so the pointer alone doesn't tell whether it can be
    // shown.
    if (!m_window || m_window->IsClosed())
        m_window = new SubmissionsWindow(m_state, m_uploads);
    m_window->Show();
}

void SubmissionController::UploadFor(const DocumentSummary& document)
{
    if (!m_state.SubmissionsEnabled || !m_state.RequireFirst())
        return;
    if (!m_state.User.IsSignedIn())
        m_state.User.AskToSignIn(Account::Wish::Upload, [=, this] { UploadFor(document); });
    else if (m_uploads.IsRunning)
        m_state.Notify(WaitForUploads);
    else
        Spawn(this, ChooseFor(document));
}

Task<> SubmissionController::ChooseFor(DocumentSummary document)
{
    const StillMine mine(this, {m_state.User.Stop()});
    const QString name = IsBlank(document.DocumentNo) ? document.Title : document.DocumentNo;
    const QStringList paths = co_await For(this, PickFilesToSubmit(&m_state.Frame, "上传资料 · " + name));
    // Goes through Open again because a run may have begun, or the sign-in ended, while the user
    // was choosing.
    if (mine && !paths.isEmpty())
        Open({.Paths = paths, .Title = document.Title, .DocumentNo = document.DocumentNo});
}

// An empty `trouble` means the run ended well. With a window open the list shows the results, so
// the text is passed on as it is.
void SubmissionController::TakeEnd(const QString& trouble)
{
    if (!m_window || m_window->IsClosed())
        return trouble.isEmpty() ? m_state.Notify("投稿队列已结束，可打开“我的投稿”查看逐文件结果。")
                                 : m_state.NotifyFailure(trouble);
    m_window->Refresh();
    m_window->Tell(trouble);
}

}
