/*
 * Holds the links of the folder tree and counts what is pending in it. Each folder's count covers
 * itself and all below, and `Insert`, `Remove` and `SetPending` pass every difference up through
 * the parents, so `HasPending` needs no walk.
 */
#include "core/local/index/IndexedFolder.h"

namespace Quillmere {

std::string IndexedFolder::Path() const
{
    // The top's name is its whole path: "/a/" with "b" in it gives "/a/b/".
    return m_parent ? m_parent->Path() + m_name + '/' : m_name;
}

bool IndexedFolder::Contains(const IndexedFolder* folder) const
{
    while (folder && folder != this)
        folder = folder->m_parent;
    return folder;
}

IndexedFolder::Pointer IndexedFolder::Find(std::string_view name) const
{
    const auto folder = m_folders.find(name);
    return folder == m_folders.end() ? nullptr : folder->second;
}

void IndexedFolder::Insert(const std::string& name, const Pointer& folder)
{
    folder->m_name = name;
    folder->m_parent = this;
    m_folders.emplace(name, folder);
    CountPending(folder->m_pendingCount);
}

IndexedFolder::Pointer IndexedFolder::Remove(std::string_view name)
{
    const auto place = m_folders.find(name);
    if (place == m_folders.end())
        return nullptr;
    const Pointer folder = place->second;
    m_folders.erase(place);
    // Counted from this folder upwards: the one taken out keeps its own count, which `Insert` adds
    // at its new place.
    CountPending(-folder->m_pendingCount);
    folder->m_parent = nullptr;
    return folder;
}

void IndexedFolder::ForEach(const std::function<void(IndexedFolder&)>& action)
{
    action(*this);
    for (const auto& [name, folder] : m_folders)
        folder->ForEach(action);
}

void IndexedFolder::Forget()
{
    m_isForgotten = true;
    m_parent = nullptr;
    m_isPending = false;
    m_pendingCount = 0;
}

void IndexedFolder::SetPending(bool isPending)
{
    // Setting the same state twice must not count twice.
    if (m_isPending != isPending)
        CountPending(isPending ? 1 : -1);
    m_isPending = isPending;
}

void IndexedFolder::CountPending(int change)
{
    for (IndexedFolder* folder = this; folder; folder = folder->m_parent)
        folder->m_pendingCount += change;
}

}
