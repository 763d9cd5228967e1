/*
 * Shows documents in a grid with one row each: name, size, status, dates and a column for each
 * button that the owner passes in. A cell is an element together with a function that fills it
 * from the bound document, so the functions here turn a DocumentSummary into texts, colours and
 * button looks. The grid doesn't put the documents in order by date of issue itself: a click on
 * that header raises OrderWanted, and the owner reports the order in force through ShowOrder. Both
 * ShowOrder and the building of columns set m_isShowingOrder, which keeps their own sort changes
 * from being taken for the user's.
 */
#include "desktop/mainwindow/catalogue/DocumentGrid.h"

#include "base/Text.h"
#include "core/service/Display.h"
#include "desktop/mainwindow/catalogue/CatalogueMode.h"
#include "desktop/shell/FileCells.h"
#include "desktop/shell/TimeText.h"
#include "ui/Kit.h"

#include <QScopedValueRollback>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr const char* IssuedHeader = "发布日期"; // the column by which users can order the documents

using Cell = Bound<DocumentSummary>;

ListCell NameCell(Cell document)
{
    auto* name = new FileRowPresentation;
    return {name, [=] {
                name->Bind(document->Title, document->DocumentNo,
                           document->PrimaryFile ? document->PrimaryFile->Extension : QString());
            }};
}

struct StatusLook
{
    QColor Foreground;
    QColor Background;
};

StatusLook LookOf(const DocumentSummary& document)
{
    const QString& status = document.DocumentStatus;
    // Waiting for ingestion outranks the document's own status, so this test comes first: a
    // pending document whose status is "current" gets the Secondary colours, not the Success ones.
    if (document.IngestionStatus == "pending_ingest")
        return {Colors::Secondary, Colors::DisabledBack};
    if (status == "current")
        return {Colors::Success, Colors::SuccessBack};
    if (status == "upcoming")
        return {Colors::Warning, Colors::WarningBack};
    if (status == "withdrawn")
        return {Colors::Error, Colors::ErrorBack};
    // Takes "superseded" along with every status that isn't tested above.
    return {Colors::Secondary, Colors::DisabledBack};
}

/// Explains a status that doesn't tell enough by itself.
QString StatusToolTip(const DocumentSummary& document)
{
    // A superseded document has more to tell only when ReplacedBy is filled. One that is "current"
    // or "withdrawn" gets a tool tip only while it is pending.
    const bool hasMore = document.IngestionStatus == "pending_ingest" || document.DocumentStatus == "upcoming" ||
                         (document.DocumentStatus == "superseded" && !document.ReplacedBy.IsEmpty());
    return hasMore ? Display::StatusToolTip(document) : "";
}

ListCell StatusCell(Cell document)
{
    auto* status = new TextBlock({}, {.Padding = {8, 3}, .H = Center, .V = Center, .FontSize = 12, .Radius = 6});
    return {status, [=] {
                const StatusLook look = LookOf(*document);
                status->SetText(Display::ListStatus(*document));
                status->Set({.Foreground = look.Foreground,
                             .Background = look.Background,
                             .ToolTip = StatusToolTip(*document)});
            }};
}

std::function<ListCell(Cell)> DateCell(QString DocumentSummary::* date)
{
    return TextCell<DocumentSummary>(
        [date](const DocumentSummary& document) { return IsBlank(document.*date) ? "—" : document.*date; });
}

QString SizeText(const DocumentSummary& document)
{
    // A document without a primary file passes nullopt rather than 0, so that a missing size stays
    // distinct from an empty file.
    return Display::Size(document.PrimaryFile ? std::optional(document.PrimaryFile->SizeBytes) : std::nullopt);
}

QString UpdatedText(const DocumentSummary& document)
{
    return TimeText::Day(document.UpdatedAt);
}

QString AddedText(const DocumentSummary& document)
{
    // AddedAt is optional. Without it the day of the last update stands in, so the column still
    // has a date.
    return TimeText::Day(document.AddedAt.value_or(document.UpdatedAt));
}

