#pragma once

#include "ui/Border.h"

namespace Quillmere {

class Button;
class Columns;
struct MainWindowState;
class OverflowText;
class TextBlock;
class TextBox;
class Workspace;

/// The main window's upper edge: the product's sign, the workspace's title, how the connection is, and the search box.
class TopBar : public Border
{
public:
    struct Actions
    {
        std::function<void()> Search;
        std::function<void()> Reconnect;
    };

    /// `remark` is what the user should know of this run, if anything.
    TopBar(MainWindowState& state, Actions actions, const QString& remark);

    void ShowWorkspace(const Workspace& workspace);
    /// Shows the title of something that covers the workspace and has neither a status nor anything to search.
    void ShowCover(const QString& title);
    void Resize(int windowWidth, int sidebarWidth, bool isNarrow);

    /// Moves the keyboard's focus to the search box. False when there is nothing to search here.
    bool FocusSearch();
    bool IsSearchFocused() const;

private:
    Element* MakeSearchBox(const Actions& actions);
    void ShowStatus();

    MainWindowState& m_state;
    std::optional<QString> m_ownStatus; // of what is shown
    TextBlock* const m_brand;
    TextBlock* const m_title;
    OverflowText* const m_status;
    Button* const m_reconnect;
    TextBox* const m_search;
    Button* const m_clear;
    Element* const m_searchArea;
    Columns* const m_columns;
};

}
