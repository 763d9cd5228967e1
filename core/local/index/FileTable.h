#pragma once

#include "base/DateTime.h"

#include <limits>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Quillmere {

/// The files of one folder. They are packed, as an index holds millions.
class FileTable
{
public:
    struct File
    {
        DateTime ModifiedAt() const { return {Ticks}; }

        qint64 Ticks;
        qint64 Size;
        uint32_t NameEnd; // in `Names`
    };

    void Add(std::string_view name, qint64 size, DateTime modifiedAt);
    /// Counts a file or folder that can't be found, because no `QString` carries its name.
    void AddUnreadable(std::string_view name) { m_unreadable.emplace_back(name); }

    /// Forgets what has one of these names, and adds the newer files.
    void Replace(const std::set<std::string, std::less<>>& names, const FileTable& newer);

    const std::vector<File>& Files() const { return m_files; }
    std::string_view NameOf(size_t file) const;
    /// The names of all files, each behind a slash, so that a text is only found within one name, or from its start.
    std::string_view Names() const { return m_names; }
    size_t UnreadableNames() const { return m_unreadable.size(); }
    /// When the newest file was modified, in ticks.
    qint64 Newest() const { return m_newest; }

    /// Takes no more memory than it needs.
    void Pack();

private:
    std::vector<File> m_files;
    std::string m_names;
    std::vector<std::string> m_unreadable;
    qint64 m_newest = std::numeric_limits<qint64>::min();
};

}
