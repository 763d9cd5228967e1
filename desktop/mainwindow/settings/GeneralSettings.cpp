/*
 * Offers two settings that are saved as soon as the user changes them: the start page, kept in the
 * program's settings, and the sidebar, kept in the window preferences file. Both save through
 * SettingsAction, which reports failures, and hand ShowSaved to their SelectionCommit, so that the
 * control can go back to the stored value.
 */
#include "desktop/mainwindow/settings/GeneralSettings.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/settings/SettingsAction.h"

namespace Quillmere {

StartPageSetting::StartPageSetting(MainWindowState& state) : VStack(8), m_state(state)
{
    for (const char* page : {"恢复上次使用的位置", "全部资料", "本地文件"}) // as `StartupPage` counts them
        m_pages.push_back(Add(new RadioButton(page, "startup-page")));
    // The stored page is checked before the handlers are attached, so that filling the control
    // doesn't save anything.
    ShowSaved();
    for (int page = 0; page < int(m_pages.size()); page++) {
        m_pages[size_t(page)]->CheckedChanged += [=, this] {
            // A button also reports when it loses its check. Going from page 0 to page 2, only
            // button 2 is checked and saves.
            if (m_pages[size_t(page)]->IsChecked())
                Save(page);
        };
    }
}

void StartPageSetting::Save(int page)
{
    SettingsAction(m_state, [=, this] {
        m_commit.Run([=, this] { m_state.ChangeSettings([=](AppSettings& settings) { settings.StartupPage = page; }); },
                     [this] { ShowSaved(); });
    });
}

void StartPageSetting::ShowSaved()
{
    // The stored number is used directly as an index, so it must be 0, 1 or 2.
    m_pages[size_t(m_state.Settings.StartupPage)]->Check(true);
}

SidebarSetting::SidebarSetting(MainWindowState& state, std::function<void()> changed)
    : CheckBox("默认展开侧边栏"),
      m_state(state),
      m_changed(std::move(changed)),
      m_file(WindowPreferences::Filename(state.DataFolder))
{
    ShowSaved();
    CheckedChanged +=
        [this] { SettingsAction(m_state, [this] { m_commit.Run([this] { Save(); }, [this] { ShowSaved(); }); }); };
}

/// Saves this setting alone. All else that the file holds about the window stays.
void SidebarSetting::Save()
{
    WindowPreferences saved = WindowPreferences::Load(m_file);
    saved.CollapsedNavigation = !IsChecked();
    saved.Save(m_file, true);
    // The running state follows only after the file was written. If saving throws, neither the
    // state nor the listener learns of a change.
    m_state.Preferences.CollapsedNavigation = saved.CollapsedNavigation;
    m_changed();
}

void SidebarSetting::ShowSaved()
{
    // Reads the file and not m_state.Preferences, which may differ from it during a run. The check
    // box means the opposite of the stored flag.
    Check(!WindowPreferences::Load(m_file).CollapsedNavigation);
}

}
