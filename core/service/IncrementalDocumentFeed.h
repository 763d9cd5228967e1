#pragma once

#include "base/RequestGate.h"
#include "core/service/Documents.h"
#include "core/service/SearchQuery.h"

#include <QSet>

#include <exception>

namespace Quillmere {

/// Turns the pages of a query into one growing list without repetitions. It knows which page comes next and which of
/// its documents are new; fetching a page and keeping the list is its owner's work. For one thread.
class IncrementalDocumentFeed
{
public:
    /// A page to fetch.
    struct PageRequest
    {
        SearchQuery Query;
        RequestGate::Request Request;
    };

    /// Starts anew. What is still being fetched is cancelled, and dropped when it arrives all the same.
    void Reset(const SearchQuery& query);
    void Clear();

    /// The next page to fetch. Nothing while one is being fetched, or none is left. Else `Take` or `Fail` must follow.
    std::optional<PageRequest> NextPage();
    /// Returns the documents that the list lacks; nothing when the page wasn't taken in.
    std::optional<std::vector<DocumentSummary>> Take(const PageRequest& request, const DocumentPage& page);
    /// Notes that the page didn't come: it is the next one again.
    void Fail(const PageRequest& request, std::exception_ptr error);

    int Page() const { return m_page; } // the last one taken in
    int Total() const { return m_total; }
    bool IsLoading() const { return m_isLoading; }
    bool HasMore() const { return m_hasMore; }
    std::exception_ptr Error() const { return m_error; } // of the last page

private:
    RequestGate m_gate;
    RequestGate::Request m_request; // the same for all pages of a query
    SearchQuery m_query;

    QSet<QUuid> m_ids;
    int m_page = 0;
    int m_total = 0;
    bool m_isLoading = false;
    bool m_hasMore = false;
    std::exception_ptr m_error;
};

}
