/*
 * Builds an .xlsx file with one sheet in memory. `MakeWorkbook` fills the XML templates, has a
 * `SheetWriter` stream the sheet from the table, and zips the parts together. The parts find each
 * other only by the names and ids written in them, so a path or id that changes in one place has
 * to change in the others. Texts are written into their cells, which is why there is no part for
 * shared texts.
 */
#include "base/Text.h"
#include "base/Zip.h"
#include "core/service/TextPatterns.h"
#include "core/workbooks/Sheet.h"

#include <QXmlStreamWriter>

namespace Quillmere {

namespace {

// The overrides have to name the very paths that `MakeWorkbook` gives to the zip. The `.rels`
// files need none, as their extension settles their type.
constexpr auto ContentTypes =
    R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">)"
    R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>)"
    R"(<Default Extension="xml" ContentType="application/xml"/>)"
    R"(<Override PartName="/xl/workbook.xml" )"
    R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>)"
    R"(<Override PartName="/xl/styles.xml" )"
    R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.styles+xml"/>)"
    R"(<Override PartName="/xl/worksheets/sheet1.xml" )"
    R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/></Types>)";

constexpr auto Relationships =
    R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">%1</Relationships>)";

// %2 is only the end of the type's address. %3 is relative to the folder of the part that has the
// relationship: "worksheets/sheet1.xml" in the workbook's relationships means
// "xl/worksheets/sheet1.xml".
constexpr auto Relationship =
    R"(<Relationship Id="%1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/%2" )"
    R"(Target="%3"/>)";

/// Style 1 is for texts: what users enter stays as it is, also "0012" and "12e4".
constexpr auto Styles =
    R"(<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">)"
    R"(<fonts count="1"><font><sz val="11"/><name val="Calibri"/></font></fonts>)"
    R"(<fills count="2"><fill><patternFill patternType="none"/></fill>)"
    R"(<fill><patternFill patternType="gray125"/></fill></fills>)"
    R"(<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>)"
    R"(<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>)"
    R"(<cellXfs count="2"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>)"
    R"(<xf numFmtId="49" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/></cellXfs></styleSheet>)";

// The sheet's rId1 has to be the id that xl/_rels/workbook.xml.rels has for the worksheet.
constexpr auto Workbook = R"(<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" )"
                          R"(xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">)"
                          R"(<sheets><sheet name="%1" sheetId="1" r:id="rId1"/></sheets></workbook>)";

QByteArray RelationshipsOf(std::initializer_list<std::array<const char*, 3>> all)
{
    QString texts;
    for (const auto& [id, type, target] : all)
        texts += QString(Relationship).arg(id, type, target);
    return QString(Relationships).arg(texts).toUtf8();
}

/// The text without halves of surrogate pairs: regular expressions refuse texts that have one.
QString WithWholePairs(const QString& text)
{
    QString whole;
    for (qsizetype i = 0; i < text.size(); i++) {
        const bool isPair = i + 1 < text.size() && text[i].isHighSurrogate() && text[i + 1].isLowSurrogate();
        // The first half of a pair is added here and `i` moves on to the second, which the next
        // condition adds. A half that stands alone meets neither condition and is dropped.
        if (isPair)
            whole += text[i++];
        if (isPair || !text[i].isSurrogate())
            whole += text[i];
    }
    return whole;
}

QString CellText(const QString& text)
{
    // Whole pairs come first, since the pattern needs them. Cutting comes last, so that characters
    // that are left out don't count towards the limit.
    return Truncated(WithWholePairs(text).remove(InvalidXml()), LongestCellText);
}

// Writes one sheet, once: `m_content` only grows, so a second `Write` would append to the first.
// The table is kept by reference and has to outlive the writer.
class SheetWriter
{
public:
    explicit SheetWriter(const SheetTable& table) : m_table(table) {}

