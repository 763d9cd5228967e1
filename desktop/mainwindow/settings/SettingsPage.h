#pragma once

#include "desktop/panels/SettingsPanel.h"

namespace Quillmere {

struct KeyPress;
struct MainWindowState;
class Workspaces;

/// The settings cover the workspace on display, which stays as it was. Every change is saved at once.
class SettingsPage
{
public:
    SettingsPage(MainWindowState& state, const Workspaces& workspaces);

    /// The element in which the settings are shown.
    Element* Place() const { return m_place; }

    /// Makes the page anew and opens it. Refused while the user's files are being worked on. A `wanted` tab gets the
    /// keyboard's focus: what led the user there may have gone.
    void Open(std::optional<SettingsTab> wanted = {});
    void Close();
    bool IsOpen() const { return m_place->IsShown(); }
    /// Closes the page on Escape. While it is open, no key goes to the workspace.
    void HandleKey(KeyPress& key);

    /// The page was opened or closed, or the window's look was set.
    Event<> Changed;

private:
    void FillGeneral(StackPanel& content);

    MainWindowState& m_state;
    const Workspaces& m_workspaces;
    Border* const m_place = new Border({.Visible = false});
};

}
