#pragma once

#include "core/service/Downloads.h"
#include "desktop/panels/CouponQuestion.h"

namespace Quillmere {

class DownloadTask;
class LibraryClient;
struct MainWindowState;

/// Whether the service's code says that today's free downloads are used up.
bool IsPublicDownloadLimit(const QString& code);

/// Fetches the document's file that the main window's task is about. Nothing is paid for without a question.
class DocumentTransfer
{
public:
    /// Takes the session of the moment and keeps it.
    DocumentTransfer(QObject* owner, MainWindowState& state, DownloadTask& task, CouponCenter::Purchase buyCoupons);

    /// Returns when the file is complete. A document that isn't at hand is asked for first.
    Task<> Run(std::optional<DocumentDetail> document);

    /// "2/5" once the service has told how many are free today.
    const QString& FreeDownloadsLeft() const { return m_freeDownloadsLeft; }

private:
    void Describe(const DocumentDetail& document);
    /// Nothing when the file is complete, else what the service says to the user about coupons.
    Task<std::optional<QString>> Fetch();
    /// Whether to pay with coupons. After a purchase, the service decides anew without.
    Task<bool> AskForCoupons(QString reason);

    QObject* const m_owner;
    MainWindowState& m_state;
    DownloadTask& m_task;
    const CouponCenter::Purchase m_buyCoupons;

    const std::shared_ptr<LibraryClient> m_client;
    const QString m_session;
    const StillMine m_isWanted;
    const StillMine m_isSameAccount;

    QString m_title;
    DocumentDownload m_download;
    QString m_freeDownloadsLeft;
};

}
