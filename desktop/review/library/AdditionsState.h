#pragma once

#include "base/Records.h"

namespace Quillmere {

class CatalogueFixture;
class LibraryWindow;

/// What the main window's file tells about the notice of new documents, where that is reviewed.
struct AdditionsState
{
    bool CatalogAdditionsNoticeVisible = false;
    bool CatalogAdditionsNoticeSubmitted = false;
    QString CatalogAdditionsMessage; // absent before the first notice, as the next two
    bool CatalogAdditionsSnapshot = false;
    int CatalogAdditionsNoticeQueryCount = 0;
    std::optional<int> CatalogAdditionsNoticeTotal;
    QString CatalogAdditionsCursor;
    QString CatalogAdditionsDay;
    bool CatalogAdditionsPinned = false;
    QString CatalogAdditionsRow; // absent elsewhere than in the list of new documents

    RECORD(AdditionsState, CatalogAdditionsNoticeVisible, CatalogAdditionsNoticeSubmitted, CatalogAdditionsMessage,
           CatalogAdditionsSnapshot, CatalogAdditionsNoticeQueryCount, OmitNull(CatalogAdditionsNoticeTotal),
           CatalogAdditionsCursor, CatalogAdditionsDay, CatalogAdditionsPinned, CatalogAdditionsRow)

    static AdditionsState Of(LibraryWindow& window, const CatalogueFixture& service);
};

}
