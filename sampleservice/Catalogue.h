#pragma once

#include "core/service/Documents.h"
#include "core/service/SearchQuery.h"
#include "sampleservice/Content.h"

#include <QHash>

#include <chrono>
#include <map>

namespace Quillmere::Sample {

struct CatalogueOptions
{
    int DocumentCount = 300;   // at first
    int LaterCount = 36;       // that are added while the service runs, one every ten minutes
    qint64 LargeFileBytes = 0; // of the third document, whose file is then no PDF; for measurements
};

/// Invented standards with real files. The same in every run, but for the dates that count from today.
class Catalogue
{
public:
    Catalogue(const CatalogueOptions& options, const DateTime& now);

    /// Finds documents; with `favorites` only those, and since when each is one. An unknown sort key finds nothing.
    std::optional<DocumentPage> Search(const SearchQuery& query, const DateTime& now,
                                       const std::map<QString, DateTime>* favorites = nullptr) const;

    /// Null when there is none.
    const DocumentDetail* Find(const QUuid& documentId) const;
    const DocumentDetail* FindByVersion(const QUuid& versionId) const;

    /// The documents that are there by now, sorted by one of their times.
    template <class Time>
    std::vector<DocumentSummary> NewestFirst(Time DocumentSummary::* time, const DateTime& now) const
    {
        std::vector<DocumentSummary> documents(m_documents.begin(), m_documents.end());
        std::erase_if(documents, [&](const DocumentSummary& document) { return document.AddedAt > now; });
        std::ranges::sort(documents, std::greater(), time);
        return documents;
    }

    Content File(const DocumentDetail& document) const;
    /// How long its file server waits before each 8 KiB.
    std::chrono::milliseconds Pace(const DocumentDetail& document) const;

    /// All documents; those that are still to be added stand at the end. The first one's file takes six seconds to
    /// come, the second one costs a coupon, and a share link to the 41st takes half a minute.
    const std::vector<DocumentDetail>& Documents() const { return m_documents; }

private:
    const CatalogueOptions m_options;
    std::vector<DocumentDetail> m_documents;
    QHash<QUuid, int> m_positions; // of documents and of their versions
};

}
