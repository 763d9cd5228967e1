#pragma once

#include "desktop/review/UiReviewProbe.h"

namespace Quillmere {

class CatalogueWorkspace;
class SearchController;

// What the main window's file tells about the library and its documents.

struct ResultsState
{
    QString Selected; // the document's id; absent without one
    int Row = -1;
    int Page = 1;
    int Total = 0;
    int LoadedCount = 0;
    bool HasMore = false;
    bool LoadingMore = false;
    bool MoreFailed = false;

    RECORD(ResultsState, Selected, Row, Page, Total, LoadedCount, HasMore, LoadingMore, MoreFailed)

    static ResultsState Of(const SearchController& results);
};

struct CatalogTabState
{
    QString Title;
    double X = 0;
    double Y = 0;

    RECORD(CatalogTabState, Title, X, Y)

    static List<CatalogTabState> Of(CatalogueWorkspace& library);
};

struct TableState
{
    double TableX = 0;
    double TableY = 0;
    double TableHeight = 0;
    double TableWidth = 0;
    double TableHeaderHeight = 0;

    RECORD(TableState, TableX, TableY, TableHeight, TableWidth, TableHeaderHeight)

    static TableState Of(const QWidget& window);
};

struct UpdatedFilterState
{
    double X = 0;
    double Y = 0;
    double Width = 0;
    double Height = 0;
    int SelectedIndex = 0;
    bool IsOpen = false;
    bool HasTooltip = false;

    RECORD(UpdatedFilterState, X, Y, Width, Height, SelectedIndex, IsOpen, HasTooltip)
};
/// The list of all documents. Only in the review of the workspace, while it shows that.
struct AllDocumentsState
{
    QString RowDownloadTooltip; // of the first button that reacts; absent when none does
    std::optional<UpdatedFilterState> UpdatedFilter;

    RECORD(AllDocumentsState, RowDownloadTooltip, UpdatedFilter)

    static AllDocumentsState Of(const QWidget& window);
};

/// A row of the library's list. Only on the real service.
struct CatalogRowState
{
    int TitleLength = 0;
    bool Available = false;
    bool NumberMissing = false;
    QString Status;

    RECORD(CatalogRowState, TitleLength, Available, NumberMissing, Status)

    static List<CatalogRowState> Of(const SearchController& results);
};

}
