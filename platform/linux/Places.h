#pragma once

#include <QByteArray>
#include <QString>

#include <source_location>
#include <span>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>

namespace Quillmere {

/// A name in an open folder, as bytes: old archives leave names that no `QString` can hold. Trees whose paths are too
/// long for the system can be walked this way, too.
struct Place
{
    int Folder = AT_FDCWD; // where `Name` may be a whole path
    QByteArray Name = "";
};

/// Throws what the current `errno` means for the place.
[[noreturn]] void ThrowFor(const Place& place, std::source_location where = std::source_location::current());

/// A file or folder while it is open.
class OpenPlace
{
public:
    /// `flags` as the system has them. A link is refused, and no pipe is waited for.
    OpenPlace(const Place& place, int flags, mode_t mode = 0);
    OpenPlace(const OpenPlace&) = delete;
    ~OpenPlace();

    operator int() const { return m_handle; }
    struct stat Status() const;

    /// Returns how many bytes came; 0 is the end.
    size_t Read(std::span<char> into) const;
    void Write(std::span<const char> bytes) const;

    /// Works like `lseek`, but throws when it fails. Returns -1 when there is no more data, or no hole, to be found.
    off_t Seek(off_t offset, int whence) const;
    void Resize(off_t size) const;

    /// Closes the file, and tells what the destructor can't: that a file server hasn't taken what was written.
    void Close();

private:
    const Place m_place;
    int m_handle;
};

struct stat StatusOf(const Place& place);

/// The names of all that lies in the folder itself.
std::vector<QByteArray> NamesIn(const OpenPlace& folder);

/// Deletes a file, or a folder with all that is in it, as far as possible.
void RemoveTree(const Place& place) noexcept;

}
