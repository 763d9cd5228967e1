/*
 * Makes share links for a batch of cloud files and exports them as a table. Share opens the dialog
 * and Begin fills m_items on a worker. Run then gives a copy of the items to a queue, lets Prepare
 * find existing links and ask about coupons, and works through the queue on a worker. Results come
 * back item by item through Take on the UI thread. m_phase keeps runs from overlapping, and stop
 * tokens end the work when the user leaves, cancels or closes the dialog.
 */
#include "desktop/mainwindow/sharing/BatchSharing.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "core/baidu/PersonalShareRecords.h"
#include "core/workbooks/BaiduShareExcel.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/SaveAs.h"
#include "desktop/shell/UserMessages.h"

#include <QDateTime>

namespace Quillmere {

namespace {

// Share and Renew check this before they start Begin. Their messages spell the number out, so they
// must change with it.
constexpr size_t MostItems = 500;
constexpr char Operation[] = "BatchSharing";

/// Makes an item for each file or folder, with the request that is still open for it, if there is one.
std::vector<BatchShareItem> ItemsOf(const std::vector<CloudFile>& files, const OpenShares& open)
{
    std::vector<BatchShareItem> items;
    for (const CloudFile& file : files) {
        BatchShareItem item{.Name = file.Name, .DocumentId = file.Id};
        // An open request keeps its id, so that its outcome can be looked up instead of a second
        // request being made for the same file.
        if (const std::optional<QUuid> request = open.Find(file.Id)) {
            item.RequestId = *request;
            item.State = BatchShareState::Unconfirmed;
        }
        items.push_back(item);
    }
    return items;
}

/// The items that get a new link, unless there is one already.
std::vector<BatchShareItem> Pending(const BaiduBatchShareQueue& queue)
{
    using enum BatchShareState;
    std::vector<BatchShareItem> pending;
    for (const BatchShareItem& item : queue.Items()) {
        // Unconfirmed items stay out: their request may have succeeded already, so they mustn't be
        // priced as new ones.
        if (item.State == Waiting || item.State == RetryWait || item.State == Cancelled)
            pending.push_back(item);
    }
    return pending;
}

/// Takes the links that were made already into the queue. For a worker.
void FindLinks(const std::shared_ptr<BaiduBatchShareQueue>& queue, const std::shared_ptr<LibraryClient>& client,
               const UserSession& session, std::stop_token stop)
{
    // The open requests are checked before Pending looks at the states, so that its choice rests
    // on their outcome.
    queue->VerifyUnconfirmed(stop);
    std::vector<PersonalBaiduShareCommand> commands;
    for (const BatchShareItem& item : Pending(*queue))
        commands.push_back({.RequestId = item.RequestId, .DocumentId = item.DocumentId});
    if (!commands.empty())
        queue->AcceptReusable(client->GetReusablePersonalBaiduShares(session(), std::move(commands), stop));
}

BaiduShareExportRow RowOf(const BatchShareItem& item)
{
    // An item without a link gets an empty share, so that it still has its row, with state and
    // error, in the table.
    const DocumentShare share = item.Share.value_or(DocumentShare());
    return {.Name = item.Name,
            .Status = item.Status(),
            .Link = share.ShareUrl,
            .Code = share.ExtractionCode,
            .Expires = ExpiryOf(item),
            .Attempts = item.Attempts,
            .Error = item.Message};
}

// The count is that of the requests asked about, not of the whole batch. Of 5 requests with 2 free
// units, the text may name 3 coupons. Unlimited sharing has no price to tell.
QString PriceOf(const CouponQuote& quote, qsizetype count)
{
    if (quote.ShareUnlimited)
        return "";
    return QString("共 %1 项 · 免费 %2 项 · 需要 %3 张券 · 可用余额 %4 张。")
        .arg(count)
        .arg(quote.FreeUnits)
        .arg(quote.CouponCount)
        .arg(quote.AvailableBalance);
}

}

BatchSharing::BatchSharing(MainWindowState& state, const Clock& clock) : m_state(state), m_clock(clock)
{
    // Closing the dialog also asks a run to stop, through the handler that ShowDialog attaches to
    // Closed.
    state.Drives.User.Left.Add(this, [this] {
        if (m_dialog)
            m_dialog->Close();
    });
    state.Drives.User.Changed.Add(this, [this] { ForgetOthers(); });
    // Only the Sharing phase holds up the exit. While a batch is being prepared, no link is being
    // created yet.
    state.Work.Add({.IsRunning = [this] { return m_phase == Phase::Sharing; },
                    .ExitRefusal = "分享链接仍在创建，请等待结果后再退出。",
                    .Show =
                        [this](const QString& refusal) {
                            ShowDialog();
                            Tell(refusal);
                        }});
}

void BatchSharing::ForgetOthers()
{
    const std::optional<AccountUser>& user = m_state.Drives.User.User();
    // While nobody is signed in, the batch is kept. It also stays when the same user returns, and
    // goes only when the id differs.
    if (user && user->Id != m_user)
        m_items.Set({});
}

void BatchSharing::Share(const std::vector<CloudFile>& files)
{
    if (!m_state.Drives.User.User())
        return;
    if (m_dialog && !m_dialog->IsClosed()) {
        m_dialog->Show();
        return TellIfOthers(files);
    }
    // This comes before the look at an older batch, so a selection of 501 items is refused even
    // when that batch would only be shown again.
    if (files.size() > MostItems)
        return m_state.Notify("每批最多分享 500 个项目，请减少选择。");
    const bool hasBatch = HasBatch();
    if (!hasBatch && files.empty())
        return m_state.Notify("请先使用 Ctrl / Shift 多选要分享的文件。");
    ShowDialog();
    if (hasBatch)
        TellIfOthers(files);
    else
        Spawn(this, Begin(files));
}

/// Tells the user when the window shows an older batch that lacks something of what they have just chosen.
void BatchSharing::TellIfOthers(const std::vector<CloudFile>& chosen)
{
    const auto isHere = [this](const CloudFile& file) {
        return m_items.Find(&BatchShareItem::DocumentId, file.Id) >= 0;
    };
    // During preparation the list may still lack the chosen items, as Begin fills it at its end,
    // so a hint would be wrong then. An empty choice gives no hint either, since all_of is true
    // for it.
    if (m_phase != Phase::Preparing && !std::ranges::all_of(chosen, isHere))
        Tell("这是之前的批次，不含刚刚选择的项目。要分享它们，请点击“新建批次”。");
}

void BatchSharing::ShowDialog()
{
    // Both tests are needed: the QPointer is null once the dialog is destroyed, but a closed
    // dialog may still exist.
    if (!m_dialog || m_dialog->IsClosed()) {
        m_dialog = new BatchShareDialog(&m_state.Frame, m_items,
                                        {.Start = [this] { Start(); },
                                         .RetryFailed = [this] { RetryFailed(); },
                                         .Cancel = [this] { m_stop.request_stop(); },
                                         .Renew = [this] { Renew(); },
                                         .Export = [this] { Spawn(this, Export()); }});
        // Reaches m_stop through `this` at the time of closing. So it stops the run of that
        // moment, although Run puts a new source there each time.
        m_dialog->Closed.Add(this, [this] { m_stop.request_stop(); });
        // A dialog may be made while work is going on, so it has to learn at once whether it is
        // busy.
        m_dialog->Render(m_phase != Phase::Idle);
    }
    m_dialog->Show();
}

void BatchSharing::Enter(Phase phase)
{
    m_phase = phase;
    if (m_dialog)
        m_dialog->Render(m_phase != Phase::Idle);
}

void BatchSharing::Tell(const QString& text)
{
    if (m_dialog)
        m_dialog->ShowMessage(text);
}

Task<> BatchSharing::Begin(std::vector<CloudFile> files)
{
    const StillMine mine(this, {m_state.Drives.User.Stop()});
    // The id is taken before the first wait, because afterwards the user may have left or another
    // may have come.
    const QString user = m_state.Drives.User.User()->Id;
    Enter(Phase::Preparing);
    try {
        auto items = co_await OnWorker(this, &ItemsOf, files, OpenSharesOf(user));
        // If the user's session ended meanwhile, the result is dropped. The old batch is replaced
        // only here, so a failure leaves it untouched.
        if (mine) {
            m_items.Renew(std::move(items), &BatchShareItem::DocumentId);
            m_user = user;
        }
    } catch (const std::exception&) {
        Fail(std::current_exception(), {});
    }
    Enter(Phase::Idle);
}

OpenShares BatchSharing::OpenSharesOf(const QString& user) const
{
    return OpenShares(PendingCommands(m_state.DataFolder, m_clock), user);
}

void BatchSharing::Renew()
{
    const std::vector<CloudFile> files = Selection();
    if (files.empty() || files.size() > MostItems)
        return Tell("请在百度网盘中选择 1 至 500 个项目。");
    Tell("新批次已准备，请点击开始分享。");
    Spawn(this, Begin(files));
}

void BatchSharing::Start()
{
    if (m_state.Drives.User.IsSignedIn())
        Spawn(this, Run(false));
    else
        m_state.Drives.User.AskToSignIn(Account::Wish::Share, [this] { Start(); });
}

Task<> BatchSharing::Run(bool retriesFailed)
{
    // The dialog may have been closed during the sign-in, and a second click may arrive while a
    // run is still on. Neither may start another run.
    if (m_phase != Phase::Idle || !m_dialog || m_dialog->IsClosed())
        co_return;
    // A stop source can't be reset once it was used, so each run gets a new one. This has to
    // happen before its token is taken below.
    m_stop = {};
    const StillMine mine(this, {m_state.Drives.User.Stop(), m_stop.get_token()});
    const UserSession session = m_state.Drives.User.Session();
    const Queue queue = MakeQueue(session, mine.Stop());
    Enter(Phase::Preparing);
    std::exception_ptr failure;
    try {
        if (retriesFailed)
            co_await OnWorker(this, &BaiduBatchShareQueue::RetryFailed, queue);
        // When the user doesn't agree to the price, Prepare returns false and the queue isn't run.
        if (co_await Prepare(queue, session, mine)) {
            Enter(Phase::Sharing);
            co_await OnWorker(this, &BaiduBatchShareQueue::Run, queue, mine.Stop());
        }
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // Has to be read before Enter overwrites the phase. It is also true when the run failed
    // halfway, as links made until then may have used up coupons.
    const bool hasShared = m_phase == Phase::Sharing;
    Enter(Phase::Idle);
    if (hasShared)
        m_state.Drives.User.EntitlementsChanged.Guarded(Operation);
    // A failure isn't shown when the run was cancelled or the user has left.
    if (failure && mine)
        Fail(failure, session.Last());
}

BatchSharing::Queue BatchSharing::MakeQueue(const UserSession& session, std::stop_token stop)
{
    // The queue works on copies, so the worker doesn't touch m_items. Changes reach the list only
    // through Take, which ToUiThread calls.
    std::vector<BatchShareItem> items;
    for (int row = 0; row < m_items.Count(); row++)
        items.push_back(m_items[row]);
    const BaiduBatchShareQueue::Owner owner{.Session = session,
                                            .IsThere = [=] { return !stop.stop_requested(); },
                                            .Changed =
                                                ToUiThread(this, [this](const BatchShareItem& item) { Take(item); }),
                                            .Open = OpenSharesOf(m_user)};
    const std::shared_ptr<LibraryClient> client = m_state.Drives.Client;
    // The queue is given the client itself and not the shared pointer. The deleter therefore holds
    // a copy of that pointer, which keeps the client alive until the queue is deleted.
    return {new BaiduBatchShareQueue(items, *client, client->Requests().Deployment(), owner, m_clock),
            [client](BaiduBatchShareQueue* queue) { delete queue; }};
}

Task<bool> BatchSharing::Prepare(Queue queue, UserSession session, StillMine mine)
{
    co_await OnWorker(this, &FindLinks, queue, m_state.Drives.Client, session, mine.Stop());
    // Collected only after FindLinks: if 2 of 5 waiting items get an existing link, the user is
    // asked about 3.
    std::vector<QString> requests;
    for (const BatchShareItem& item : Pending(*queue))
        requests.push_back(GuidText(item.RequestId));
    // With nothing left to pay for, the answer is true without a question, and the run goes on.
    co_return requests.empty() || co_await AskForCoupons(queue, std::move(requests), mine);
}

Task<bool> BatchSharing::AskForCoupons(Queue queue, List<QString> requests, StillMine mine)
{
    CouponQuote quote;
    // Each call stores the newest quote in the variable outside. ConfirmAndPurchase may ask again,
    // and what is read after it is then the latest quote. Capturing by reference works because
    // this coroutine waits for every use of the function.
    const auto ask = [&]() -> Task<CouponQuote> {
        const CouponQuoteCommand command{.ServiceType = "share", .Units = int(requests.size()), .RequestIds = requests};
        quote = co_await OnWorker(this, &LibraryClient::QuoteCoupons, m_state.Drives.Client,
                                  m_state.Drives.User.Token(), command, mine.Stop());
        co_return std::as_const(quote); // else it would be emptied
    };
    co_await ask();
    if (!mine)
        co_return false;
    Tell(PriceOf(quote, requests.size()));
    bool isAgreed = false;
    // Taken before the wait, so that the handler below can tell who has ended without touching
    // `this`.
    const std::stop_token ended = StopOf(this);
    try {
        isAgreed = co_await CouponCenter::ConfirmAndPurchase(
            m_dialog, {quote, "批量生成分享链接"}, [=, this] { return BuyCoupons(mine.Stop()); }, ask);
    } catch (const OwnerEnded&) { // the dialog
        // When this object itself has ended, the exception must go on, because the code below uses
        // its members. When only the dialog went, that counts as a refusal.
        if (ended.stop_requested())
            throw;
    }
    if (isAgreed)
        queue->AllowCoupons(quote.CouponRequestIds);
    co_return isAgreed;
}

void BatchSharing::Take(const BatchShareItem& item)
{
    // The batch may have been replaced since the queue started. An item that is no longer listed
    // is skipped here, but its link is still noted below.
    if (const int row = m_items.Find(&BatchShareItem::DocumentId, item.DocumentId); row >= 0)
        m_items.Update(row, item);
    if (item.Share)
        m_state.Shell.KeepOwnLink(item.Share->ShareUrl); // the user copies it from the exported table
    // The phase stays the same. Entering it again makes the dialog draw the new counts and states.
    Enter(m_phase);
}

void BatchSharing::RetryFailed()
{
    Spawn(this, Run(true));
}

void BatchSharing::Fail(const std::exception_ptr& failure, const QString& session)
{
    Account& user = m_state.Drives.User;
    // Asked first, because it may end the session, and the sign-in check below depends on that.
    const bool hasExpired = user.EndIfRefused(failure, session);
    const QString reason = UserMessages::For(failure, Operation);
    // Only an expired session or a missing Baidu authorisation is explained in detail. Other
    // failures get a general text.
    Tell(hasExpired || NeedsBaidu(failure) ? reason : "暂时无法准备分享，请稍后重试。");
    // Nothing follows the authorisation by itself: the user has to start the batch again.
    if (NeedsBaidu(failure))
        user.AskForBaidu(Account::Wish::Share, [] {});
    else if (hasExpired && !user.IsSignedIn())
        user.SignInWanted();
}

Task<> BatchSharing::Export()
{
    // The rows are copied before the user picks a file, so the table shows the batch as it was at
    // the click, even if items change meanwhile.
    std::vector<BaiduShareExportRow> rows;
    for (int row = 0; row < m_items.Count(); row++)
        rows.push_back(RowOf(m_items[row]));
    const QString name = "百度分享结果-" + QDateTime::currentDateTime().toString("yyyyMMdd-HHmmss") + ".xlsx";
    // Set to the failure text beforehand and replaced only after the file was written, so that
    // each way out of the try block has the right message.
    QString message = "导出失败，请关闭占用的文件或选择其他保存位置。";
    try {
        const QString path = co_await SaveAs(m_dialog, {"导出 Excel", name, "Excel 工作簿 (*.xlsx)"},
                                             [=](const QString& path) { BaiduShareExcel::Write(path, rows); });
        // An empty path means that no file was chosen, which needs no message.
        if (path.isEmpty())
            co_return;
        message = "Excel 已导出：" + path;
    } catch (const std::exception&) {
        ReportError(std::current_exception(), Operation, false);
    }
    Tell(message);
}

}
