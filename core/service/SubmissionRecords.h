#pragma once

#include "base/Records.h"

namespace Quillmere {

/// How a user describes a file that they submit to the library.
struct SubmissionManifest
{
    QUuid ClientKey; // the same for the same file with the same details
    QString Filename;
    QString Title;
    QString Source;
    QString Description;
    QString DocumentNo;
    qint64 SizeBytes = 0;
    QString Sha256;       // lower-case hexadecimal digits, like the next one
    List<QString> Blocks; // the MD5 of each 4 MiB
    std::optional<QUuid> BatchId;
    bool RightsConfirmed = false;
    QString RightsVersion; // of the statement that the user confirmed: "v1"

    RECORD(SubmissionManifest, ClientKey, Filename, Title, Source, Description, DocumentNo, SizeBytes, Sha256, Blocks,
           BatchId, RightsConfirmed, RightsVersion)
};

/// The service's record of a submitted file.
struct SubmissionRecord
{
    QString Id;
    QString Owner;
    QString Status; // see `SubmissionDisplay`
    std::optional<SubmissionManifest> Manifest;
    DateTime CreatedAt;
    DateTime UpdatedAt;
    QString Reviewer;
    QString Reason;     // the reviewer's note
    QString DocumentId; // the library document that it became or duplicates
    QString DedupNote;
    QString RewardStatus = "none"; // or "credited"; anything else is still being processed
    int RewardCount = 0;           // coupons
    std::optional<double> RewardedAt;

    RECORD(SubmissionRecord, Id, Owner, Status, Manifest, CreatedAt, UpdatedAt, Reviewer, Reason, DocumentId, DedupNote,
           RewardStatus, RewardCount, RewardedAt)
};

struct SubmissionPage
{
    List<SubmissionRecord> Items;
    int Total = 0; // over all pages
    int Page = 0;  // from 1

    RECORD(SubmissionPage, Items, Total, Page)
};

struct SubmissionStatusSnapshot
{
    QString Id;
    QString Status;
    DateTime UpdatedAt; // an older snapshot than the last one is void
    QString DocumentId;

    RECORD(SubmissionStatusSnapshot, Id, Status, UpdatedAt, DocumentId)
};

struct SubmissionStatusPage
{
    List<SubmissionStatusSnapshot> Items;

    RECORD(SubmissionStatusPage, Items)
};

/// Lies beside the local copy of a drive file that is being submitted.
struct CloudSubmissionCheckpoint
{
    QString Fingerprint; // of the version that was copied
    std::optional<SubmissionManifest> Manifest;

    RECORD(CloudSubmissionCheckpoint, Fingerprint, Manifest)
};

/// What the service thinks of a manifest before anything is uploaded.
struct SubmissionPreflight
{
    QString Decision; // "new", "review", "resume" (`Submission`) or "indexed" (`DocumentId` has the content already)
    QString Message;
    QString DocumentId;
    std::optional<SubmissionRecord> Submission;

    RECORD(SubmissionPreflight, Decision, Message, DocumentId, Submission)
};

struct SubmissionPrepare
{
    QString PublicKey; // PEM, made for this upload alone

    RECORD(SubmissionPrepare, PublicKey)
};

/// A sealed `SubmissionDescriptor`. All members are Base64.
struct UploadEnvelope
{
    QString Key;        // RSA-OAEP with SHA-256
    QString Nonce;      // 12 bytes
    QString Ciphertext; // AES-GCM, its tag at the end

    RECORD(UploadEnvelope, Key, Nonce, Ciphertext)
};

struct SubmissionTicket
{
    QString Id; // of the submission
    std::optional<UploadEnvelope> Envelope;

    RECORD(SubmissionTicket, Id, Envelope)
};

/// Where and how the parts of a file are uploaded.
struct SubmissionDescriptor
{
    QString Host; // origin of the file server
    QString Path;
    QString UploadId;
    QString AccessToken;
    List<int> MissingParts; // numbers of the manifest's `Blocks`

    RECORD(SubmissionDescriptor, Host, Path, UploadId, Secret(AccessToken), MissingParts)
};

/// The file server's answer to one part.
struct UploadPartResult
{
    int Errno = 0; // 0 when it is stored
    QString Md5;

    RECORD(UploadPartResult, Errno, Md5)
};

}
