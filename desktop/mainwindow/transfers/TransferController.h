#pragma once

#include "desktop/views/cloud/CloudContext.h"
#include "desktop/views/transfers/SendDialog.h"

namespace Quillmere {

struct MainWindowState;

/// Opens the window in which users upload files or copy them from drive to drive. There is one at a time: what was
/// begun in it comes first.
class TransferController : public QObject
{
public:
    explicit TransferController(MainWindowState& state);

    /// From this computer into one of the user's drives, perhaps beginning on a way through the Baidu drive.
    void Upload(const QStringList& paths, const std::vector<CloudLocation>& inBaidu = {});
    /// From one of the user's drives into the other.
    void Transfer(const CloudFile& source);

    /// Whether there is a transfer that the user can go back to: its window, perhaps a hidden one, or what an earlier
    /// run of the program has left.
    bool HasTransfer() const { return HasTransferDialog() || m_unfinished; }
    void ShowTransfer();

    /// There is more in this one of the user's drives than before.
    Event<const CloudDrive&> Sent;

private:
    /// `subject` tells the files apart that a window is for.
    void Open(const QStringList& subject, const std::function<SendDialog*()>& make);
    void Refuse(const QString& reason);
    Task<> FindUnfinished();
    bool HasDialog() const { return m_dialog && !m_dialog->IsClosed(); }
    bool HasTransferDialog() const;

    MainWindowState& m_state;
    const CloudContext m_context;
    QPointer<SendDialog> m_dialog;
    QStringList m_subject;
    std::optional<CloudFile> m_unfinished; // the source
};

}
