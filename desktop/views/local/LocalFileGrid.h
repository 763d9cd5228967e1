#pragma once

#include "desktop/views/local/LocalListing.h"
#include "ui/GridView.h"

namespace Quillmere {

/// The list of the user's own files. Its columns depend on the place and on the room.
class LocalFileGrid : public GridView<LocalEntry>
{
public:
    /// `added` are the folders that the user has added.
    LocalFileGrid(ListItems<LocalEntry>& entries, const Observable<QStringList>& added);

    /// Shows the columns for a place. The order stays if the column that gives it does, but the files opened last begin
    /// with the latest. The list of a searched folder also tells where in it each file lies.
    void ShowPlace(LocalScope scope, bool isSearched = false);
    void SetNarrow(bool isNarrow);
    const QStringList& Headers() const { return m_headers; }

private:
    struct Layout
    {
        LocalScope Scope = LocalScope::AllFiles;
        bool IsSearched = false;
        bool IsNarrow = false;

        bool operator==(const Layout&) const = default;
    };

    void Apply(Layout layout);
    std::vector<Column> MakeColumns() const;
    Column FolderColumn() const;

    const Observable<QStringList>& m_added;
    std::optional<Layout> m_layout;
    QStringList m_headers;
};

}
