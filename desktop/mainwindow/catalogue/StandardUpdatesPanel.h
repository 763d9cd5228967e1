#pragma once

#include "core/service/News.h"
#include "desktop/shell/ViewGuards.h"
#include "ui/Border.h"
#include "ui/GridView.h"
#include "ui/Tasks.h"

namespace Quillmere {

class ComboBox;
class LibraryClient;
class ListPlaceholder;
class Pager;

/// News about standards, from outside the library: which come into force, and which are replaced or withdrawn.
class StandardUpdatesPanel : public Border
{
public:
    explicit StandardUpdatesPanel(std::shared_ptr<LibraryClient> client);

    /// Searches the news, from the first page on.
    void Search(const QString& keyword);
    void FocusResults() { m_table->Focus(); }

private:
    void GoTo(int page);
    Task<> Load();
    void ShowPage(const StandardUpdatePage& page);
    void ShowPager();

    const std::shared_ptr<LibraryClient> m_client;
    QString m_keyword;
    int m_page = 1;
    StandardUpdatesRequestState m_requests;
    ListItems<StandardUpdate> m_updates;

    ComboBox* const m_status;
    ComboBox* const m_period;
    GridView<StandardUpdate>* const m_table;
    ListPlaceholder* const m_placeholder;
    TextBlock* const m_summary;
    Pager* const m_pager;
};

}