    QByteArray Write()
    {
        m_xml.writeStartDocument();
        // Excel expects the children of a worksheet in this order: views, columns, data, filter.
        Element("worksheet", {{"xmlns", "http://schemas.openxmlformats.org/spreadsheetml/2006/main"}}, [&] {
            if (m_table.HasFilter)
                WriteFrozenHeadings();
            Element("cols", {}, [&] { WriteWidths(); });
            Element("sheetData", {}, [&] { WriteRows(); });
            // The range goes from the first heading to the last cell: 4 headings and 10 rows give
            // "A1:D10". A table with a filter therefore needs a first row that has at least one
            // text.
            if (m_table.HasFilter)
                Element("autoFilter", {{"ref", "A1:" + Cell(m_table.Rows[0].size() - 1, m_table.Rows.size())}});
        });
        m_xml.writeEndDocument();
        return m_content;
    }

private:
    using Attributes = std::initializer_list<std::pair<const char*, QString>>;

    // Elements nest as the calls do: what `writeContent` writes lies inside this element. The
    // attributes have to come before it, because the writer takes them only right after the start
    // of an element.
    void Element(const char* name, Attributes attributes, const std::function<void()>& writeContent = [] {})
    {
        m_xml.writeStartElement(name);
        for (const auto& [attribute, value] : attributes)
            m_xml.writeAttribute(attribute, value);
        writeContent();
        m_xml.writeEndElement();
    }

    void WriteFrozenHeadings()
    {
        Element("sheetViews", {}, [&] {
            Element("sheetView", {{"workbookViewId", "0"}},
                    [&] { Element("pane", {{"ySplit", "1"}, {"topLeftCell", "A2"}, {"state", "frozen"}}); });
        });
    }

    void WriteWidths()
    {
        // `last` is the last column described so far, and each group begins behind it. Groups of 1
        // and 3 columns give 1 to 1, then 2 to 4. The style is that of the whole column, so it
        // also holds for cells that are still empty and that users fill in later.
        int last = 0;
        for (const auto& [count, width] : m_table.Widths) {
            const int first = std::exchange(last, last + count) + 1;
            Element("col", {{"min", QString::number(first)},
                            {"max", QString::number(last)},
                            {"width", QString::number(width)},
                            {"style", "1"},
                            {"customWidth", "1"}});
        }
    }

    void WriteRows()
    {
        // Excel counts rows from 1 and the list from 0, hence `row - 1` below.
        for (size_t row = 1; row <= m_table.Rows.size(); row++)
            Element("row", {{"r", QString::number(row)}}, [&] {
                const QStringList& texts = m_table.Rows[row - 1];
                for (qsizetype column = 0; column < texts.size(); column++)
                    WriteCell(Cell(column, row), texts[column]);
            });
    }

    // An inline string stays a text whatever it looks like, so "=A1" doesn't become a formula.
    // Without `xml:space`, white space at its ends could get lost.
    void WriteCell(const QString& cell, const QString& text)
    {
        Element("c", {{"r", cell}, {"t", "inlineStr"}}, [&] {
            Element("is", {},
                    [&] { Element("t", {{"xml:space", "preserve"}}, [&] { m_xml.writeCharacters(CellText(text)); }); });
        });
    }

    /// The cell's place, such as "C5". Lists have few columns, so one letter is enough.
    static QString Cell(qsizetype column, size_t row) { return QChar(u'A' + char16_t(column)) + QString::number(row); }

    const SheetTable& m_table;
    // Has to be declared before `m_xml`, which writes into it from its construction on.
    QByteArray m_content;
    QXmlStreamWriter m_xml{&m_content};
};

}

QByteArray MakeWorkbook(const SheetTable& table)
{
    return MakeZip({{"[Content_Types].xml", ContentTypes},
                    {"_rels/.rels", RelationshipsOf({{"rId1", "officeDocument", "xl/workbook.xml"}})},
                    {"xl/workbook.xml", QString(Workbook).arg(table.Name).toUtf8()},
                    {"xl/_rels/workbook.xml.rels", RelationshipsOf({{"rId1", "worksheet", "worksheets/sheet1.xml"},
                                                                    {"rId2", "styles", "styles.xml"}})},
                    {"xl/styles.xml", Styles},
                    {"xl/worksheets/sheet1.xml", SheetWriter(table).Write()}});
}

}
