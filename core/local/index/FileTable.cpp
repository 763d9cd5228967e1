/*
 * Strings all names together and notes where each ends; a name begins where the one before it
 * ends, so files are only appended, and `Replace` builds a new table.
 */
#include "core/local/index/FileTable.h"

namespace Quillmere {

void FileTable::Add(std::string_view name, qint64 size, DateTime modifiedAt)
{
    m_names += '/';
    m_names += name;
    m_files.push_back({modifiedAt.Ticks, size, uint32_t(m_names.size())});
    m_newest = std::max(m_newest, modifiedAt.Ticks);
}

// `names` must cover the names in `newer`, or a file would be there twice. Building anew also lets
// `m_newest` fall when the newest file goes.
void FileTable::Replace(const std::set<std::string, std::less<>>& names, const FileTable& newer)
{
    FileTable result;
    const auto take = [&](const FileTable& from, auto isTaken) {
        for (size_t i = 0; i < from.m_files.size(); ++i)
            if (const std::string_view name = from.NameOf(i); isTaken(name))
                result.Add(name, from.m_files[i].Size, from.m_files[i].ModifiedAt());
        for (const std::string& name : from.m_unreadable)
            if (isTaken(name))
                result.AddUnreadable(name);
    };
    take(*this, [&](std::string_view name) { return !names.contains(name); });
    take(newer, [](std::string_view) { return true; });
    result.Pack();
    *this = std::move(result);
}

std::string_view FileTable::NameOf(size_t file) const
{
    // After "a.txt" and "b", the names are "/a.txt/b" with ends 6 and 8: file 1 begins at 6, and
    // skipping the slash leaves "b".
    const size_t begin = file == 0 ? 0 : m_files[file - 1].NameEnd;
    return Names().substr(begin + 1, m_files[file].NameEnd - begin - 1);
}

void FileTable::Pack()
{
    m_files.shrink_to_fit();
    m_names.shrink_to_fit();
}

}
