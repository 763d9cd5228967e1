#include "desktop/views/cloud/CloudNavigationState.h"

#include "base/Text.h"

#include <QSet>

#include <algorithm>

namespace Quillmere {

QString CloudNavigationState::ParentId() const
{
    return m_nodes.value(m_current).ParentId;
}

std::vector<CloudLocation> CloudNavigationState::Path() const
{
    std::vector<CloudLocation> path;
    QSet<QString> seen;
    QString id = m_current;
    while (id != Root && !id.isNull() && !seen.contains(id)) {
        const Node node = m_nodes.value(id);
        path.push_back({id, node.Name});
        seen.insert(id);
        id = node.ParentId;
    }
    if (seen.contains(id)) // folders that would lie in one another: only the current one is certain
        path.resize(1);
    if (id != Root)
        path.push_back({});
    path.push_back({Root, "我的网盘"});
    std::ranges::reverse(path);
    return path;
}

bool CloudNavigationState::Enter(const QString& id, const QString& name, bool isFoundHere)
{
    ObserveName(id, name);
    if (id != m_current && !(isFoundHere && m_nodes[id].ParentId == m_current))
        m_nodes[id].ParentId = QString();
    return MoveTo(id);
}

bool CloudNavigationState::MoveTo(const QString& id)
{
    if (id == m_current)
        return false;
    m_history.push_back(std::exchange(m_current, id));
    return true;
}

bool CloudNavigationState::Jump(const QString& id)
{
    const std::vector<CloudLocation> path = Path();
    return !id.isNull() && std::ranges::find(path, id, &CloudLocation::Id) != path.end() && MoveTo(id);
}

bool CloudNavigationState::Back()
{
    if (m_history.empty())
        return false;
    m_current = m_history.back();
    m_history.pop_back();
    return true;
}

bool CloudNavigationState::Up()
{
    const QString parent = ParentId();
    return !parent.isNull() && MoveTo(parent);
}

void CloudNavigationState::ObservePage(const QString& parentId)
{
    if (m_current != Root)
        m_nodes[m_current].ParentId = parentId == m_current ? QString() : parentId;
}

void CloudNavigationState::ObserveDirectChildren(const QStringList& ids)
{
    for (const QString& id : ids)
        if (id != Root && id != m_current)
            m_nodes[id].ParentId = m_current;
}

void CloudNavigationState::ObserveName(const QString& id, const QString& name)
{
    if (id != Root && !IsBlank(name))
        m_nodes[id].Name = name;
}

}
