#pragma once

#include "core/pipelines/TransferTasks.h"
#include "desktop/views/transfers/SendDialog.h"

namespace Quillmere {

class CloudTransferWorkspace;
struct CloudTransferProgress;

/// Copies a file or folder from one of the user's drives into the other. What has begun goes on in every window for the
/// same file, also after a restart, and ends when it is complete or given up. Until then the window only hides.
class TransferDialog : public SendDialog
{
public:
    /// The user's choice where files lie on their way from drive to drive.
    struct Cache
    {
        std::function<QString()> Folder;
        std::function<void(const QString& folder)> Change;
    };

    TransferDialog(const CloudContext& context, const CloudFile& source, Cache cache);

    bool IsRunning() const override { return m_phase == Phase::Running; }
    bool IsUnfinished() const override { return m_isBegun || IsRunning(); }
    /// Whether it only finds out what has become of the last write.
    bool IsVerifying() const { return m_phase == Phase::Verifying; }
    /// How often it has looked, in this window.
    int Checks() const { return m_checks; }

private:
    enum class Phase {
        Preparing,
        Ready,
        Running,
        Verifying,
        Over, // it was given up
    };

    CloudTransferWorkspace* MakeView();
    void Enter(Phase phase);
    void Render() override;
    void Hide();
    void DecideClose(CloseRequest& request);

    void ShowFolder(const CloudPage& page, bool isFirst);

    Task<> Open();
    Task<> TakeUp();
    /// Finds out what is copied, and whether there is room for it. `mayAsk`: it may ask for a drive that is missing.
    Task<> Prepare(bool mayAsk = true);
    /// Whether it has tried to prepare, and lacked something.
    bool IsUnprepared() const;
    /// Prepares again what couldn't begin, when the user comes back: they may have made room or bound the drive, or the
    /// network be there. Whoever has closed a drive's sign-in isn't asked for it again. The click that brings them
    /// comes first.
    Task<> PrepareAgain();
    Task<> Plan(std::stop_token stop);
    /// Tells what the transfer takes, and whether the disk has room for that.
    Task<> CheckSpace();
    Task<> ChangeCache();

    Task<> Run();
    void ShowProgress(const CloudTransferProgress& progress);
    void TellEnd(const QString& text);
    void Complete();
    Task<> Fail(std::exception_ptr failure);
    QString FailureOf(const std::exception_ptr& failure);
    Task<> Verify();
    Task<bool> IsConfirmed(std::stop_token stop);
    Task<> GiveUp();

    const CloudFile m_source;
    const Cache m_cache;
    const TransferTasks m_tasks;

    TransferTasks::Task m_task; // while a worker has it, it is the worker's alone
    Phase m_phase = Phase::Preparing;
    bool m_isBegun = false; // the task, and not ended
    bool m_hasSpace = false;
    bool m_hasAsked = false; // the user, for the drive that the last preparation lacked
    bool m_isDone = false;   // once; it can be done again
    int m_checks = 0;

    Button* const m_uploadRoot;
    TextBlock* const m_cacheLine;
    Button* const m_changeCache;
    Button* const m_giveUp;
    Button* const m_cancel;
    Button* const m_confirm;
    Button* const m_close;
    CloudTransferWorkspace* const m_view;
};

}
