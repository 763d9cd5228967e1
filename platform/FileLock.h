#pragma once

#include <QString>

#include <chrono>
#include <memory>
#include <span>

namespace Quillmere {

/// A file that is open for its owner alone: every other `FileLock` on it, in this process or another, is refused. Not
/// for several threads at once, but `Flush` may run beside the rest.
class FileLock
{
public:
    /// Who may read a file that is made here. `Usual` is what the user's other files have.
    enum class Access { UserOnly, Usual };

    /// Opens the file, and makes it if it is missing. Never waits: a file that another holds is `ErrorKind::InUse`.
    /// Links, pipes and devices are refused.
    explicit FileLock(const QString& path, Access access = Access::UserOnly);
    /// Opens a file that others hold for moments only: waits for it, but not for ever.
    static FileLock Await(const QString& path, std::chrono::milliseconds limit = std::chrono::seconds(10));
    ~FileLock();
    FileLock(FileLock&&) noexcept;
    FileLock& operator=(FileLock&&) noexcept;

    const QString& Path() const { return m_path; }
    qint64 Size() const;

    // Reading and writing go on from one position, which begins at 0.

    /// Returns how many bytes came; 0 is the end.
    size_t Read(std::span<char> into);
    void Write(std::span<const char> bytes);
    void Rewind();
    /// Cuts the file and goes on from there.
    void Truncate(qint64 size);
    /// Throws `ErrorKind::DiskFull` when the disk has no room for a file of this size, as far as it tells.
    void RequireRoom(qint64 size) const;
    /// Takes room on the disk for a file of this size, so that writing it can't fail for want of it. `Size` stays.
    void Reserve(qint64 size);
    /// Returns when the content is on the disk.
    void Flush();

    /// Gives the file another name, for good when it returns, and keeps it locked. A taken name is
    /// `ErrorKind::AlreadyExists`.
    void Rename(const QString& target);
    void Remove();

private:
    struct Handle;

    void CheckName() const;

    QString m_path;
    std::unique_ptr<Handle> m_handle;
};

}
