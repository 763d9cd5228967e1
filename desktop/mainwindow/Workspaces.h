#pragma once

#include "desktop/shell/AppSettings.h"
#include "desktop/shell/ViewGuards.h"
#include "desktop/shell/Workspace.h"

namespace Quillmere {

struct MainWindowState;
class Panel;
class Sidebar;

/// The main window's workspaces, of which it shows one, and their entries in the navigation.
class Workspaces
{
public:
    Workspaces(MainWindowState& state, Sidebar& sidebar);

    /// The element in which the workspaces are shown.
    Panel* Places() const { return m_places; }

    /// Adds a workspace, and the entries of the navigation that lead to it.
    void Add(std::unique_ptr<Workspace> workspace, const QStringList& entries);

    /// Nothing is shown until `Start`, so that the window's first frame doesn't wait for it.
    void ChooseFirst(AppSettings::Workspace wanted);
    void Start();

    /// The workspace that is shown, or will be.
    Workspace& Shown() const { return *m_shown; }
    /// What to open at the program's next start.
    AppSettings::Workspace Kind() const;

    /// The workspace to which an entry of the navigation leads; null without one.
    Workspace* Find(const QString& entry) const;
    bool Has(const QString& entry) const { return Find(entry); }
    /// The search text with which the user last left the workspace of this entry.
    QString LeftSearchText(const QString& entry) const;

    /// Opens a workspace, as the user does in the navigation.
    void Open(const QString& entry);
    /// Shows a workspace as it was left.
    void Show(Workspace& workspace);

    /// The user is being led to a workspace, be it the one that is shown.
    Event<> Entering;
    /// Another workspace is shown, or what one of them tells the window has changed.
    Event<> Changed;
    /// The workspace that is shown wants the user to type into the search box.
    Event<> SearchBoxWanted;

private:
    int PlaceOf(const Workspace* workspace) const;

    MainWindowState& m_state;
    Sidebar& m_sidebar;
    Panel* const m_places;
    std::vector<std::unique_ptr<Workspace>> m_workspaces;
    std::map<QString, Workspace*> m_entries;
    Workspace* m_shown = nullptr;
    WorkspaceSearchState m_searchTexts;
};

}
