#pragma once

#include "ui/Button.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"

#include <map>

namespace Quillmere {

class ScrollViewer;

/// The tabs, in their order.
enum class SettingsTab { General, LocalFolders, Downloads, Privacy, About, ShareLinks };

/// What stands in the settings' tabs. Each area of the main window hands in its own part once, as it does with its
/// `Activity`. A tab without any isn't shown.
class SettingsContents
{
public:
    /// Makes the part anew each time that the tab is shown.
    using Part = std::function<void(StackPanel& content)>;

    void Add(SettingsTab tab, Part part) { m_parts[tab].push_back(std::move(part)); }
    /// Each tab's parts, in the order in which they were added.
    const std::map<SettingsTab, std::vector<Part>>& Parts() const { return m_parts; }

private:
    std::map<SettingsTab, std::vector<Part>> m_parts;
};

/// The frame of the settings page: its tabs, and what stands in the chosen one.
class SettingsPanel : public Border
{
public:
    /// `back` leads to the workspace.
    SettingsPanel(const SettingsContents& contents, std::function<void()> back);

    /// Shows a tab, built anew even if it is shown already. One without content is ignored.
    void ShowTab(SettingsTab tab);
    SettingsTab CurrentTab() const { return m_tab; }
    void FocusTab() { m_tabs.at(m_tab)->FocusVisibly(); }

    /// Adds a card to the tab. Returns what holds its texts and whatever else comes below them.
    static StackPanel* AddSection(StackPanel& content, const QString& title, const QStringList& texts = {});
    static TextBlock* Label(const QString& text, bool heading = false);
    template <class Kind = Button>
    static Kind* MakeButton(const QString& text, std::function<void()> click)
    {
        return new Kind(text, std::move(click), {.Style = "secondary", .Height = 34, .Padding = {12, 0}});
    }

private:
    const SettingsContents& m_contents;
    std::map<SettingsTab, Button*> m_tabs;
    StackPanel* const m_content;
    ScrollViewer* const m_viewer;
    SettingsTab m_tab = SettingsTab::General;
};

}
