/*
 * Makes a share link for one document of the library and shows it in a dialog. Share checks the
 * document and the sign-in, then Fill runs as a task of the dialog. GetLink first looks for a link
 * that exists already. Only without one does it ask about a coupon and start Make, which goes on
 * even if the dialog closes. Failures end in Fail, which may lead through a sign-in or an
 * authorisation back to Share.
 */
#include "desktop/mainwindow/sharing/DocumentSharing.h"

#include "base/Text.h"
#include "core/baidu/DocumentShareRecords.h"
#include "core/service/Patience.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/panels/DocumentShareDialog.h"
#include "desktop/shell/UserMessages.h"

#include <QScopeGuard>

namespace Quillmere {

namespace {

struct RefusalText
{
    const char* Code;
    const char* Text;
};

// Ties the notice to its removal: the same key shows it in Share and clears it when the user
// changes.
constexpr char SignInFirst[] = "share-sign-in";

constexpr RefusalText Refusals[] = {
    {"SHARE_UNCERTAIN", "分享请求结果尚未确认，请勿反复创建。稍后重新打开可读取已完成的结果。"},
    {"SHARE_REJECTED", "百度未能创建分享，请确认分享权限和文件状态。"},
    {"SHARE_NOT_AVAILABLE", "该资料暂时不能分享，请刷新列表。"},
    {"SHARE_FILE_CHANGED", "该资料暂时不能分享，请刷新列表。"},
};

QString ReasonFor(const std::exception_ptr& error)
{
    // A code listed in the table decides the text before the kind of the exception is looked at.
    const QString code = RefusalCode(error);
    for (const RefusalText& known : Refusals) {
        if (code == known.Code)
            return known.Text;
    }
    const QString reason = UserMessages::For(error, "ShareDocument");
    try {
        std::rethrow_exception(error);
    } catch (const Exception& failure) {
        if (IsFileError(failure.Kind()) && !failure.IsForUser()) // of the command, which must be on the disk first
            return "无法保存分享记录，本次未创建链接，也未用券。请检查磁盘剩余空间和文件夹的访问权限。";
        // The addition about trying again is made only for passing errors, where another try can
        // help.
        return IsPassing(failure) ? reason + "重试不会重复用券。" : reason;
    } catch (const std::exception&) {
        return reason;
    }
}

}

DocumentSharing::DocumentSharing(MainWindowState& state) : m_state(state), m_commands(state.DataFolder)
{
    state.User.Left.Add(this, [this] {
        if (m_dialog)
            m_dialog->Close();
    });
    state.User.Changed.Add(this, [&state] { state.Notices.Clear(SignInFirst); });
    // Captures the counter and not `this`, so the check needs nothing else of this object.
    state.Work.Add({.IsRunning = [made = m_beingMade] { return *made > 0; },
                    .ExitRefusal = "分享链接仍在创建，请等待结果后再退出。",
                    .SignOutRefusal = "分享链接仍在创建，请等待结果后再退出登录。"});
}

void DocumentSharing::Share(const DocumentSummary& document)
{
    if (!document.IsAvailable)
        return;
    // An open dialog is brought back even if another document was clicked. It has to be closed
    // before the next one can be shared.
    if (m_dialog && !m_dialog->IsClosed())
        return m_dialog->Show();
    if (!m_state.User.IsSignedIn()) {
        m_state.User.SignInWanted();
        return m_state.Notices.Show(
            {.Text = "请先登录Tarvane，再点击分享。", .Kind = NotificationKind::Warning, .Key = SignInFirst});
    }
    m_dialog = new DocumentShareDialog(&m_state.Frame, document.Title, m_state.Shell);
    m_dialog->Show();
    // Such a document gets only a message: no request is sent and no coupon question comes up.
    if (document.DownloadAccess == "coupon")
        m_dialog->ShowStatus("券下载资料不能生成外部分享链接。");
    else
        Spawn(m_dialog, Fill(m_dialog, document));
}

Task<> DocumentSharing::Fill(DocumentShareDialog* dialog, DocumentSummary document)
{
    // Taken before the first wait, so that Fail can name the session under which the attempt
    // began, even if the user has signed in anew since.
    const QString token = m_state.User.Token();
    std::exception_ptr failure;
    try {
        // No link and no exception means that the user declined the coupon question, so the dialog
        // closes without a message.
        if (const std::optional<DocumentShare> share = co_await GetLink(dialog, document.Id))
            dialog->ShowLink(*share);
        else
            dialog->Close();
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (failure)
        Fail(dialog, document, failure, token);
}

Task<std::optional<DocumentShare>> DocumentSharing::GetLink(DocumentShareDialog* dialog, QUuid document)
{
    const DocumentDetail detail = co_await OnWorker(dialog, &LibraryClient::Detail, m_state.Client, document);
    const FileVersion* version = detail.PrimaryVersion();
    if (!version)
        throw Exception::ForUser(ErrorKind::NotFound, "该资料暂时没有可分享的文件。");
    const LinkedFile file{document, version->Id};
    const auto found = co_await OnWorker(dialog, &LibraryClient::FindDocumentLink, m_state.AccountClient, m_commands,
                                         m_state.User.User()->Id, file, m_state.User.Token());
    // A link that exists already is returned at once, without a quote or a question.
    if (const auto* share = std::get_if<DocumentShare>(&found))
        co_return *share;
    const auto& command = std::get<PendingCommand>(found);
    // There are three answers: empty means that the user declined, false that the link is made
    // without a coupon, and true that one may be used.
    const std::optional<bool> allowsCoupon = co_await AskForCoupon(dialog, GuidText(command.RequestId));
    if (!allowsCoupon)
        co_return {};
    // Only the waiting ends with the dialog. Make itself runs on, because a request under way may
    // already have taken a coupon.
    co_return co_await For(dialog, Make(command, file, *allowsCoupon));
}

Task<std::optional<bool>> DocumentSharing::AskForCoupon(DocumentShareDialog* dialog, QString requestId)
{
    CouponQuote quote;
    // Stores each quote outside, so that the decision below rests on the latest one, also when
    // coupons were bought in between.
    const auto ask = [&]() -> Task<CouponQuote> {
        const CouponQuoteCommand command{.ServiceType = "share", .Units = 1, .RequestIds = {requestId}};
        quote = co_await OnWorker(dialog, &LibraryClient::QuoteCoupons, m_state.AccountClient, m_state.User.Token(),
                                  command);
        co_return std::as_const(quote); // else it would be emptied
    };
    co_await ask();
    const bool isAgreed = co_await CouponCenter::ConfirmAndPurchase(
        dialog, {quote, "生成资料分享链接"}, [=, this] { return BuyCoupons(StopOf(dialog)); }, ask);
    // Agreement alone doesn't permit a coupon: the quote must allow it for just this request.
    co_return isAgreed ? std::optional(quote.AllowsCouponForOnly(requestId)) : std::nullopt;
}

/// Makes the link. Uses nothing of the dialog: the link is made even when that closes.
Task<DocumentShare> DocumentSharing::Make(PendingCommand command, LinkedFile file, bool allowsCoupon)
{
    // The guard holds all it needs itself, so it doesn't go through `this`. Once the frame has
    // ended, it lowers the counter but leaves the user alone, who may be gone by then.
    const auto done = qScopeGuard([made = m_beingMade, &user = m_state.User, ended = StopOf(&m_state.Frame)] {
        --*made;
        if (!ended.stop_requested())
            user.EntitlementsChanged.Guarded("ShareDocument");
    });
    // Raised once the guard is in place, so that each increase is taken back, also when the
    // request fails. While it is above zero, exit and sign-out are refused.
    ++*m_beingMade;
    co_return co_await ToItsEnd(&LibraryClient::MakeDocumentLink, m_state.AccountClient, m_commands, command, file,
                                m_state.User.Token(), allowsCoupon);
}

void DocumentSharing::Fail(DocumentShareDialog* dialog, const DocumentSummary& document,
                           const std::exception_ptr& error, const QString& token)
{
    // Holds its own copy of the document, because it may run long after this call, when the
    // authorisation is done.
    const auto again = [=, this] { Share(document); };
    if (m_state.User.EndIfRefused(error, token)) {
        // The dialog has to be closed before Share is called again. Otherwise Share would find it
        // open and merely show it.
        dialog->Close();
        again();
    } else if (NeedsBaidu(error)) {
        dialog->Close();
        m_state.User.AskForBaidu(Account::Wish::Share, again, document.Id);
    } else {
        dialog->ShowStatus(ReasonFor(error));
    }
}

}
