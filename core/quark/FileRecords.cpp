/*
 * Turns the Quark drive's records into those shared by both drives; the file's id also serves as
 * its version.
 */
#include "core/quark/FileRecords.h"

#include "core/drives/FolderTree.h"

namespace Quillmere {

namespace {

/// Reads Unix time in seconds or, from 2001 on, in milliseconds.
DateTime TimeOf(qint64 updatedAt)
{
    const qint64 known = std::max<qint64>(updatedAt, 0);
    // 1'700'000'000 is taken as seconds and becomes 1'700'000'000'000 ms, while a value above the
    // limit is already in milliseconds. Multiplying can't overflow, as the factor is at most
    // 10^12.
    const std::chrono::milliseconds time(known > 1'000'000'000'000 ? known : known * 1000);
    // The latest time that a 64-bit count of nanoseconds can hold; later ones are cut to it.
    constexpr auto latest = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::nanoseconds::max());
    return DateTime::FromUnixTime(std::min(time, latest));
}

}

CloudFile ToCloudFile(const QuarkEntry& entry)
{
    return {.Id = entry.Id,
            .VersionId = entry.Id,
            .Name = entry.Name,
            .IsDirectory = entry.IsDirectory,
            .SizeBytes = entry.SizeBytes,
            .ModifiedAt = entry.UpdatedAt ? TimeOf(*entry.UpdatedAt) : DateTime(),
            .Provider = "quark"};
}

FolderPage ToFolderPage(const QuarkPage& page)
{
    std::vector<CloudFile> files;
    for (const QuarkEntry& entry : page.Items)
        files.push_back(ToCloudFile(entry));
    return {std::move(files), page.HasMore, page.Cursor};
}

}
