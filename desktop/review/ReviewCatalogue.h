#pragma once

#include "base/Clock.h"
#include "core/service/News.h"
#include "core/service/SearchQuery.h"

namespace Quillmere {

/// The 65 documents on which the main window's screens are reviewed. They are made to try its layout, selection,
/// loading, errors and pages, and stay as they are: recorded reviews compare with them.
class ReviewCatalogue
{
public:
    explicit ReviewCatalogue(const Clock& clock = SystemClock);

    const std::vector<DocumentDetail>& Documents() const { return m_documents; }

    /// The text "UIOFFLINE" is `ErrorKind::Network`.
    DocumentPage Search(const SearchQuery& query) const;

    CatalogAdditionPage Additions(int page, int pageSize) const;

    /// Takes a moment, the first document a longer one; the third is `ErrorKind::Network`.
    const DocumentDetail& Detail(const QUuid& id, std::stop_token stop) const;

private:
    const Clock& m_clock;
    const DateTime m_loadedAt;
    const std::vector<DocumentDetail> m_documents;
};

}
