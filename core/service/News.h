#pragma once

#include "core/service/Documents.h"

namespace Quillmere {

/// News about a standard, from a source outside the library. Its dates are texts as that source words them.
struct StandardUpdate
{
    QString Url;
    QString Title;
    QString StandardNo;
    QString Status; // "现行", "即将实施", "被代替", "废止", …
    QString SourceDate;
    QString PublishedOn;
    QString EffectiveOn;
    QString Replaces;

    RECORD(StandardUpdate, Url, Title, StandardNo, Status, SourceDate, PublishedOn, EffectiveOn, Replaces)
};

struct StandardUpdatePage
{
    List<StandardUpdate> Items;
    int Total = 0; // over all pages
    int Page = 0;
    int PageSize = 0;
    QString SourceName;
    QString SourceUrl;
    QString LastSuccess; // when the service last reached the source
    QString LatestDate;  // of the newest entry
    bool Stale = false;

    RECORD(StandardUpdatePage, Items, Total, Page, PageSize, SourceName, SourceUrl, LastSuccess, LatestDate, Stale)
};

/// A page of the documents that came into the catalogue within a range. A cursor is the service's own text.
struct CatalogAdditionPage
{
    List<DocumentSummary> Items; // newest first
    int Total = 0;               // of the range, like the last four members
    int Page = 0;                // from 1
    int PageSize = 0;
    bool HasNext = false;
    QString Through; // cursor of the range's last addition
    QString After;   // cursor before the range's first addition
    std::optional<DateTime> FirstAt;
    std::optional<DateTime> LastAt;

    RECORD(CatalogAdditionPage, Items, Total, Page, PageSize, HasNext, Through, After, FirstAt, LastAt)
};

struct Announcement
{
    QString Id;
    int Revision = 0; // a new one is to be read again
    QString Kind;     // "normal", "important" or "update"
    QString Title;
    QString Body;
    DateTime StartsAt;
    DateTime EndsAt; // exclusive
    QString TargetVersion;

    RECORD(Announcement, Id, Revision, Kind, Title, Body, StartsAt, EndsAt, TargetVersion)
};

struct AnnouncementPage
{
    List<Announcement> Items;

    RECORD(AnnouncementPage, Items)
};

}
