#pragma once

#include "base/Records.h"

namespace Quillmere {

class FileNameCell;
class LocalFilesReview;
class LocalLibraryView;

struct LocalRowState
{
    int Index = 0;
    QString Name;
    QString Path;
    bool Directory = false;
    bool Available = false;
    std::optional<DateTime> OpenedUtc; // only in the list of files opened last
    QString Icon;
    QString Suffix;
    bool Selected = false;

    RECORD(LocalRowState, Index, Name, Path, Directory, Available, OmitNull(OpenedUtc), Icon, Suffix, Selected)
};
struct LocalRootState
{
    QString Path;
    double X = 0;
    double Y = 0;

    RECORD(LocalRootState, Path, X, Y)
};
struct BreadcrumbState
{
    QString Kind; // "button", "separator" or "label"
    QString Name;
    bool Enabled = false;
    double X = 0;
    double Y = 0;
    double Right = 0;

    RECORD(BreadcrumbState, Kind, Name, Enabled, X, Y, Right)
};
struct LocalTableState
{
    double TableX = 0;
    double TableY = 0;
    double TableWidth = 0;
    double TableHeight = 0;

    RECORD(LocalTableState, TableX, TableY, TableWidth, TableHeight)
};
/// The cells that show a file's name.
struct NameCellsState
{
    int NameStemLimit = 0; // the widest name
    int NameCellsTracked = 0;
    int NameCellsCreated = 0;
    int NameCellsAlive = 0;
    int NameCellsAttached = 0;

    RECORD(NameCellsState, NameStemLimit, NameCellsTracked, NameCellsCreated, NameCellsAlive, NameCellsAttached)
};

/// What the main window's file tells about the user's own files. Nothing but the defaults when their record can't be
/// read.
struct LocalFilesState
{
    double MenuX = 0;
    double MenuY = 0;
    QString Folder; // absent when none is open
    QString Query;
    int Scope = 0;
    int Count = 0;
    bool Busy = false;
    QString Message;
    int SelectedCount = 0;
    std::optional<LocalTableState> Table = LocalTableState();
    std::optional<NameCellsState> NameCells = NameCellsState();
    bool Loading = false;
    int LoadRevision = 0;
    double Scroll = 0;
    int RowHeight = 40;
    int HeaderHeight = 32;
    bool TableFocused = false;
    int SortColumn = 0;
    QString SortDirection;
    List<QString> Columns = List<QString>::Empty();
    List<LocalRowState> Rows = List<LocalRowState>::Empty();
    List<QString> SelectedNames = List<QString>::Empty();
    List<LocalRootState> Roots = List<LocalRootState>::Empty();
    List<QString> Breadcrumbs = List<QString>::Empty();
    double BreadcrumbRight = 0;
    List<BreadcrumbState> BreadcrumbParts = List<BreadcrumbState>::Empty();

    RECORD(LocalFilesState, MenuX, MenuY, Folder, Query, Scope, Count, Busy, Message, SelectedCount, Inline(Table),
           Inline(NameCells), Loading, LoadRevision, Scroll, RowHeight, HeaderHeight, TableFocused, SortColumn,
           SortDirection, Columns, Rows, SelectedNames, Roots, Breadcrumbs, BreadcrumbRight, BreadcrumbParts)

    static LocalFilesState Of(LocalLibraryView& files, LocalFilesReview& review, bool isBusy);
};

/// The width of the widest name in a list of files, without its extension.
int WidestName(const std::vector<const FileNameCell*>& cells);

}
