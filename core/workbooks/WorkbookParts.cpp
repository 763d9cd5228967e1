/*
 * Takes from an Excel file the parts that its first sheet needs. `OpenWorkbook` follows the ids:
 * the workbook names the sheet's relationship, this gives the sheet's path, and the path tells
 * where the targets of its links are. The workbook, its relationships and the sheet are required;
 * shared texts and link targets may be absent.
 */
#include "core/workbooks/WorkbookParts.h"

#include "base/Zip.h"
#include "core/workbooks/PartReader.h"

#include <algorithm>

namespace Quillmere {

namespace {

constexpr ZipLimits Limits{.Files = 256, .Bytes = 40 * 1024 * 1024};

QByteArray Require(ZipReader& file, const QString& name, const QString& message)
{
    if (auto part = file.Read(name))
        return std::move(*part);
    throw Exception::ForUser(ErrorKind::InvalidData, message);
}

/// How one part of the file names another, or an address outside.
struct Relationship
{
    QString Id;
    QString Target;
    QString TargetMode;
};

std::vector<Relationship> ReadRelationships(const QByteArray& xml)
{
    std::vector<Relationship> relationships;
    PartReader part(xml, "http://schemas.openxmlformats.org/package/2006/relationships");
    while (part.Next()) {
        if (part.Is("Relationship"))
            relationships.push_back({part.Attribute("Id"), part.Attribute("Target"), part.Attribute("TargetMode")});
    }
    return relationships;
}

QString FirstSheetId(const QByteArray& workbook)
{
    // The first in the order of the workbook, whatever the name of its part.
    for (PartReader part(workbook, SheetNamespace); part.Next();) {
        if (part.Is("sheet"))
            return part.Attribute("id", LinkNamespace);
    }
    return {};
}

QString FirstSheetPath(ZipReader& file)
{
    const QString id = FirstSheetId(Require(file, "xl/workbook.xml", "缺少工作簿内容。"));
    const auto relationships = ReadRelationships(Require(file, "xl/_rels/workbook.xml.rels", "缺少工作表关系。"));
    const auto found = std::ranges::find(relationships, id, &Relationship::Id);
    const Relationship sheet = found == relationships.end() ? Relationship() : *found;
    // A sheet whose relationship is missing or has no target is looked for under the usual name.
    // If it isn't there either, `OpenWorkbook` refuses the file.
    QString path = sheet.Target.isEmpty() ? "worksheets/sheet1.xml" : sheet.Target;
    if (sheet.TargetMode == "External" || path.contains("..") || path.contains('\\') || path.contains(':'))
        throw Exception::ForUser(ErrorKind::InvalidData, "不支持外部工作表。");
    // A target is relative to "xl/" unless it begins with a slash. Then it counts from the root,
    // and the slashes go because names in the zip have none.
    if (!path.startsWith('/'))
        return "xl/" + path;
    while (path.startsWith('/'))
        path.remove(0, 1);
    return path;
}

std::map<QString, QString> ReadLinkTargets(ZipReader& file, const QString& sheetPath)
{
    // For "xl/worksheets/sheet1.xml" this reads "xl/worksheets/_rels/sheet1.xml.rels". Without a
    // slash `name` is 0 and the folder empty.
    const qsizetype name = sheetPath.lastIndexOf('/') + 1;
    const auto xml = file.Read(sheetPath.first(name) + "_rels/" + sheetPath.sliced(name) + ".rels");
    std::map<QString, QString> targets;
    for (const Relationship& link : xml ? ReadRelationships(*xml) : std::vector<Relationship>()) {
        if (!targets.emplace(link.Id, link.Target).second)
            throw Exception(ErrorKind::InvalidData, "Workbook: Two link targets have one id");
    }
    return targets;
}

}

WorkbookParts OpenWorkbook(const QByteArray& content)
{
    ZipReader file(content, Limits);
    for (const ZipReader::Entry& entry : file.Entries()) {
        // Macros share the exception for limits because `ReadWorkbook` has one message for both.
        if (entry.Name.contains("vbaProject", Qt::CaseInsensitive))
            throw ZipLimitException();
    }
    const QString sheet = FirstSheetPath(file);
    // Without shared texts an empty list is read, and a cell that names one is refused later.
    return {.Sheet = Require(file, sheet, "找不到第一个工作表。"),
            .SharedTexts = file.Read("xl/sharedStrings.xml").value_or("<sst/>"),
            .LinkTargets = ReadLinkTargets(file, sheet)};
}

}
