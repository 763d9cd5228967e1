#pragma once

#include "desktop/mainwindow/imports/ImportTask.h"
#include "ui/Window.h"

#include <map>

namespace Quillmere {

class Button;
class ImportCard;
class ImportQueue;
class LinkRecognition;
struct MainWindowState;
class Pager;
class ScrollViewer;
class StackPanel;
class TextBlock;

/// Shows the user's imports into one of their drives, the newest first, and sets those going again that have stopped.
class ImportTasksWindow : public Window
{
public:
    /// `toggle` switches the imports off, or on.
    ImportTasksWindow(MainWindowState& state, ImportQueue& queue, LinkRecognition& links, std::function<void()> toggle);
    ~ImportTasksWindow() override;

    void ShowNewest() { GoTo(1); }
    /// The page that is shown, from 1.
    int Page() const { return m_page; }

    static constexpr int PageSize = 10;

private:
    Element* MakeFoot();
    void GoTo(int page);
    void Render();
    void RenderFoot(const std::vector<const ImportTask*>& tasks);
    void RenderCards(const std::vector<const ImportTask*>& tasks);
    QString Hint(bool hasTasks) const;

    /// What to tell the user when an import can't be continued because the imports are off, or set up for another drive
    /// than its own.
    QString Refusal() const;
    QString Continue(const ImportTask& task);
    Task<> OpenFolder(QString path);

    MainWindowState& m_state;
    ImportQueue& m_queue;
    const LinkRecognition& m_links;

    int m_page = 1;
    int m_activePage = 1;                               // with the newest import that is under way
    QString m_newest;                                   // the newest import's id
    std::map<QString, Observable<QString>> m_passcodes; // as typed, by the import's id
    std::vector<std::pair<QString, ImportCard*>> m_cards;

    Button* const m_toggle;
    Button* const m_hide;
    Button* const m_active;
    Pager* const m_pager;
    TextBlock* const m_count;
    TextBlock* const m_hint;
    StackPanel* const m_list;
    ScrollViewer* const m_viewer;
};

}
