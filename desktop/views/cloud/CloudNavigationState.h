#pragma once

#include "desktop/shell/Locations.h"

#include <QHash>
#include <QStringList>

#include <vector>

namespace Quillmere {

/// Where the user is in one of their drives, and the way back. A drive doesn't always tell where a folder lies; what
/// its pages tell is remembered, and what isn't known is left out of the path.
class CloudNavigationState
{
public:
    /// The drive's own folder. All others have GUIDs.
    static inline const QString Root = "root";

    const QString& CurrentId() const { return m_current; }
    /// The folder above. Absent at the root, and where it isn't known.
    QString ParentId() const;
    /// The path, root first. A part without an id and a name stands for folders that aren't known.
    std::vector<CloudLocation> Path() const;
    /// Through how many folders `Back` leads.
    int WayBack() const { return int(m_history.size()); }

    // These tell whether the user is in another folder now.

    /// What was learnt of where the folder lies only holds when the folder was found here, and not by a search.
    bool Enter(const QString& id, const QString& name, bool isFoundHere);
    /// Goes to a folder of the path.
    bool Jump(const QString& id);
    bool Back();
    bool Up();

    // What the drive tells.

    /// Takes note of where the current folder lies.
    void ObservePage(const QString& parentId);
    /// Takes note of what lies in the current folder.
    void ObserveDirectChildren(const QStringList& ids);
    void ObserveName(const QString& id, const QString& name);

private:
    struct Node
    {
        QString Name;
        QString ParentId; // absent while it isn't known
    };

    bool MoveTo(const QString& id);

    QHash<QString, Node> m_nodes; // all but the root
    std::vector<QString> m_history;
    QString m_current = Root;
};

}
