/*
 * Joins the list of shared links to the user's account, an upload window and a report dialog. The
 * panel raises events that open these windows, and the windows call back into `Send`, which takes
 * the user's token and hands the work to the account client. `Send` counts what is under way in a
 * number that it shares with the work registered in the constructor. A timer reads the list again
 * in the background while neither window exists.
 */
#include "desktop/mainwindow/usershares/UserSharesWorkspace.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/usershares/UserShareReportDialog.h"
#include "desktop/mainwindow/usershares/UserShareUploadPanel.h"
#include "desktop/mainwindow/usershares/UserSharesPanel.h"

#include <QScopeGuard>

namespace Quillmere {

UserSharesWorkspace::UserSharesWorkspace(MainWindowState& state, std::chrono::milliseconds refreshInterval)
    : m_state(state), m_panel(new UserSharesPanel(state))
{
    m_panel->UploadWanted += [this] { Upload(); };
    m_panel->ReportWanted += [this](const UserShareItem& share) { Report(share); };
    state.User.Left.Add(this, [this] { CloseWindows(); });
    state.User.Changed.Add(this, [this] {
        if (m_isActive)
            Refresh();
    });
    // The lambda holds its own share of the counter, so it can still be asked after this workspace
    // has gone.
    state.Work.Add({.IsRunning = [sent = m_beingSent] { return *sent > 0; },
                    .ExitRefusal = "用户分享仍在提交，请等待上传或举报结果后再退出。",
                    .UpdateRefusal = "用户分享仍在提交，请等待上传或举报结果后再更新。"});
    connect(&m_refresh, &QTimer::timeout, this, [this] { RefreshQuietly(); });
    m_refresh.start(refreshInterval);
}

Element* UserSharesWorkspace::Root()
{
    return m_panel;
}

void UserSharesWorkspace::Activate()
{
    m_isActive = true;
    // The search text lives in the main window's state, so it has to be emptied here along with
    // the search that the panel drops.
    m_state.SearchText = QString();
    m_panel->Reopen();
}

void UserSharesWorkspace::Open(const QString&, bool isReturning)
{
    if (!isReturning)
        Activate();
}

void UserSharesWorkspace::Search()
{
    m_panel->Search(m_state.SearchText);
}

void UserSharesWorkspace::FocusResults()
{
    m_panel->FocusResults();
}

void UserSharesWorkspace::Refresh()
{
    m_panel->Refresh();
}

void UserSharesWorkspace::RefreshQuietly()
{
    // Both windows are held by `QPointer`, which turns null when a window is deleted, so the quiet
    // reading resumes without any reset.
    if (m_panel->isVisible() && !m_panel->IsLoading() && !m_upload && !m_report)
        m_panel->Refresh(true);
}

void UserSharesWorkspace::CloseWindows()
{
    for (Window* window : {m_upload.get(), m_report.get()}) {
        if (window)
            window->Close();
    }
}

void UserSharesWorkspace::Upload()
{
    if (!m_state.User.IsSignedIn()) {
        m_panel->Tell("请先登录后上传分享，登录后再点击上传分享。");
        return m_state.User.SignInWanted();
    }
    if (!m_upload) {
        m_upload =
            new Window({.Title = "上传用户分享", .Size = {1060, 720}, .MinSize = {760, 560}, .Owner = &m_state.Frame});
        m_upload->SetContent(new UserShareUploadPanel(
            m_upload, m_state.AccountClient->Requests().Deployment(),
            {.Send = [this](const UserShareImport& rows) { return Send(&SharedLinks::SubmitUserShares, rows); },
             .Sent = [this] { m_panel->ShowMine(); },
             .Cancel = [this] { m_upload->Close(); }}));
    }
    m_upload->Show();
}

void UserSharesWorkspace::Report(const UserShareItem& share)
{
    if (!m_state.User.IsSignedIn())
        return m_state.User.SignInWanted();
    if (!m_report)
        m_report = new UserShareReportDialog(
            &m_state.Frame, share.Name,
            {.Send = [this, id = share.Id] { return Send(&SharedLinks::ReportUserShare, id); },
             .Sent = [this] { m_panel->Tell("举报已收到，将自动复查链接。"); }});
    m_report->Show();
}

// The subject is taken by value: the coroutine keeps its own copy, whatever happens to the window
// that supplied it.
template <class Result, class Subject>
Task<Result> UserSharesWorkspace::Send(Result (SharedLinks::*function)(const QString&, const Subject&, std::stop_token)
                                           const,
                                       Subject subject)
{
    Account& user = m_state.User;
    const StillMine mine(this, {user.Stop()});
    const QString token = user.Token();
    if (token.isEmpty()) {
        user.SignInWanted();
        throw LibraryException("UNAUTHORIZED", "请先登录。");
    }
    // The guard takes back the count however the coroutine ends. With two submissions the count
    // goes 0, 1, 2, and is 0 again only when both have ended. The guard shares the counter, so it
    // needs no living workspace.
    const auto done = qScopeGuard([sent = m_beingSent] { --*sent; });
    ++*m_beingSent;
    try {
        co_return co_await ToItsEnd(function, m_state.AccountClient, token, subject);
    } catch (const std::exception&) {
        // `mine` was made before the wait and is tested first, ahead of everything that touches
        // the account. The error goes on to the caller in either case.
        if (mine && user.EndIfRefused(std::current_exception(), token) && !user.IsSignedIn())
            user.SignInWanted();
        throw;
    }
}

}
