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

    /// Opens the window for uploads from this computer into one of the user's drives. It begins in the last folder of
    /// `inBaidu`, if there is one.
    void Upload(const QStringList& paths, const std::vector<CloudLocation>& inBaidu = {});
    /// Opens the window for copying `source` into the other one of the user's drives.
    void Transfer(const CloudFile& source);

    /// Whether there is a transfer that the user can go back to: its window, perhaps a hidden one, or what an earlier
    /// run of the program has left.
    bool HasTransfer() const { return HasTransferDialog() || m_unfinished; }
    void ShowTransfer();

    /// There is more in this drive than before.
    Event<const CloudDrive&> Sent;

private:
    /// Opens the window that `make` makes. `subject` says which files it is for.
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
