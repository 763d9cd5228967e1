/*
 * Keeps at most one window for uploads and transfers, and registers its work so that exit,
 * sign-out and updates take account of it. Upload and Transfer both go through Open, which returns
 * to an unfinished window or replaces a finished one. Apart from the window, m_unfinished
 * remembers the source of a transfer left on disk. FindUnfinished looks for it when the user
 * changes and when a window closes.
 */
#include "desktop/mainwindow/transfers/TransferController.h"

#include "base/Text.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/views/transfers/TransferDialog.h"
#include "desktop/views/transfers/UploadDialog.h"

namespace Quillmere {

TransferController::TransferController(MainWindowState& state) : m_state(state), m_context(state.ForDrives())
{
    state.Work.Add({.IsRunning = [this] { return HasDialog() && m_dialog->IsRunning(); },
                    .ExitRefusal = "上传或网盘互传仍在结束，请等待任务结果后再退出。",
                    .EndBeforeSignOut = [this] { m_dialog->Cancel(); },
                    .Show =
                        [this](const QString& refusal) {
                            m_dialog->Show();
                            m_dialog->Refuse(refusal);
                        }});
    // A cast of a null pointer gives null, so this is false without a window as well as for an
    // upload.
    state.Work.Add({.IsRunning = [this] {
        const auto* transfer = dynamic_cast<TransferDialog*>(m_dialog.data());
        return transfer && transfer->IsVerifying();
    }});
    // Otherwise the next user could go on with the transfer of the one before.
    m_context.User.Left.Add(this, [this] { m_unfinished.reset(); });
    m_context.User.Changed.Add(this, [this] { Spawn(this, FindUnfinished()); });
    state.Work.AddForUpdates([this] { return HasDialog() && m_dialog->isVisible() && m_dialog->IsUnfinished(); });
}

void TransferController::Upload(const QStringList& paths, const std::vector<CloudLocation>& inBaidu)
{
    // Captures by reference are sound here, because Open calls the function before it returns and
    // doesn't keep it.
    Open(paths, [&] { return new UploadDialog(m_context, paths, inBaidu); });
}

void TransferController::Transfer(const CloudFile& source)
{
    if (!m_state.RequireFirst())
        return;
    const TransferDialog::Cache cache{
        .Folder = [this] { return m_state.Settings.TransferCache(); },
        .Change =
            [this](const QString& folder) {
                m_state.ChangeSettings([&](AppSettings& settings) { settings.TransferCacheDirectory = folder; });
            }};
    // Provider and id identify the source. Choosing the same file again while its transfer is
    // unfinished just brings back the window; another file is refused with a notice.
    Open({source.Provider, GuidText(source.Id)}, [=, this] { return new TransferDialog(m_context, source, cache); });
}

bool TransferController::HasTransferDialog() const
{
    return HasDialog() && dynamic_cast<TransferDialog*>(m_dialog.data());
}

void TransferController::ShowTransfer()
{
    if (HasTransferDialog())
        m_dialog->Show();
    else if (m_unfinished)
        Transfer(*m_unfinished);
}

/// Looks for a transfer that was left unfinished. While there is a window, that waits until it has closed.
Task<> TransferController::FindUnfinished()
{
    Account& user = m_context.User;
    if (!user.IsSignedIn() || HasDialog() || !m_state.First.IsThis())
        co_return;
    const StillMine mine(this, {user.Stop()});
    const TransferTasks::Finding found =
        co_await OnWorker(this, &TransferTasks::Find, TransferTasks(m_state.DataFolder), user.User()->Id,
                          std::optional<CloudFile>(), m_state.Settings.TransferCache());
    // If the user has left during the search, the result is dropped; it would undo the reset made
    // by the Left handler. Finding nothing clears an earlier result.
    if (mine)
        m_unfinished = found.Unfinished ? std::optional(found.Unfinished->Journal.File(0)) : std::nullopt;
}

/// Tells the user why no other window opens. Does so in the open one, too, which may hide the notice.
void TransferController::Refuse(const QString& reason)
{
    m_dialog->Refuse(reason);
    m_state.Notify(reason);
}

void TransferController::Open(const QStringList& subject, const std::function<SendDialog*()>& make)
{
    // A hidden window counts too, as long as it isn't closed and its work isn't finished.
    if (HasDialog() && m_dialog->IsUnfinished()) {
        m_dialog->Show();
        if (subject != m_subject)
            Refuse("请先完成或取消当前文件操作。");
        return;
    }
    if (HasDialog())
        m_dialog->Close();
    if (!m_context.User.IsSignedIn()) {
        m_context.User.SignInWanted();
        return m_state.Notify("登录后请重新选择上传到网盘。");
    }
    // Kept to be compared with the next request, which decides between showing this window and
    // refusing.
    m_subject = subject;
    m_dialog = make();
    m_dialog->Sent += [this] { Sent(*m_dialog->Drive()); };
    m_dialog->Closed.Add(this, [this] { Spawn(this, FindUnfinished()); });
    m_dialog->Show();
}

}
