#pragma once

#include "base/Records.h"

namespace Quillmere {

/// One stored file of a document.
struct FileVersion
{
    QUuid Id;
    QString VersionLabel;
    QString Filename;
    QString Extension;
    QString MimeType;
    qint64 SizeBytes = 0;
    QString Sha256; // 64 hexadecimal digits, either case
    bool IsPrimary = false;

    RECORD(FileVersion, Id, VersionLabel, Filename, Extension, MimeType, SizeBytes, Sha256, IsPrimary)
};

struct FileSummary
{
    QString Extension;
    qint64 SizeBytes = 0;

    RECORD(FileSummary, Extension, SizeBytes)
};

/// One row of a search or of the favourites.
struct DocumentSummary
{
    QUuid Id;
    QString Title;
    QString DocumentNo;
    int IndustryId = 0;
    QString Industry;
    int CategoryId = 0;
    QString Category;
    QString DocumentStatus;  // "current", "upcoming", "superseded", "withdrawn", "not_applicable" or "unknown"
    QString IngestionStatus; // "ingested", or "pending_ingest" as long as the library holds no verified file
    List<QString> ReplacedBy;
    List<QString> Replaces;
    std::optional<FileSummary> PrimaryFile;
    QString IssuedOn; // dates as the service words them
    QString EffectiveOn;
    DateTime UpdatedAt;
    std::optional<DateTime> AddedAt;
    QString DownloadAccess;
    bool IsAvailable = true;
    std::optional<DateTime> FavoritedAt;

    RECORD(DocumentSummary, Id, Title, DocumentNo, IndustryId, Industry, CategoryId, Category, DocumentStatus,
           IngestionStatus, ReplacedBy, Replaces, PrimaryFile, IssuedOn, EffectiveOn, UpdatedAt, AddedAt,
           DownloadAccess, IsAvailable, FavoritedAt)
};

struct DocumentDetail : DocumentSummary
{
    QString Description;
    QString Publisher;
    List<QString> Tags;
    QString Source;
    QString VerificationNote;
    List<FileVersion> Versions;

    /// The version to download or share. Null when there is none.
    const FileVersion* PrimaryVersion() const;

    RECORD_EXTENDING(DocumentDetail, DocumentSummary, Description, Publisher, Tags, Source, VerificationNote, Versions)
};

/// A document that the program makes itself, with the values that it then has.
DocumentDetail NewDocument();

struct DocumentPage
{
    List<DocumentSummary> Items;
    int Page = 0; // from 1
    int PageSize = 0;
    int Total = 0; // over all pages

    RECORD(DocumentPage, Items, Page, PageSize, Total)
};

struct FavoriteState
{
    bool IsFavorite = false;

    RECORD(FavoriteState, IsFavorite)
};

}
