#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "base/Zip.h"
#include "core/workbooks/PartReader.h"
#include "core/workbooks/Sheet.h"
#include "core/workbooks/WorkbookParts.h"

#include <QFileInfo>

#include <deque>
#include <future>

namespace Quillmere {

namespace {

constexpr qint64 LargestFile = 10 * 1024 * 1024;
constexpr int LastColumn = 16'384; // that Excel has

/// The texts that cells share. There can be millions, which a vector would move again and again.
using SharedTexts = std::deque<QString>;

Exception Refusal(const QString& message, std::source_location place = std::source_location::current())
{
    return Exception::ForUser(ErrorKind::InvalidData, message, place);
}

QByteArray ReadExcelFile(const QString& path)
{
    if (!EqualsIgnoringCase(Extension(path), u".xlsx") || QFileInfo(path).size() > LargestFile)
        throw Refusal("请选择不超过 10 MB 的 .xlsx 文件。");
    return ReadFile(path, LargestFile);
}

/// Reads a place such as "C5". One that no sheet has counts as none.
CellPlace PlaceOf(const QString& reference)
{
    CellPlace place;
    qsizetype letters = 0;
    for (; letters < reference.size() && reference[letters] >= 'A' && reference[letters] <= 'Z'; letters++) {
        place.Column = place.Column * 26 + reference[letters].unicode() - 'A' + 1;
        if (place.Column > LastColumn)
            return {};
    }
    place.Row = QStringView(reference).sliced(letters).toInt();
    return place;
}

QString CellText(const QString& text)
{
    return Truncated(text.trimmed(), LongestCellText);
}

/// Reads a text, whose look can change in its midst. How it is pronounced doesn't belong to it.
QString ReadRuns(PartReader& part)
{
    QString text;
    for (const int depth = part.Depth(); part.Next(depth);) {
        if (part.Is("rPh"))
            part.Skip();
        else if (part.Is("t"))
            text += part.Text();
    }
    return CellText(text);
}

/// Leaves out the look of texts. Where Chinese and Latin characters meet, LibreOffice describes it anew: that is half
/// of what its shared texts are made of, and took half of the time to read them.
QByteArray WithoutLooks(const QByteArray& xml)
{
    const QByteArray begin = "<rPr>", end = "</rPr>";
    QByteArray rest;
    qsizetype kept = 0;
    for (;;) {
        const qsizetype from = xml.indexOf(begin, kept);
        const qsizetype to = from < 0 ? -1 : xml.indexOf(end, from);
        if (to < 0)
            return rest + xml.sliced(kept);
        rest.append(xml.constData() + kept, from - kept);
        kept = to + end.size();
    }
}

SharedTexts ReadSharedTexts(const QByteArray& xml)
{
    SharedTexts texts;
    for (PartReader part(WithoutLooks(xml), SheetNamespace); part.Next();) {
        if (part.Is("si"))
            texts.push_back(ReadRuns(part));
    }
    return texts;
}

const QString& SharedText(const SharedTexts& texts, const QString& number)
{
    bool isNumber = false;
    const int index = number.toInt(&isNumber);
    if (!isNumber || index < 0 || size_t(index) >= texts.size())
        throw Refusal("工作簿文本索引无效。");
    return texts[size_t(index)];
}

class SheetReader
{
public:
    SheetReader(const WorkbookParts& parts, int mostRows) : m_parts(parts), m_mostRows(mostRows) {}

    /// Reads the sheet, and at the same time the shared texts: they are half of the work.
    Sheet Read()
    {
        auto sharedTexts = std::async(ReadSharedTexts, m_parts.SharedTexts);
        for (PartReader part(m_parts.Sheet, SheetNamespace); part.Next();) {
            if (part.Is("row"))
                ReadRow(part);
            else if (part.Is("hyperlink"))
                ReadLink(part);
        }
        FillRows(sharedTexts.get());
        return std::move(m_sheet);
    }

private:
    struct Cell
    {
        size_t Row; // in the list
        int Column;
        bool IsShared;
        QString Text; // or the number of a shared one
    };

    void ReadRow(PartReader& part)
    {
        if (int(m_sheet.Rows.size()) == m_mostRows)
            throw Refusal(QString("每次最多导入 %1 行。").arg(m_mostRows - 1));
        m_sheet.Rows.push_back({.Number = part.Attribute("r").toInt()});
        for (const int depth = part.Depth(); part.Next(depth);) {
            if (part.Is("c"))
                ReadCell(part);
        }
    }

    void ReadCell(PartReader& part)
    {
        Cell cell{.Row = m_sheet.Rows.size() - 1,
                  .Column = PlaceOf(part.Attribute("r")).Column,
                  .IsShared = part.Attribute("t") == "s"};
        for (const int depth = part.Depth(); part.Next(depth);) {
            if (part.Is("v"))
                cell.Text = CellText(part.Text());
            else if (part.Is("is"))
                cell.Text = ReadRuns(part);
            else if (part.Is("f"))
                m_sheet.Rows.back().HasFormula = true;
        }
        if (!cell.Text.isEmpty())
            m_cells.push_back(std::move(cell));
    }

    /// Reads a cell's link. One for a range ("C2:C9") is left out: the place of its first cell alone would be wrong.
    void ReadLink(const PartReader& part)
    {
        const CellPlace place = PlaceOf(part.Attribute("ref"));
        const auto target = m_parts.LinkTargets.find(part.Attribute("id", LinkNamespace));
        const QString address = target == m_parts.LinkTargets.end() ? QString() : target->second;
        if (place.Row > 0 && !m_sheet.Links.emplace(place, address).second)
            throw Exception(ErrorKind::InvalidData, "Workbook: A cell with two links");
    }

    void FillRows(const SharedTexts& sharedTexts)
    {
        for (const Cell& cell : m_cells) {
            const QString& text = cell.IsShared ? SharedText(sharedTexts, cell.Text) : cell.Text;
            if (!text.isEmpty())
                m_sheet.Rows[cell.Row].Texts[cell.Column] = text;
        }
    }

    const WorkbookParts& m_parts;
    const int m_mostRows;
    std::deque<Cell> m_cells;
    Sheet m_sheet;
};

}

Sheet ReadWorkbook(const QString& path, int mostRows)
{
    const QByteArray file = ReadExcelFile(path);
    try {
        return SheetReader(OpenWorkbook(file), mostRows).Read();
    } catch (const ZipLimitException&) {
        throw Refusal("工作簿内容超出限制或包含宏。");
    } catch (const Exception& error) {
        if (error.IsForUser())
            throw;
        throw Refusal("无法读取工作簿，文件可能已损坏或设有密码。");
    }
}

}
