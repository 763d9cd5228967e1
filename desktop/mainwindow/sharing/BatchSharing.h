#pragma once

#include "core/service/CloudFiles.h"
#include "desktop/panels/BatchShareDialog.h"
#include "desktop/panels/CouponQuestion.h"
#include "desktop/shell/UserSession.h"

namespace Quillmere {

struct MainWindowState;

/// Makes share links to many files and folders of the user's Baidu drive. Each is paid once, and only when the user
/// agrees. A batch outlives its window and its user's session, and goes when another user comes; what of it is open
/// then, and after the end of the program, is verified first when its file is chosen again.
class BatchSharing : public QObject
{
public:
    explicit BatchSharing(MainWindowState& state, const Clock& clock = SystemClock);

    /// Shows the user's batch, if there is one, whatever was chosen now.
    void Share(const std::vector<CloudFile>& files);

    bool HasBatch() const { return m_items.Count() > 0; }

    /// What is chosen in the drive at the moment, for a new batch.
    std::function<std::vector<CloudFile>()> Selection = [] { return std::vector<CloudFile>(); };
    /// Lets the user buy coupons; true when that was done. Ends when nobody waits for it any more.
    std::function<Task<bool>(std::stop_token wanted)> BuyCoupons;

private:
    enum class Phase { Idle, Preparing, Sharing };
    using Queue = std::shared_ptr<BaiduBatchShareQueue>;

    void ShowDialog();
    void Enter(Phase phase);
    void Tell(const QString& text);
    void TellIfOthers(const std::vector<CloudFile>& chosen);
    void ForgetOthers();

    Task<> Begin(std::vector<CloudFile> files);
    void Renew();

    void Start();
    void RetryFailed();
    Task<> Run(bool retriesFailed);
    Queue MakeQueue(const UserSession& session, std::stop_token stop);
    /// Takes over links that were made already. Returns whether the user agrees to what the others cost.
    Task<bool> Prepare(Queue queue, UserSession session, StillMine mine);
    Task<bool> AskForCoupons(Queue queue, List<QString> requests, StillMine mine);
    void Take(const BatchShareItem& item);
    void Fail(const std::exception_ptr& failure, const QString& session);

    Task<> Export();

    OpenShares OpenSharesOf(const QString& user) const;

    MainWindowState& m_state;
    const Clock& m_clock;
    QPointer<BatchShareDialog> m_dialog;
    ListItems<BatchShareItem> m_items;
    QString m_user; // whose items these are, by id
    Phase m_phase = Phase::Idle;
    std::stop_source m_stop; // of the run
};

}
