#pragma once

#include "desktop/shell/ViewGuards.h"
#include "ui/CheckBox.h"
#include "ui/Panels.h"

namespace Quillmere {

struct MainWindowState;

/// Which page the program opens at its next start.
class StartPageSetting : public VStack
{
public:
    explicit StartPageSetting(MainWindowState& state);

private:
    void Save(int page);
    void ShowSaved();

    MainWindowState& m_state;
    SelectionCommit m_commit;
    std::vector<RadioButton*> m_pages;
};

/// Whether the navigation shows more than icons. The navigation's own button changes it for this run only.
class SidebarSetting : public CheckBox
{
public:
    SidebarSetting(MainWindowState& state, std::function<void()> changed);

private:
    void Save();
    void ShowSaved();

    MainWindowState& m_state;
    const std::function<void()> m_changed;
    const QString m_file;
    SelectionCommit m_commit;
};

}
