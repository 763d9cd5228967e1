/*
 * Hands out one page request at a time and filters what comes back against the ids seen so far.
 * Reset or Clear begins a new generation in the gate, and Take and Fail ignore requests of an
 * earlier one. The page number moves on in Take alone, so a failed page is asked for again.
 */
#include "core/service/IncrementalDocumentFeed.h"

#include "base/Errors.h"

#include <algorithm>

namespace Quillmere {

void IncrementalDocumentFeed::Reset(const SearchQuery& query)
{
    Clear();
    m_query = query;
    m_query.PageSize = std::clamp(query.PageSize, 1, 100);
    m_hasMore = true;
}

void IncrementalDocumentFeed::Clear()
{
    m_request = m_gate.Begin();
    m_ids.clear();
    m_page = m_total = 0;
    m_isLoading = m_hasMore = false;
    m_error = nullptr;
}

std::optional<IncrementalDocumentFeed::PageRequest> IncrementalDocumentFeed::NextPage()
{
    if (m_isLoading || !m_hasMore)
        return {};
    m_isLoading = true;
    m_error = nullptr;
    m_query.Page = m_page + 1;
    return PageRequest{m_query, m_request};
}

std::optional<std::vector<DocumentSummary>> IncrementalDocumentFeed::Take(const PageRequest& request,
                                                                          const DocumentPage& page)
{
    if (!m_gate.IsCurrent(request.Request.Generation))
        return {};
    if (page.Items.IsAbsent()) {
        // Fail also ends the loading state, without which NextPage would return nothing from then
        // on.
        Fail(request, std::make_exception_ptr(Exception(ErrorKind::InvalidData, "A page without documents")));
        return {};
    }
    std::vector<DocumentSummary> added;
    for (const DocumentSummary& document : page.Items) {
        if (m_ids.contains(document.Id))
            continue;
        m_ids.insert(document.Id);
        added.push_back(document);
    }
    m_page = request.Query.Page;
    m_total = page.Total;
    // With 20 per page and a total of 45, page 2 leaves more (40 < 45) and page 3 doesn't (60). An
    // empty page ends the list whatever the total says, or the owner could go on fetching forever.
    // The product is 64 bits wide so that it can't overflow.
    m_hasMore = !page.Items.IsEmpty() && qint64(m_page) * m_query.PageSize < m_total;
    m_isLoading = false;
    return added;
}

void IncrementalDocumentFeed::Fail(const PageRequest& request, std::exception_ptr error)
{
    if (!m_gate.IsCurrent(request.Request.Generation))
        return;
    m_error = std::move(error);
    m_isLoading = false;
}

}
