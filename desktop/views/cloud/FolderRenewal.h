#pragma once

#include "core/service/CloudFiles.h"
#include "ui/ListItems.h"

#include <QSet>

namespace Quillmere {

/// Reads a folder's list anew, part by part, while the old one still stands there and is used.
class FolderRenewal
{
public:
    explicit FolderRenewal(const ListItems<CloudFile>& before);

    void Add(const List<CloudFile>& part);
    /// Whether the files of the first `rows` are here again, wherever they stand now. Those that are gone aren't waited
    /// for: a part without any of the old list's files lies behind it.
    bool Covers(int rows) const;

    int Count() const { return int(m_files.size()); }
    std::vector<CloudFile> TakeFiles() { return std::move(m_files); }

private:
    QSet<QUuid> m_before;
    std::vector<CloudFile> m_files;
    int m_known = 0; // of those before
    bool m_isBehind = false;
};

}
