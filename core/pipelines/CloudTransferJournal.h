#pragma once

#include "base/Clock.h"
#include "core/drives/CloudTransferPlan.h"

namespace Quillmere {

/// How one item of a transfer stands, with the journal's own names.
struct TransferStep
{
    int Version = 0; // of the `task.json` that it belongs to
    int Index = 0;
    QString Name;
    QString Folder;
    bool IsOpen = false;
    bool IsCompleted = false;
    QString CachedSha256;

    RECORD(TransferStep, Version, Index, Name, Folder, IsOpen, IsCompleted, CachedSha256)
};

/// All that a transfer between the drives must remember, so that it goes on after a failure or a restart without a
/// second copy or coupon. It lies in the transfer's folder as `task.json`. As that file grows with the plan, a run adds
/// what it does with each item to `task.steps` instead, one line of JSON after another.
///
/// Numbers of items are indexes in the plan. While a run works on the journal, it is the run's alone.
struct CloudTransferJournal
{
    QString Id = QUuid::createUuid().toString(QUuid::Id128); // also the request id of its reservation
    QString Owner = "";                                      // the user's id
    QString Target = "";                                     // the folder in the other drive: "root" or a GUID
    QString CouponOperationId;                               // of the reservation; absent while there is none
    int CouponGeneration = 0;                                // counts the reservations; 0 before the first
    QString CouponSource = "";
    QString CouponStatus = "";
    QString OriginalTaskId = ""; // `Id`, once there was a reservation
    std::map<int, QString> WriteRequests;
    std::optional<CloudTransferPlan> Plan = CloudTransferPlan();
    std::map<int, QString> Parents; // what has become of each folder in the target drive; -1 is `Target`
    std::set<int> Completed;
    std::map<int, QString> Names; // chosen in the target drive, because others may be taken
    QString CurrentPhase = "";    // in Chinese
    int CurrentIndex = -1;
    QString LastErrorCode = ""; // of a refusal, else the same as the next
    QString LastErrorType = "";
    int CachedIndex = -1; // the file that the cache holds completely
    QString CachedSha256 = "";
    DateTime Updated = SystemClock.Now();

    /// The item that may be in the target drive or not: the answer to its last write is missing. As long as there is
    /// one, the reservation stays, and the write is repeated under the same request id.
    int OpenWrite = -1;
    /// Set while the answer to a request for a reservation is missing: whether that may cost coupons.
    std::optional<bool> Reserving;
    int Version = 0; // grows with each `Save`
    /// Items deleted or replaced in the source drive before they were copied: the transfer is complete without them.
    std::set<int> Missing;

    RECORD(CloudTransferJournal, LocalDefault(Id), Owner, Target, CouponOperationId, CouponGeneration, CouponSource,
           CouponStatus, OriginalTaskId, WriteRequests, Plan, Parents, Completed, Names, CurrentPhase, CurrentIndex,
           LastErrorCode, LastErrorType, CachedIndex, CachedSha256, Updated, OpenWrite, Reserving, Version, Missing)

    /// The folder must exist.
    void Save(const QString& folder);
    /// Reads the journal, with the steps since it was saved. Makes the folder if it is missing, and throws when it
    /// holds no transfer's journal.
    static CloudTransferJournal Load(const QString& folder);

    bool IsOpen(int index) const { return !Completed.contains(index) && !Missing.contains(index); }
    bool IsComplete() const { return Completed.size() + Missing.size() == Plan->Items.size(); }
    const CloudFile& File(int index) const { return *Plan->Items[size_t(index)].File; }
    /// The request id under which the item is written to the target drive.
    QString WriteRequest(int index) const;
    /// The room that the transfer still needs on the disk when it begins or goes on.
    qint64 MissingSpace(const QString& folder) const;

    void Complete(int index);
    /// Finds out what is missing in a new list of the source.
    void TakeSource(const CloudTransferPlan& source);
    /// Forgets a write that the drive has refused for good: the next one is another, under a name that is free then.
    void ForgetWrite(int index);
    /// Gives all writes that are neither done nor open new request ids, as a later reservation demands.
    void RenewWrites();

    TransferStep Step(int index) const;
    void Take(const TransferStep& step);
};

}
