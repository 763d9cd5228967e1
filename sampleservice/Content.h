#pragma once

#include <QByteArray>
#include <QString>

#include <algorithm>
#include <functional>
#include <span>

namespace Quillmere::Sample {

/// The bytes of a file or a reply. They are asked for as they are sent, so that a file can be larger than the memory.
struct Content
{
    Content() = default;
    Content(qint64 size, std::function<void(qint64 offset, std::span<char> into)> copy)
        : Size(size), Copy(std::move(copy))
    {
    }
    Content(const QByteArray& bytes)
        : Content(bytes.size(), [bytes](qint64 offset, std::span<char> into) {
              std::copy_n(bytes.begin() + offset, into.size(), into.begin());
          })
    {
    }

    qint64 Size = 0;
    std::function<void(qint64 offset, std::span<char> into)> Copy; // from any thread, never beyond the size
};

/// As many bytes as wanted, which look like chance and are the same for the same seed.
Content MakeNoise(qint64 size, quint32 seed);

/// The digest in lower-case hexadecimal.
QString Sha256(const Content& content);

}
