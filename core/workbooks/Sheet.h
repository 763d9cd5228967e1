#pragma once

#include <QStringList>

#include <map>
#include <vector>

/// Excel files (.xlsx), as far as lists of texts need them.
namespace Quillmere {

/// The longest text of a cell, in UTF-16 units. What passes Excel's limit is cut, when written and when read.
constexpr qsizetype LongestCellText = 32'767;

/// A sheet to write. All its cells are texts, also those that users fill in.
struct SheetTable
{
    struct Columns
    {
        int Count;
        int Width; // in characters
    };

    QString Name;
    std::vector<Columns> Widths;
    std::vector<QStringList> Rows; // the first one has the headings
    bool HasFilter = false;        // and headings that stay visible
};

/// Makes the whole file. Characters that no Excel file can hold are left out.
QByteArray MakeWorkbook(const SheetTable& table);

struct CellPlace
{
    int Row = 0;    // from 1
    int Column = 0; // from 1; 0 when there is none

    auto operator<=>(const CellPlace&) const = default;
};

struct SheetRow
{
    int Number = 0;               // from 1; 0 when it isn't told
    std::map<int, QString> Texts; // of the cells that aren't blank, by column; without white space around
    bool HasFormula = false;
};

/// A sheet as it was read. Numbers, dates and results of formulas are what the file has for them.
struct Sheet
{
    std::vector<SheetRow> Rows;
    std::map<CellPlace, QString> Links; // where a click on the cell leads
};

/// Reads the first sheet of a file that anybody may have made. Whatever is wrong with its content is told to the user.
Sheet ReadWorkbook(const QString& path, int mostRows);

}
