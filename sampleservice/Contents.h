#pragma once

#include "sampleservice/Catalogue.h"

#include <future>
#include <memory>

class QTemporaryDir;

namespace Quillmere::Sample {

/// The bytes of the files in the drives, which the drives know by a description. Uploads lie on the disk, each block
/// once, by its MD5. Safe to use from any thread.
class Contents
{
public:
    /// Without a folder, the blocks go with this object.
    Contents(std::shared_future<Catalogue> catalogue, const QString& folder);
    ~Contents();

    static QString OfDocument(const DocumentDetail& document);
    static QString OfNoise(const QString& seed) { return "noise " + seed; }
    /// Describes a file of blocks that `Keep` has returned. All but the last one have `blockSize` bytes.
    static QString OfBlocks(const QStringList& blocks, int blockSize);

    Content Open(const QString& description, qint64 size) const;
    /// How long the file servers wait before each 8 KiB.
    std::chrono::milliseconds Pace(const QString& description) const;

    /// Returns the block's MD5 in hexadecimal digits.
    QString Keep(std::span<const char> block) const;
    bool Has(const QString& block, qint64 size) const;

private:
    QString PathOf(const QString& block) const;

    const std::shared_future<Catalogue> m_catalogue;
    const std::unique_ptr<QTemporaryDir> m_temporary;
    const QString m_folder;
};

}
