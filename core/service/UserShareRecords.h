#pragma once

#include "base/Records.h"

namespace Quillmere {

/// A share link in the public catalogue that users contribute to.
struct UserShareItem
{
    QString Id; // a GUID
    QString Name;
    QString Number;
    QString Provider; // "baidu" or "quark"
    QString Link;
    QString Code; // may be empty
    QString Sharer;
    QString SharedOn;
    QString ReviewStatus; // "rejected" when it was withdrawn
    QString Availability; // "accessible", "unchecked", "code_required" or "expired"
    bool IsMine = false;
    QString CheckedOn = "";
    QString VerificationNote = "";

    RECORD(UserShareItem, Id, Name, Number, Provider, Link, Code, Sharer, SharedOn, ReviewStatus, Availability, IsMine,
           CheckedOn, VerificationNote)
};

struct UserSharePage
{
    List<UserShareItem> Items;
    int Total = 0; // over all pages
    int Page = 0;  // from 1
    int PageSize = 0;

    RECORD(UserSharePage, Items, Total, Page, PageSize)
};

/// A link to contribute.
struct UserShareInput
{
    QString Name;
    QString Number;
    QString Link;
    QString Code;

    RECORD(UserShareInput, Name, Number, Link, Code)
};

struct UserShareImport
{
    QUuid RequestId; // the same when the rows are sent again
    List<UserShareInput> Rows;

    RECORD(UserShareImport, RequestId, Rows)
};

/// How many of the rows had which outcome.
struct UserShareImportResult
{
    QString BatchId;
    int Inserted = 0;
    int Duplicate = 0;
    int Invalid = 0;
    int Total = 0;
    int Updated = 0;

    RECORD(UserShareImportResult, BatchId, Inserted, Duplicate, Invalid, Total, Updated)
};

/// Tells the service that a link is broken.
struct UserShareReport
{
    QString Reason;
    QString Description = "";

    RECORD(UserShareReport, Reason, Description)
};

struct UserShareReportResult
{
    QString Status;

    RECORD(UserShareReportResult, Status)
};

}
