/*
 * Turns a short description into the bytes of a file. "document" leads to the catalogue, "blocks"
 * to stored blocks on the disk, and other descriptions become the seed of noise, so that equal
 * ones give equal bytes. For an upload, Keep stores each block and returns its name, OfBlocks
 * joins the names to a description, and Open later reads the blocks back in that order.
 */
#include "sampleservice/Contents.h"

#include "base/Digest.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QTemporaryFile>

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

// Null for other kinds of descriptions and for unknown versions. The word "document" must be
// followed by an id, as OfDocument writes it.
const DocumentDetail* DocumentOf(const Catalogue& catalogue, const QString& description)
{
    const QStringList parts = description.split(' ');
    return parts[0] == "document" ? catalogue.FindByVersion(QUuid(parts[1])) : nullptr;
}

quint32 SeedOf(const QString& text)
{
    // Eight hexadecimal digits are 32 bits, just what the seed holds, and they are the same in
    // every run.
    return Digest::Of(Digest::Md5, text.toUtf8()).toHex().first(8).toUInt(nullptr, 16);
}

void ReadBlock(const QString& path, qint64 offset, std::span<char> into)
{
    // Each read opens the file anew, so threads share no file position. A short read fails like a
    // missing file.
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered) || !file.seek(offset) ||
        file.read(into.data(), qint64(into.size())) != qint64(into.size()))
        throw Exception(ErrorKind::Io, path + ": " + file.errorString());
}

/// Writes a block, which is complete as soon as it has its name. Whoever comes second has written the same.
void WriteBlock(const QString& path, std::span<const char> block)
{
    MakeFolderOf(path);
    QTemporaryFile file(path + ".XXXXXX");
    if (!file.open() || file.write(block.data(), qint64(block.size())) != qint64(block.size()) || !file.flush())
        throw Exception(ErrorKind::Io, path + ": " + file.errorString());
    // After a successful rename the removal must be off, or the destructor would delete the
    // finished block. After a failed one it stays on and clears the temporary file away.
    file.setAutoRemove(!file.rename(path));
}

Content JoinBlocks(const QStringList& paths, qint64 blockSize, qint64 size)
{
    return {size, [paths, blockSize](qint64 offset, std::span<char> into) {
                while (!into.empty()) {
                    // With blocks of 100 bytes, 50 bytes from offset 280 are the last 20 of the
                    // third block and the first 30 of the fourth.
                    const qint64 start = offset % blockSize;
                    const size_t count = std::min(into.size(), size_t(blockSize - start));
                    ReadBlock(paths[offset / blockSize], start, into.first(count));
                    into = into.subspan(count);
                    offset += qint64(count);
                }
            }};
}

}

// m_temporary is declared before m_folder, so it exists when its path is taken.
Contents::Contents(std::shared_future<Catalogue> catalogue, const QString& folder)
    : m_catalogue(std::move(catalogue)),
      m_temporary(folder.isEmpty() ? std::make_unique<QTemporaryDir>() : nullptr),
      m_folder(folder.isEmpty() ? m_temporary->path() : folder)
{
}

Contents::~Contents() = default;

QString Contents::OfDocument(const DocumentDetail& document)
{
    return "document " + GuidText(document.Versions[0].Id);
}

QString Contents::OfBlocks(const QStringList& blocks, int blockSize)
{
    return "blocks " + QString::number(blockSize) + " " + blocks.join(' ');
}

Content Contents::Open(const QString& description, qint64 size) const
{
    if (const DocumentDetail* document = DocumentOf(m_catalogue.get(), description))
        return m_catalogue.get().File(*document);
    const QStringList parts = description.split(' ');
    if (parts[0] != "blocks")
        return MakeNoise(size, SeedOf(description));
    // The names follow the kind and the block size. Their paths are worked out now, so the reader
    // needs only the files, not this object's members.
    QStringList paths;
    for (const QString& block : parts.sliced(2))
        paths.push_back(PathOf(block));
    return JoinBlocks(paths, parts[1].toLongLong(), size);
}

std::chrono::milliseconds Contents::Pace(const QString& description) const
{
    const DocumentDetail* document = DocumentOf(m_catalogue.get(), description);
    return document ? m_catalogue.get().Pace(*document) : 0ms;
}

QString Contents::Keep(std::span<const char> block) const
{
    const QString name = Digest::Of(Digest::Md5, block).toHex();
    // Two threads may both find the block missing and both write it, which WriteBlock allows.
    if (!Has(name, qint64(block.size())))
        WriteBlock(PathOf(name), block);
    return name;
}

bool Contents::Has(const QString& block, qint64 size) const
{
    const QFileInfo file(PathOf(block));
    return file.exists() && file.size() == size;
}

QString Contents::PathOf(const QString& block) const
{
    return m_folder + "/" + block;
}

}
