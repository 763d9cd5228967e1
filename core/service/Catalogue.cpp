/*
 * Reads the library's documents and the user's favourites through the request frame. Both kinds of
 * search run through one helper, which takes the actual request as a callable, so that they treat
 * a refused status filter alike. The other methods put the document's GUID into the path and
 * return the service's answer.
 */
#include "core/service/Catalogue.h"

#include "base/Text.h"
#include "core/service/SearchQuery.h"

namespace Quillmere {

namespace {

/// Sends a search. Services that don't know the status "upcoming" yet refuse it; the user is told so.
template <class Send>
DocumentPage SearchDocuments(const SearchQuery& query, Send send)
{
    try {
        return send(query.ToQueryString());
    } catch (const LibraryException& error) {
        const bool isArgument = error.Code == "INVALID_ARGUMENT" || error.Code == "HTTP_422";
        // Only a 422 to a query for "upcoming" is reworded. The same refusal of another status, or
        // a lost connection, goes on unchanged.
        if (error.ResponseStatus != 422 || !isArgument || query.Status != "upcoming")
            throw;
        LibraryException unavailable("UPCOMING_FILTER_UNAVAILABLE",
                                     "当前服务暂不支持“即将实施”筛选。可切换到“全部状态”继续查看。");
        // The request's id and status move to the new exception, so it can still be traced to the
        // service's answer.
        unavailable.RequestId = error.RequestId;
        unavailable.ResponseStatus = error.ResponseStatus;
        throw unavailable;
    }
}

}

DocumentPage Catalogue::Search(const SearchQuery& query, std::stop_token stop) const
{
    return SearchDocuments(query, [&](const QString& parameters) {
        return m_frame.Get<DocumentPage>("api/v1/documents?" + parameters, stop);
    });
}

DocumentPage Catalogue::Favorites(const QString& session, const SearchQuery& query, std::stop_token stop) const
{
    return SearchDocuments(query, [&](const QString& parameters) {
        return m_frame.AuthRequest<DocumentPage>("GET", "api/v1/me/favorites?" + parameters, session, stop);
    });
}

DocumentDetail Catalogue::Detail(const QUuid& documentId, std::stop_token stop) const
{
    return m_frame.Get<DocumentDetail>("api/v1/documents/" + GuidText(documentId), stop);
}

FavoriteState Catalogue::Favorite(const QString& session, const QUuid& documentId, std::stop_token stop) const
{
    return m_frame.AuthRequest<FavoriteState>("GET", "api/v1/me/favorites/" + GuidText(documentId), session, stop);
}

FavoriteState Catalogue::SetFavorite(const QString& session, const QUuid& documentId, bool isFavorite,
                                     std::stop_token stop) const
{
    // One path serves both directions: PUT adds the favourite and DELETE removes it.
    return m_frame.AuthRequest<FavoriteState>(isFavorite ? "PUT" : "DELETE",
                                              "api/v1/me/favorites/" + GuidText(documentId), session, stop);
}

}
