#pragma once

#include "core/baidu/DocumentLinks.h"
#include "desktop/panels/CouponQuestion.h"

namespace Quillmere {

class DocumentShareDialog;
struct DocumentSummary;
struct MainWindowState;

/// Gets share links to documents for the user. One that costs a coupon is paid once, and only when the user agrees.
class DocumentSharing : public QObject
{
public:
    explicit DocumentSharing(MainWindowState& state);

    /// Opens the window that gets a link to the document of a row. One that is still open is shown instead, whatever
    /// document it is for.
    void Share(const DocumentSummary& document);

    /// Lets the user buy coupons; true when that was done. Ends when nobody waits for it any more.
    std::function<Task<bool>(std::stop_token wanted)> BuyCoupons;

private:
    Task<> Fill(DocumentShareDialog* dialog, DocumentSummary document);
    /// Finds or makes the link. Nothing when the user doesn't want to pay for it.
    Task<std::optional<DocumentShare>> GetLink(DocumentShareDialog* dialog, QUuid document);
    /// Asks the user to pay if the link costs a coupon. Nothing when they don't want to, else whether one may be spent.
    Task<std::optional<bool>> AskForCoupon(DocumentShareDialog* dialog, QString requestId);
    Task<DocumentShare> Make(PendingCommand command, LinkedFile file, bool allowsCoupon);
    void Fail(DocumentShareDialog* dialog, const DocumentSummary& document, const std::exception_ptr& error,
              const QString& token);

    MainWindowState& m_state;
    const PendingCommands m_commands;
    QPointer<DocumentShareDialog> m_dialog;
    const std::shared_ptr<int> m_beingMade = std::make_shared<int>();
};

}
