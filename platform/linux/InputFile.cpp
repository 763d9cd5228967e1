/*
 * Keeps a regular file open for reading, so that version and content come from the same file even
 * if its path is given to another.
 */
#include "platform/InputFile.h"

#include "base/Errors.h"

#include <QFile>

#include <cerrno>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Quillmere {

namespace {

int Open(const QString& path)
{
    // O_NONBLOCK keeps a named pipe without a writer from holding up the open; the type check then
    // refuses it.
    const int handle = ::open(QFile::encodeName(path), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (handle < 0)
        ThrowSystemError(errno, path);
    struct stat status;
    if (::fstat(handle, &status) == 0 && S_ISREG(status.st_mode))
        return handle;
    ::close(handle);
    throw Exception::ForUser(ErrorKind::Io, "请选择文件。");
}

}

InputFile::InputFile(const QString& path) : m_path(path), m_handle(Open(path)) {}

InputFile::~InputFile()
{
    ::close(m_handle);
}

InputFile::Version InputFile::CurrentVersion() const
{
    struct stat status;
    if (::fstat(m_handle, &status) != 0)
        ThrowSystemError(errno, m_path);
    const auto time = std::chrono::seconds(status.st_mtim.tv_sec) + std::chrono::nanoseconds(status.st_mtim.tv_nsec);
    return {status.st_size, DateTime::FromUnixTime(time)};
}

size_t InputFile::Read(qint64 offset, std::span<char> into) const
{
    // `pread` leaves the shared position alone, so each call stands by itself. It may return less
    // than asked, and 0 at the end.
    const ssize_t count = TEMP_FAILURE_RETRY(::pread(m_handle, into.data(), into.size(), offset));
    if (count < 0)
        ThrowSystemError(errno, m_path);
    return size_t(count);
}

}
