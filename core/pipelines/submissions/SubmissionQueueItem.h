#pragma once

#include "core/service/CloudFiles.h"
#include "core/service/SubmissionRecords.h"

namespace Quillmere {

/// What this computer has found out about a PDF before it was submitted.
struct SubmissionPdfPrecheck
{
    qint64 SizeBytes = 0;
    QString Sha256;
    QString FilenameNumber; // the standard's number in the file's name

    /// Makes the precheck from a PDF's manifest; nothing for other files.
    static std::optional<SubmissionPdfPrecheck> FromValidatedManifest(const SubmissionManifest& manifest);

    RECORD(SubmissionPdfPrecheck, SizeBytes, Sha256, FilenameNumber)
};

/// A file that is waiting to be submitted to the library, is on its way, or was.
struct SubmissionQueueItem
{
    QUuid Id;
    QUuid BatchId; // the same for files that were added together
    QString Path;  // of a drive's file: where its local copy goes
    qint64 Size = 0;
    QString LastWriteUtc; // "2026-01-02T03:04:05.1234567Z"; that of the year 1 for a drive's file

    /// "queued", "running", "paused", "failed", "cancelled", "done" (the service has it) or "indexed" (the library had
    /// it already).
    QString State = "queued";
    QString Message = "等待提交"; // for the user
    qint64 Uploaded = 0;          // bytes that have come or gone
    QString Source = "";          // where the document comes from
    bool RightsConfirmed = false;
    QString SubmissionId;
    QString DocumentId; // in the library
    QString ServerStatus;
    std::optional<DateTime> ServerUpdatedAt; // when that status began
    QString Title;
    QString DocumentNo;
    std::optional<CloudFile> CloudSource;
    std::optional<SubmissionPdfPrecheck> PdfPrecheck;

    QString DisplayName() const;

    /// Whether nothing more will happen to the item here.
    bool IsFinished() const { return State == "done" || State == "indexed" || State == "cancelled"; }
    /// Whether the next run takes it.
    bool IsPending() const { return State == "queued" || State == "failed" || State == "paused"; }
    /// The id of the service's submission, once the service has the file. From then on, it is asked for the status.
    std::optional<QUuid> TrackedId() const;

    /// Whether the local file is still as it was when it was added.
    bool IsSourceUnchanged() const;

    /// Takes over what the service says of its submission, unless that is old. Returns whether anything has changed.
    bool SetServerStatus(const SubmissionStatusSnapshot& snapshot);

    RECORD(SubmissionQueueItem, Id, BatchId, Path, Size, LastWriteUtc, State, Message, Uploaded, Source,
           RightsConfirmed, SubmissionId, DocumentId, ServerStatus, ServerUpdatedAt, Title, DocumentNo, CloudSource,
           PdfPrecheck, Computed(&SubmissionQueueItem::DisplayName))
};

/// Makes an item for a file on this computer. Nothing when it can't be submitted.
std::optional<SubmissionQueueItem> MakeQueueItem(const QString& path);

/// Makes an item for a file in one of the user's drives, whose local copy goes to `copy`.
SubmissionQueueItem MakeQueueItem(const CloudFile& file, const QString& copy);

}
