#pragma once

#include "core/service/Documents.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

struct SearchQuery;

/// The library's documents: searches, the details of one, and the user's favourites.
class Catalogue
{
public:
    explicit Catalogue(const RequestFrame& frame) : m_frame(frame) {}

    DocumentPage Search(const SearchQuery& query, std::stop_token stop) const;
    DocumentPage Favorites(const QString& session, const SearchQuery& query, std::stop_token stop) const;
    DocumentDetail Detail(const QUuid& documentId, std::stop_token stop) const;
    FavoriteState Favorite(const QString& session, const QUuid& documentId, std::stop_token stop) const;
    /// Returns the state after the change.
    FavoriteState SetFavorite(const QString& session, const QUuid& documentId, bool isFavorite,
                              std::stop_token stop) const;

private:
    const RequestFrame& m_frame;
};

}
