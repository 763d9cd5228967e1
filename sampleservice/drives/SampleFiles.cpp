#include "sampleservice/drives/SampleFiles.h"

#include "sampleservice/Contents.h"

namespace Quillmere::Sample {

/// Makes the folder of a path, where it is missing, and those above it.
static QUuid FolderOf(const QString& path, std::map<QString, QUuid>& folders, std::vector<DriveFile>& tree,
                      const DateTime& now)
{
    const qsizetype slash = path.lastIndexOf('/');
    if (slash < 0)
        return {};
    const auto [folder, isNew] = folders.try_emplace(path.first(slash));
    if (isNew) {
        const QUuid above = FolderOf(folder->first, folders, tree, now);
        folder->second = QUuid::createUuid();
        tree.push_back({.Id = folder->second,
                        .Folder = above,
                        .Name = folder->first.section('/', -1),
                        .IsDirectory = true,
                        .ModifiedAt = now});
    }
    return folder->second;
}

std::vector<SampleFile> ManyFiles(const QString& folder, int count)
{
    std::vector<SampleFile> files;
    for (int number = 1; number <= count; number++)
        files.push_back({QString("%1/资料_%2.pdf").arg(folder).arg(number, 5, 10, QChar('0')), 4096 + number});
    return files;
}

std::vector<DriveFile> MakeTree(const std::vector<SampleFile>& files, const DateTime& now)
{
    std::map<QString, QUuid> folders;
    std::vector<DriveFile> tree;
    for (const SampleFile& file : files) {
        const QUuid folder = FolderOf(file.Path, folders, tree, now);
        if (!file.Path.endsWith('/'))
            tree.push_back({.Id = QUuid::createUuid(),
                            .Folder = folder,
                            .Name = file.Path.section('/', -1),
                            .SizeBytes = file.SizeBytes,
                            .ModifiedAt = now,
                            .Content = file.Content.isEmpty() ? Contents::OfNoise(file.Path) : file.Content});
    }
    return tree;
}

}
