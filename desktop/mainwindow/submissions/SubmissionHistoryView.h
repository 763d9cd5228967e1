#pragma once

#include "base/RequestGate.h"
#include "core/service/SubmissionRecords.h"
#include "ui/GridView.h"
#include "ui/Panels.h"
#include "ui/Tasks.h"

namespace Quillmere {

class ComboBox;
class ListPlaceholder;
struct MainWindowState;
class Pager;

/// All that the user has submitted, as the service records it, page by page.
class SubmissionHistoryView : public Rows
{
public:
    explicit SubmissionHistoryView(MainWindowState& state);

    /// The filter by status, for the window to place.
    Element* Filter() const;
    /// Reads the page again, and whether the service takes submissions at the moment.
    void Refresh() { Spawn(this, Load()); }

    /// What to tell the user about the service. Empty when all is well.
    Event<const QString&> Told;
    Event<const SubmissionPage&> Read;
    Event<> AddingWanted;
    Event<const SubmissionRecord&> DetailsWanted;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    Element* MakeList();
    void OpenDetails(int row) { DetailsWanted(SubmissionRecord(m_records[row])); }
    void GoTo(int page);
    Task<> Load();
    Task<SubmissionPage> Ask(QString token, std::stop_token stop);
    void ShowPage(const SubmissionPage& page);
    void Fail(const std::exception_ptr& failure, const QString& token);
    void ShowPager(bool isLoading);

    MainWindowState& m_state;
    RequestGate m_loads;
    int m_page = 1;
    std::optional<int> m_total; // unknown at first
    ListItems<SubmissionRecord> m_records;
    ComboBox* const m_filter;
    GridView<SubmissionRecord>* const m_list;
    ListPlaceholder* const m_placeholder;
    TextBlock* const m_summary;
    Pager* const m_pager;
};

}
