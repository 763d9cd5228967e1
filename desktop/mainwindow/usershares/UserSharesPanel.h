#pragma once

#include "base/RequestGate.h"
#include "core/service/SharedLinks.h"
#include "core/service/UserShareRecords.h"
#include "core/workbooks/UserShareWorkbook.h"
#include "ui/Border.h"
#include "ui/GridView.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Button;
class ComboBox;
class ListPlaceholder;
struct MainWindowState;
class Pager;

/// The list of links that users share, page by page.
class UserSharesPanel : public Border
{
public:
    explicit UserSharesPanel(MainWindowState& state);

    /// Reads the page again that was shown last. A search is dropped, and the list then begins at its first page.
    void Reopen();
    /// Searches the shares, from the first page on.
    void Search(const QString& keyword);
    /// Shows the user's own shares, from the first page on.
    void ShowMine();
    /// Reads the page again. Quietly: the list stays until there is something new to show, also when that fails.
    void Refresh(bool isQuiet = false);
    bool IsLoading() const { return m_isLoading; }

    /// Shows a text in the line below the list.
    void Tell(const QString& text);
    void FocusResults() { m_table->Focus(); }

    Event<> UploadWanted;
    Event<const UserShareItem&> ReportWanted;

private:
    Element* MakeToolbar();
    ListCell MakeActions(Bound<UserShareItem> share);
    void ShowScope(bool isMine);
    void GoTo(int page);
    Task<> Load(bool isQuiet);
    Task<UserSharePage> Ask(std::stop_token stop);

    void ShowLoading();
    void ShowPage(const UserSharePage& page);
    /// Says in place of the list why there is none.
    void ShowInstead(const QString& text);
    void ShowPager();

    /// The link as it is opened and copied. Nothing when it isn't one of a drive's share links.
    std::optional<UserShareDraft> Check(const UserShareItem& share) const;
    Task<> Open(UserShareItem share);
    void Copy(const UserShareItem& share);

    MainWindowState& m_state;
    const UserShareWorkbook m_rules;
    UserShareQuery m_query;
    RequestGate m_loads;
    bool m_isLoading = false;
    std::optional<UserSharePage> m_shown; // absent while a text stands in its place
    ListItems<UserShareItem> m_shares;

    Button* const m_all;
    Button* const m_mine;
    ComboBox* const m_provider;
    ComboBox* const m_status;
    GridView<UserShareItem>* const m_table;
    ListPlaceholder* const m_placeholder;
    TextBlock* const m_summary;
    Pager* const m_pager;
};

}
