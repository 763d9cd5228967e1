#pragma once

#include "core/workbooks/UserShareWorkbook.h"
#include "desktop/shell/SaveAs.h"
#include "ui/Border.h"
#include "ui/GridView.h"

namespace Quillmere {

class Button;
class ComboBox;
class ListPlaceholder;
struct UserShareImport;
struct UserShareImportResult;

/// Lets users contribute many links at once: they fill in a workbook, see what is wrong with its rows, and hand in the
/// others.
class UserShareUploadPanel : public Border
{
public:
    struct Actions
    {
        /// Sends the links. Uses nothing of the panel: they arrive even when that closes.
        std::function<Task<UserShareImportResult>(UserShareImport import)> Send;
        std::function<void()> Sent;
        std::function<void()> Cancel;
        /// Asks the user for a workbook.
        std::function<Task<QString>(Window* owner, QString title, QString filter)> PickWorkbook = &PickFile;
        /// Asks the user where to put the template.
        decltype(SaveAsOptions::Pick) PickNewWorkbook = &PickNewFile;
    };

    /// `owner` is the window that the panel stands in.
    UserShareUploadPanel(Window* owner, const Deployment& deployment, Actions actions);

    /// How many rows the last workbook had.
    size_t RowCount() const { return m_drafts.size(); }
    bool IsBusy() const { return m_isBusy; }

private:
    using Drafts = std::vector<UserShareDraft>;

    Element* MakeToolbar();
    Element* MakeCounters();
    Element* MakeTable();
    Element* MakeFoot();

    /// Begins a task for the user. Until it has ended, the buttons wait.
    void Begin(Task<> (UserShareUploadPanel::*task)());
    Task<> SaveTemplate();
    Task<> Import();
    Task<> Submit();

    void Take(Drafts drafts);
    void ShowRows();
    void ShowButtons();
    void Tell(const QString& text);

    Window* const m_owner;
    const UserShareWorkbook m_workbook;
    const Actions m_actions;

    Drafts m_drafts;
    ListItems<const UserShareDraft*> m_shown; // of the drafts
    /// By this the service recognises what it has taken already. It stays the same until the next import.
    QUuid m_requestId = QUuid::createUuid();
    bool m_isBusy = false;

    Button* const m_template;
    Button* const m_import;
    Button* const m_submit;
    ComboBox* const m_provider;
    ComboBox* const m_result;
    std::vector<TextBlock*> m_counts;
    ListPlaceholder* const m_placeholder;
    TextBlock* const m_status;
};

}
