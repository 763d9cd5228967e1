#pragma once

#include "base/DateTime.h"

#include <QString>

#include <span>

namespace Quillmere {

/// A regular file that is open for reading, from any thread, while others may write to it.
class InputFile
{
public:
    /// Refuses all that isn't a file, without waiting for the other end of a pipe.
    explicit InputFile(const QString& path);
    ~InputFile();
    InputFile(const InputFile&) = delete;
    InputFile& operator=(const InputFile&) = delete;

    struct Version
    {
        qint64 Size = 0;
        DateTime ModifiedAt;

        bool operator==(const Version&) const = default;
    };
    /// The version of the open file, whatever has its name by now.
    Version CurrentVersion() const;

    /// Returns how many bytes came; 0 is the end.
    size_t Read(qint64 offset, std::span<char> into) const;

private:
    const QString m_path;
    const int m_handle;
};

}