ListCell ButtonCell(const DocumentButton& about, Cell document)
{
    auto* icon = new Icon(AppIconKind::File, 18);
    auto* button = new OneClickButton(icon, {.Style = "ghost", .Size = {30, 30}, .Padding = 0, .H = Center});
    button->setObjectName(about.Header);
    button->Click += [=] {
        button->ForgetInput(); // whoever clicks once more wants neither a second file nor the star off again
        // Passes a copy, since the click may change the documents while the handler is still using
        // its argument.
        about.Click(DocumentSummary(*document));
    };
    return {button, [=] {
                const DocumentButton::Look look = about.Show(*document);
                // The tool tip serves as the mark of what the button means. If a document's
                // refresh changes it between press and release, the press is dropped. A new look
                // with the same tool tip doesn't cancel the press, so two actions of one button
                // need different tool tips.
                if ((button->States() & State::Pressed) && look.ToolTip != button->ToolTipText())
                    button->ForgetInput(); // the click was meant for what it showed before
                icon->Apply(look.Icon, look.IsActive ? Colors::Accent : Colors::Text);
                button->Set({.ToolTip = look.ToolTip});
                button->Enable(look.IsEnabled);
            }};
}

}

DocumentGrid::DocumentGrid(ListItems<DocumentSummary>& documents, const std::vector<DocumentButton>& buttons)
    : GridView(documents, Measures), m_documents(documents), m_buttons(buttons)
{
    MakeColumns();
    // Ascending and no direction both ask for IssuedFirst, and descending asks for IssuedLast.
    // Clicks therefore go on alternating between the two orders instead of reaching a state
    // without one.
    SortChanged += [this] {
        // After the last direction the header offers none; here it begins again.
        if (!m_isShowingOrder)
            OrderWanted(Direction() == SortDirection::Descending ? DocumentOrder::IssuedLast
                                                                 : DocumentOrder::IssuedFirst);
    };
}

void DocumentGrid::ShowAdditions(bool on)
{
    if (on == m_isShowingAdditions)
        return;
    m_isShowingAdditions = on;
    MakeColumns();
}

void DocumentGrid::MakeColumns()
{
    // Setting columns may change the sorting, which must not reach the owner as a wish. The
    // rollback also resets the flag if something below throws.
    const QScopedValueRollback showing(m_isShowingOrder, true);
    const Properties centered{.TextAlign = Center, .FontSize = 12, .Foreground = Colors::Secondary};
    std::vector<Column> columns = {
        {.Header = "资料名称 / 编号", .Width = "*>=220", .Cell = NameCell},
        {.Header = "文件大小",
         .Width = "76",
         .Cell = TextCell<DocumentSummary>(SizeText, centered),
         .HeaderAlign = Center},
        {.Header = "状态", .Width = "76", .Cell = StatusCell, .HeaderAlign = Center},
        {.Header = IssuedHeader,
         .Width = "96",
         .Cell = DateCell(&DocumentSummary::IssuedOn),
         .IsSortedByOwner = !m_isShowingAdditions},
        {.Header = "实施日期", .Width = "84", .Cell = DateCell(&DocumentSummary::EffectiveOn)},
        {.Header = m_isShowingAdditions ? "入库时间" : "更新时间",
         .Width = "84",
         .Cell = TextCell<DocumentSummary>(m_isShowingAdditions ? AddedText : UpdatedText)},
    };
    for (const DocumentButton& button : m_buttons) {
        // Capturing the loop's reference by value copies the DocumentButton itself, so the cell
        // factory doesn't depend on the loop variable.
        columns.push_back({.Header = button.Header,
                           .Width = QString::number(button.Width),
                           .Cell = [=](Cell document) { return ButtonCell(button, document); },
                           .HeaderAlign = Center});
    }
    // Found by its header, so ShowOrder keeps pointing at the right column when others are added
    // or moved before it. The header must stay unique and present in the list above.
    m_issuedColumn = int(std::ranges::find(columns, IssuedHeader, &Column::Header) - columns.begin());
    SetColumns(columns);
}

void DocumentGrid::ShowOrder(const QString& key)
{
    const QScopedValueRollback showing(m_isShowingOrder, true);
    // A key that is neither of the two orders by date of issue removes the arrow, as the list then
    // follows some other order.
    Sort(m_issuedColumn, key == DocumentOrder::IssuedFirst  ? SortDirection::Ascending
                         : key == DocumentOrder::IssuedLast ? SortDirection::Descending
                                                            : SortDirection::None);
}

bool DocumentGrid::IsNearEnd() const
{
    // True once the lower edge of the view reaches the last three rows. With 100 documents that is
    // 97 * 52 = 5044 pixels of rows; the header's 32 are taken off because they are part of the
    // height but show no rows.
    return Offset() + height() - Measures.Header >= (m_documents.Count() - 3) * Measures.Row;
}

}
