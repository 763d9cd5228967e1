#include "base/Text.h"
#include "base/Zip.h"
#include "core/service/TextPatterns.h"
#include "core/workbooks/Sheet.h"

#include <QXmlStreamWriter>

namespace Quillmere {

namespace {

constexpr auto ContentTypes =
    R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">)"
    R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>)"
    R"(<Default Extension="xml" ContentType="application/xml"/>)"
    R"(<Override PartName="/xl/workbook.xml" )"
    R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>)"
    R"(<Override PartName="/xl/worksheets/sheet1.xml" )"
    R"(ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/></Types>)";

constexpr auto Relationships =
    R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" )"
    R"(Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/%1" Target="%2"/></Relationships>)";

constexpr auto Workbook = R"(<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" )"
                          R"(xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">)"
                          R"(<sheets><sheet name="%1" sheetId="1" r:id="rId1"/></sheets></workbook>)";

QByteArray Filled(const char* text, const QString& first, const QString& second = "")
{
    return QString(text).replace("%1", first).replace("%2", second).toUtf8();
}

/// Without halves of surrogate pairs. Regular expressions refuse texts that have one.
QString WithWholePairs(const QString& text)
{
    QString whole;
    for (qsizetype i = 0; i < text.size(); i++) {
        const bool isPair = i + 1 < text.size() && text[i].isHighSurrogate() && text[i + 1].isLowSurrogate();
        if (isPair)
            whole += text[i++];
        if (isPair || !text[i].isSurrogate())
            whole += text[i];
    }
    return whole;
}

QString CellText(const QString& text)
{
    return Truncated(WithWholePairs(text).remove(InvalidXml()), LongestCellText);
}

class SheetWriter
{
public:
    explicit SheetWriter(const SheetTable& table) : m_table(table) {}

    QByteArray Write()
    {
        m_xml.writeStartDocument();
        Element("worksheet", {{"xmlns", "http://schemas.openxmlformats.org/spreadsheetml/2006/main"}}, [&] {
            if (m_table.HasFilter)
                WriteFrozenHeadings();
            Element("cols", {}, [&] { WriteWidths(); });
            Element("sheetData", {}, [&] { WriteRows(); });
            if (m_table.HasFilter)
                Element("autoFilter", {{"ref", "A1:" + Cell(m_table.Rows[0].size() - 1, m_table.Rows.size())}});
        });
        m_xml.writeEndDocument();
        return m_content;
    }

private:
    using Attributes = std::initializer_list<std::pair<const char*, QString>>;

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
        int last = 0;
        for (const auto& [count, width] : m_table.Widths) {
            const int first = std::exchange(last, last + count) + 1;
            Element("col", {{"min", QString::number(first)},
                            {"max", QString::number(last)},
                            {"width", QString::number(width)},
                            {"customWidth", "1"}});
        }
    }

    void WriteRows()
    {
        for (size_t row = 1; row <= m_table.Rows.size(); row++)
            Element("row", {{"r", QString::number(row)}}, [&] {
                const QStringList& texts = m_table.Rows[row - 1];
                for (qsizetype column = 0; column < texts.size(); column++)
                    WriteCell(Cell(column, row), texts[column]);
            });
    }

    void WriteCell(const QString& cell, const QString& text)
    {
        Element("c", {{"r", cell}, {"t", "inlineStr"}}, [&] {
            Element("is", {},
                    [&] { Element("t", {{"xml:space", "preserve"}}, [&] { m_xml.writeCharacters(CellText(text)); }); });
        });
    }

    /// Lists have few columns.
    static QString Cell(qsizetype column, size_t row) { return QChar(u'A' + char16_t(column)) + QString::number(row); }

    const SheetTable& m_table;
    QByteArray m_content;
    QXmlStreamWriter m_xml{&m_content};
};

}

QByteArray MakeWorkbook(const SheetTable& table)
{
    return MakeZip({{"[Content_Types].xml", ContentTypes},
                    {"_rels/.rels", Filled(Relationships, "officeDocument", "xl/workbook.xml")},
                    {"xl/workbook.xml", Filled(Workbook, table.Name)},
                    {"xl/_rels/workbook.xml.rels", Filled(Relationships, "worksheet", "worksheets/sheet1.xml")},
                    {"xl/worksheets/sheet1.xml", SheetWriter(table).Write()}});
}

}
