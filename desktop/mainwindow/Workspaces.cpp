#include "desktop/mainwindow/Workspaces.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/Sidebar.h"
#include "desktop/panels/NavigationPane.h"

#include <algorithm>

namespace Quillmere {

namespace {

struct StartPlace
{
    AppSettings::Workspace Kind;
    const char* Entry;
};

/// What can open at the start. A place that doesn't exist gives way to the next.
constexpr StartPlace StartPlaces[] = {
    {{.Local = true, .Cloud = true}, "我的网盘"},
    {{.Local = true, .Cloud = false}, "本地文件"},
    {{.Local = false, .Cloud = false}, "全部资料"},
};

}

Workspaces::Workspaces(MainWindowState& state, Sidebar& sidebar)
    : m_state(state), m_sidebar(sidebar), m_places(new Grid("*", "*"))
{
}

void Workspaces::Add(std::unique_ptr<Workspace> workspace, const QStringList& entries)
{
    Workspace* const added = workspace.get();
    for (const QString& entry : entries) {
        m_entries[entry] = added;
        m_sidebar.Add(new NavigationItem(entry, [=, this] { Open(entry); }));
    }
    m_places->Add(added->Root())->Show(false);
    added->Changed += [this] { Changed(); };
    added->SearchBoxWanted += [=, this] {
        if (added == m_shown)
            SearchBoxWanted();
    };
    m_workspaces.push_back(std::move(workspace));
}

Workspace* Workspaces::Find(const QString& entry) const
{
    const auto found = m_entries.find(entry);
    return found == m_entries.end() ? nullptr : found->second;
}

void Workspaces::ChooseFirst(AppSettings::Workspace wanted)
{
    const auto* place = std::ranges::find(StartPlaces, wanted, &StartPlace::Kind);
    while (!(m_shown = Find(place->Entry)))
        ++place;
}

AppSettings::Workspace Workspaces::Kind() const
{
    const auto* place =
        std::ranges::find_if(StartPlaces, [this](const StartPlace& one) { return Find(one.Entry) == m_shown; });
    return place == std::end(StartPlaces) ? AppSettings::Workspace() : place->Kind;
}

int Workspaces::PlaceOf(const Workspace* workspace) const
{
    return int(std::ranges::find(m_workspaces, workspace, &std::unique_ptr<Workspace>::get) - m_workspaces.begin());
}

QString Workspaces::LeftSearchText(const QString& entry) const
{
    return m_searchTexts.TextOf(PlaceOf(Find(entry)));
}

void Workspaces::Start()
{
    m_state.SearchText = m_searchTexts.SwitchTo(PlaceOf(m_shown), m_state.SearchText);
    m_shown->Root()->Show(true);
    Changed();
    m_shown->Activate();
}

void Workspaces::Show(Workspace& workspace)
{
    Entering();
    if (&workspace == m_shown)
        return;
    m_shown->Root()->Show(false);
    m_shown->Deactivate();
    m_shown = &workspace;
    Start();
}

void Workspaces::Open(const QString& entry)
{
    Workspace& workspace = *m_entries.at(entry);
    const bool isReturning = &workspace != m_shown;
    Show(workspace);
    workspace.Open(entry, isReturning);
    Changed();
}

}
