#pragma once

#include <QString>

#include <map>

namespace Quillmere {

constexpr auto SheetNamespace = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
constexpr auto LinkNamespace = "http://schemas.openxmlformats.org/officeDocument/2006/relationships"; // of the ids

/// What an Excel file holds of its first sheet.
struct WorkbookParts
{
    QByteArray Sheet;
    QByteArray SharedTexts;                 // that its cells name by their numbers
    std::map<QString, QString> LinkTargets; // by their ids
};

WorkbookParts OpenWorkbook(const QByteArray& file);

}
