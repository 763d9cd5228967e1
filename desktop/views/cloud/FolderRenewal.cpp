#include "desktop/views/cloud/FolderRenewal.h"

namespace Quillmere {

FolderRenewal::FolderRenewal(const ListItems<CloudFile>& before)
{
    for (int row = 0; row < before.Count(); row++)
        m_before.insert(before[row].Id);
}

void FolderRenewal::Add(const List<CloudFile>& part)
{
    const auto known =
        std::ranges::count_if(part, [this](const QUuid& id) { return m_before.contains(id); }, &CloudFile::Id);
    m_files.insert(m_files.end(), part.begin(), part.end());
    m_known += int(known);
    m_isBehind = known == 0;
}

bool FolderRenewal::Covers(int rows) const
{
    return Count() >= rows && (m_isBehind || m_known >= std::min(rows, int(m_before.size())));
}

}
