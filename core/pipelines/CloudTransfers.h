#pragma once

#include "base/Records.h"
#include "core/drives/Drive.h"
#include "core/pipelines/TransferCache.h"
#include "core/pipelines/TransferCoupons.h"
#include "core/service/Patience.h"

namespace Quillmere {

struct CloudTransferPlan;

/// How far a transfer is.
struct CloudTransferProgress
{
    QString Phase;     // in Chinese
    QString Filename;  // in the target drive
    int Completed = 0; // in files, like the next one
    int Files = 0;
    qint64 Bytes = 0; // those of completed files
    qint64 Total = 0;
    int ItemIndex = 0;
    qint64 PhaseBytes = 0; // of the file on its way, like the next one; both are 0 where none is
    qint64 PhaseTotal = 0;

    RECORD(CloudTransferProgress, Phase, Filename, Completed, Files, Bytes, Total, ItemIndex, PhaseBytes, PhaseTotal)
};

/// What a transfer tells and asks, all on its own thread.
struct CloudTransferOptions
{
    std::function<void(const CloudTransferProgress&)> Progress = {};
    ConfirmCoupons Confirm = {}; // without it, only free transfers take place
    FreeSpaceProbe FreeSpace = Quillmere::FreeSpace;
    Quillmere::Patience Patience = {}; // with lost connections
};

/// The calls that transfers are made of.
struct TransferServices
{
    const RequestFrame& Requests;
    DriveChoice DriveOf;
    const Clock& Time;
};

/// Copies files and folders from one of the user's drives into the other, through a folder on this computer.
class CloudTransfers
{
public:
    explicit CloudTransfers(const TransferServices& services) : m_services(services) {}

    /// Lists all that a transfer of this file or folder copies: at most 10,000 items, in 64 levels below it.
    CloudTransferPlan PlanCloudTransfer(const CurrentSession& session, const CloudFile& root,
                                        std::stop_token stop) const;
    /// The same with patience for each request, of which a large folder takes many. `tell` gets what the user can read
    /// while it waits, and an empty text before each request.
    CloudTransferPlan PlanCloudTransfer(const CurrentSession& session, const CloudFile& root, Patience patience,
                                        const std::function<void(const QString& wait)>& tell,
                                        std::stop_token stop) const;

    /// Runs the transfer whose journal lies in the folder, from its beginning or from where it ended. The folder is the
    /// transfer's own, and gone when all is done. After a failure it keeps what the next run can use; to give the
    /// transfer up, call `SettleTransfer` and `DeleteTransferTask`.
    ///
    /// The journal belongs to the run until it returns, and tells then how things stand.
    void TransferCloud(const CurrentSession& session, CloudTransferJournal& journal, const QString& folder,
                       const CloudTransferOptions& options, std::stop_token stop) const;

    /// Checks whether the transfer's last write into the Quark drive, whose outcome was uncertain, is done by now, and
    /// notes that in the journal. When that completes the transfer, settles its coupon, deletes its folder and returns
    /// true.
    bool ReconcileQuarkTransfer(const CurrentSession& session, CloudTransferJournal& journal, const QString& folder,
                                std::stop_token stop) const;

    /// Leaves no coupon reserved for a transfer that nobody continues. Throws when the service can't be asked.
    void SettleTransfer(const CurrentSession& session, CloudTransferJournal& journal, const QString& folder,
                        std::stop_token stop) const;

private:
    const TransferServices m_services;
};

}
