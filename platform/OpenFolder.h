#pragma once

#include "base/DateTime.h"

#include <memory>
#include <optional>
#include <string>

namespace Quillmere {

enum class FileType {
    File,
    Folder,
    Other, // links, pipes, devices
};

struct FileStatus
{
    FileType Type = FileType::Other;
    qint64 Size = 0;
    DateTime ModifiedAt;
    quint64 Id = 0; // stays when it is renamed; unique on its disk
};

/// A folder that is being read, for code that reads thousands of them. Paths and names are bytes, as a `QString` can't
/// carry all of them.
class OpenFolder
{
public:
    /// A link is refused.
    explicit OpenFolder(const std::string& path);
    ~OpenFolder();
    OpenFolder(OpenFolder&&) noexcept;

    /// The folder's status when it was opened.
    const FileStatus& Status() const { return m_status; }
    /// A path that leads to this folder, whatever has its name by now.
    std::string Link() const;

    struct Entry
    {
        const char* Name; // until the next one is asked for
        FileType Type;
    };
    /// The next entry, in no order. None at the end.
    std::optional<Entry> Next();

    /// The status of an entry. None if there is no such entry, or nothing can be told of it.
    std::optional<FileStatus> StatusOf(const char* name) const;

private:
    struct Handle;

    std::string m_path;
    std::unique_ptr<Handle> m_handle;
    FileStatus m_status;
};

}
