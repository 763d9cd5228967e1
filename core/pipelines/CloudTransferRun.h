#pragma once

#include "core/pipelines/CloudTransferJournal.h"
#include "core/pipelines/CloudTransfers.h"
#include "core/pipelines/TargetNames.h"
#include "platform/FileLock.h"

namespace Quillmere {

/// Checks in the Quark drive whether the item's last write is done, and enters that in the journal.
bool ReconcileWrite(const RequestFrame& frame, const QString& session, CloudTransferJournal& journal, int index,
                    std::stop_token stop);

/// One run of a transfer, see `CloudTransfers::TransferCloud`.
class CloudTransferRun
{
public:
    /// The folder must exist. A second run there is refused.
    CloudTransferRun(const TransferServices& services, const CurrentSession& session, CloudTransferJournal& journal,
                     const QString& folder, const CloudTransferOptions& options, std::stop_token stop);

    void Run();

private:
    void Insist(const std::function<void()>& step);
    void LookForSource();
    void CopyItem(int index);
    void MakeFolder();
    void CopyFile();
    bool HasContent();
    void VerifyTransferSource() const;
    void Download();
    void Upload();

    using Expect = std::function<void(Arrival)>;
    void Write(const std::function<void(const Expect&)>& send);
    void Complete();
    void Note();
    void Fail(const Exception& failure);

    void MarkPhase(const QString& phase);
    void Report(const QString& phase, qint64 bytes = 0, qint64 total = 0) const;
    std::function<void(qint64)> ReportBytes(const QString& phase, qint64 before = 0);

    const CloudFile& File() const { return m_journal.File(m_journal.CurrentIndex); }
    const QString& Name() const { return m_journal.Names.at(m_journal.CurrentIndex); }
    const QString& Parent() const;

    const TransferServices m_services;
    const CurrentSession m_session;
    CloudTransferJournal& m_journal;
    const QString m_folder;
    const QString m_content; // the file on its way
    const CloudTransferOptions m_options;
    const std::stop_token m_stop;
    const Drive& m_source;
    const Drive& m_target;
    TransferCoupons m_coupons;
    TargetNames m_names;
    FileLock m_steps;
    CloudTransferProgress m_progress;
    Patience m_patience;
};

}
