#pragma once

#include "base/Errors.h"

#include <QByteArray>

#include <memory>
#include <optional>
#include <vector>

struct zip;

namespace Quillmere {

struct ZipFile
{
    QString Name; // with the folders that it lies in: "a/b.txt"
    QByteArray Content;
    bool IsProgram = false; // may be executed
};

/// A zip container that holds these files. The same ones give the same container.
QByteArray MakeZip(const std::vector<ZipFile>& files);

/// How much a reader is ready to take out of a container.
struct ZipLimits
{
    size_t Files;
    qint64 Bytes;
};

/// Thrown when a container holds more than its reader takes. The kind is `InvalidData`, as for a damaged one.
class ZipLimitException : public Exception
{
public:
    ZipLimitException(std::source_location place = std::source_location::current())
        : Exception(ErrorKind::InvalidData, "A zip container holds more than expected", place)
    {
    }
};

/// Reads a zip container, which may come from a stranger: what it declares is checked against the limits at once, and
/// its content against what it declared.
class ZipReader
{
public:
    /// A file, folder or link as the container's directory describes it.
    struct Entry
    {
        QString Name;
        qint64 Size = 0;
        bool IsFile = false; // neither a folder nor a link
        bool IsProgram = false;
    };

    ZipReader(const QByteArray& container, const ZipLimits& limits);

    /// All entries, in the container's order. Names can occur twice; the first counts.
    const std::vector<Entry>& Entries() const { return m_entries; }

    /// The file with exactly this name, or nothing. The limit holds for all that is read together.
    std::optional<QByteArray> Read(const QString& name);

private:
    QByteArray ReadAt(size_t index);

    const QByteArray m_container; // `m_zip` reads in it
    const std::unique_ptr<zip, void (*)(zip*)> m_zip;
    std::vector<Entry> m_entries;
    qint64 m_bytesLeft;
};

}
