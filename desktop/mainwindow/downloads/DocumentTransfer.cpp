/*
 * Downloads the file of one document and puts a question to the user where the service wants
 * coupons. Run gets the document's detail if it wasn't given, Describe turns it into m_download,
 * and then Fetch and AskForCoupons take turns until the file is there or an exception ends the
 * run. The user's consent travels between them in AllowOverage.
 */
#include "desktop/mainwindow/downloads/DocumentTransfer.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/commerce/WalletRecords.h"
#include "desktop/shell/Account.h"

#include <algorithm>

namespace Quillmere {

namespace {

/// Whether the service wants coupons, or has too few of those that it was offered.
bool IsAboutCoupons(const QString& code, bool areOffered)
{
    // Once coupons are offered, a daily limit no longer leads to the question, and Fetch throws it
    // on to the caller.
    return areOffered ? code == "COUPON_INSUFFICIENT"
                      : code == "COUPON_CONFIRM_REQUIRED" || IsPublicDownloadLimit(code);
}

}

bool IsPublicDownloadLimit(const QString& code)
{
    return code == "PUBLIC_DOWNLOAD_DAILY_LIMIT" || code == "MEMBER_PUBLIC_DOWNLOAD_DAILY_LIMIT";
}

// There are two guards because a change of account spoils the coupon question and the quota text,
// but doesn't by itself stop the transfer.
DocumentTransfer::DocumentTransfer(QObject* owner, DownloadTask& task, const Context& context,
                                   std::optional<DocumentDetail> document)
    : m_owner(owner),
      m_task(task),
      m_context(context),
      m_document(std::move(document)),
      m_session(context.Access.User.Token()),
      m_isWanted(owner, {task.Stop()}),
      m_isSameAccount(owner, {context.Access.User.Stop()})
{
}

Task<> DocumentTransfer::Run()
{
    Describe(m_document ? *m_document
                        : co_await OnWorker(m_owner, &LibraryClient::Detail, m_context.Documents,
                                            m_task.File()->Document, m_isWanted.Stop()));
    // The first refusal asks the user, and consent sets AllowOverage for the next Fetch. If the
    // coupons then fall short, it goes back to false without a question; the Fetch after that is
    // refused afresh, and the user is asked again with a new balance.
    while (const std::optional<QString> reason = co_await Fetch())
        m_download.AllowOverage = !m_download.AllowOverage && co_await AskForCoupons(*reason);
}

void DocumentTransfer::Describe(const DocumentDetail& document)
{
    const DownloadRecord& file = *m_task.File();
    const auto* version = std::ranges::find(document.Versions, file.Version, &FileVersion::Id);
    // The record names one exact version, and another must not be written under its target.
    if (version == document.Versions.end())
        throw LibraryException("DOWNLOAD_VERSION_CHANGED", "资料版本已更新，请重新打开详情后下载");
    m_name = ("《" + document.Title + "》 " + document.DocumentNo).trimmed();
    m_download = {.DocumentId = document.Id,
                  .Version = *version,
                  .Destination = file.Target,
                  .Progress = ShowProgress(m_owner, m_task),
                  .OnQuota = [this](int remaining, int limit) {
                      m_freeDownloadsLeft = QString::number(remaining) + "/" + QString::number(limit);
                  }};
}

DownloadTransfer::Outcome DocumentTransfer::Result() const
{
    // The count belongs to the account that began, so it isn't shown once that has changed.
    if (m_freeDownloadsLeft.isEmpty() || !m_isSameAccount)
        return {};
    return {.Status = "文件已保存 · 今日公共资料下载剩余 " + m_freeDownloadsLeft};
}

Task<std::optional<QString>> DocumentTransfer::Fetch()
{
    try {
        co_await OnWorker(m_owner, &LibraryClient::Download, m_context.Documents, m_download, m_session,
                          m_isWanted.Stop());
        co_return {};
    } catch (const LibraryException& refusal) {
        // AllowOverage still has the value that this request was sent with.
        if (!IsAboutCoupons(refusal.Code, m_download.AllowOverage))
            throw;
        // An empty text is still a reason and keeps Run's loop going. Only the empty optional
        // above ends it.
        co_return IsPublicDownloadLimit(refusal.Code) ? "" : refusal.Message();
    }
}

Task<bool> DocumentTransfer::AskForCoupons(QString reason)
{
    const CouponAccount account =
        co_await OnWorker(m_owner, &LibraryClient::Coupons, m_context.Access.Client, m_session, m_isWanted.Stop());
    QStringList lines = {m_name, reason, "重下或续传同一资料不再扣券。"};
    lines.removeIf([](const QString& line) { return IsBlank(line); });
    auto decision = CouponCenter::FundingDecision::Cancel;
    // If the account changed while the balance was fetched, no question appears and the decision
    // stays Cancel.
    if (m_isSameAccount)
        decision = co_await CouponCenter::ConfirmFunding(
            &m_context.Frame, {QuoteOne(1, account), "获取资料", lines.join('\n'), &m_context.Access.User},
            m_context.BuyCoupons);
    ThrowIfCancelled(m_isWanted.Stop()); // the task may be about another download by now
    if (decision == CouponCenter::FundingDecision::Cancel || !m_isSameAccount)
        m_task.Cancel();
    // A cancelled download has to leave here, since returning false would make Run fetch again.
    ThrowIfCancelled(m_isWanted.Stop());
    co_return decision == CouponCenter::FundingDecision::Spend;
}

}
