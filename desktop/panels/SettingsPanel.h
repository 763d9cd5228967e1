#pragma once

#include "ui/Button.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"

namespace Quillmere {

class ScrollViewer;

/// The frame of the settings page: its tabs, and a room that the main window fills for the chosen one.
class SettingsPanel : public Border
{
public:
    enum Tab { General, LocalFolders, Downloads, Privacy, About, ShareLinks };

    /// `populate` fills a tab each time it is shown; `back` leads to the workspace.
    SettingsPanel(std::function<void(int tab, StackPanel& content)> populate, std::function<void()> back);

    /// Builds the tab anew also when it is shown already. What is no tab is ignored.
    void ShowTab(int tab);
    int CurrentTab() const { return m_tab; }

    static TextBlock* Label(const QString& text, bool heading = false);
    static Button* MakeButton(const QString& text, std::function<void()> click);

private:
    const std::function<void(int tab, StackPanel& content)> m_populate;
    std::vector<Button*> m_tabs;
    StackPanel* const m_content;
    ScrollViewer* const m_viewer;
    int m_tab = General;
};

}
