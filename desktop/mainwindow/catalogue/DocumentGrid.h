#pragma once

#include "core/service/Documents.h"
#include "ui/GridView.h"
#include "ui/icons/AppIcons.h"

namespace Quillmere {

/// A button that each row of documents has.
struct DocumentButton
{
    struct Look
    {
        AppIconKind Icon;
        QString ToolTip;
        bool IsEnabled = true;
        bool IsActive = false;
    };

    QString Header;
    int Width;
    std::function<Look(const DocumentSummary&)> Show;
    std::function<void(const DocumentSummary&)> Click;
};

/// The library's list of documents.
class DocumentGrid : public GridView<DocumentSummary>
{
public:
    static constexpr Heights Measures{.Row = 52, .Header = 32};

    DocumentGrid(ListItems<DocumentSummary>& documents, const std::vector<DocumentButton>& buttons);

    /// Shows when the documents came into the library, in place of their last change. Then they have one order only.
    void ShowAdditions(bool on);

    /// Lets the arrow beside the date of issue show this order.
    void ShowOrder(const QString& key);
    /// The user wants one of the orders by date of issue. Carries its key.
    Event<const QString&> OrderWanted;

    /// Whether the next page will soon be in sight.
    bool IsNearEnd() const;

private:
    void MakeColumns();

    const ListItems<DocumentSummary>& m_documents;
    const std::vector<DocumentButton> m_buttons;
    int m_issuedColumn = -1;
    bool m_isShowingAdditions = false;
    bool m_isShowingOrder = false;
};

}
