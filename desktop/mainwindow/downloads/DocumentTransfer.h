#pragma once

#include "core/service/Downloads.h"
#include "desktop/mainwindow/downloads/DownloadTransfer.h"
#include "desktop/panels/CouponQuestion.h"
#include "desktop/shell/UserAccess.h"

namespace Quillmere {

class LibraryClient;
class Window;

/// Whether the service's code says that today's free downloads are used up.
bool IsPublicDownloadLimit(const QString& code);

/// Fetches a document's file. Nothing is paid for without a question.
class DocumentTransfer : public DownloadTransfer
{
public:
    struct Context
    {
        Window& Frame; // owner of the question
        UserAccess Access;
        std::shared_ptr<LibraryClient> Documents;
        CouponCenter::Purchase BuyCoupons;
    };

    /// Works with the session of this moment to the end. Without a `document`, it asks the service for that first.
    DocumentTransfer(QObject* owner, DownloadTask& task, const Context& context,
                     std::optional<DocumentDetail> document);

    Task<> Run() override;
    QString Session() const override { return m_session; }
    bool HasOfferedCoupons() const override { return m_download.AllowOverage && m_isSameAccount; }
    Outcome Result() const override;

private:
    void Describe(const DocumentDetail& document);
    /// Fetches the file. Nothing when that is complete, else what the service says to the user about coupons: an empty
    /// text when only today's free downloads are used up.
    Task<std::optional<QString>> Fetch();
    /// Asks the user whether to pay with coupons, and cancels the download if not. False after they have bought some:
    /// the service then decides anew.
    Task<bool> AskForCoupons(QString reason);

    QObject* const m_owner;
    DownloadTask& m_task;
    const Context m_context;
    const std::optional<DocumentDetail> m_document;

    const QString m_session;
    const StillMine m_isWanted;
    const StillMine m_isSameAccount;

    QString m_name; // with its number, since two editions can have one title
    DocumentDownload m_download;
    QString m_freeDownloadsLeft; // "2/5" once the service has told how many are free today
};

}
