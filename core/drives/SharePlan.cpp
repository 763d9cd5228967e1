#include "core/drives/SharePlan.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/drives/LocalNames.h"
#include "core/local/FileNames.h"
#include "core/service/HashedFile.h"
#include "core/service/LibraryException.h"

#include <QFileInfo>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr size_t MostItems = 10'000;
constexpr int MostNumberedNames = 10'001;
constexpr qsizetype LongestExtension = 32, LongestPathBytes = 4'095;

void Require(bool condition, const char* message, std::source_location place = std::source_location::current())
{
    if (!condition)
        throw Exception::ForUser(ErrorKind::InvalidData, message, place);
}

/// Adds numbers that keep equal names apart: "a (5-1).pdf".
QString NumberedName(const QString& name, int index, int number)
{
    const QString extension = Truncated(Extension(name), LongestExtension);
    const QString end = QString(" (%1-%2)").arg(index).arg(number) + extension;
    QString stem =
        Truncated(name.chopped(Extension(name).size()), std::max<qsizetype>(1, LongestLocalName - end.size()));
    while (stem.size() > 1 && (stem + end).toUtf8().size() > LongestLocalNameBytes)
        stem = Truncated(stem, stem.size() - 1);
    return stem + end;
}

class Planner
{
public:
    Planner(const ShareJob& job, const QString& destination, const QStringList& companions)
        : m_job(job), m_destination(destination), m_companions(companions)
    {
    }

    std::vector<QString> Plan()
    {
        for (size_t i = 0; i < m_job.Items.size(); i++)
            Add(int(i), m_job.Items[i]);
        return std::move(m_paths);
    }

private:
    void Add(int index, const ShareItem& item)
    {
        Require(item.Index == index && item.Parent >= -1 && item.Parent < index && item.SizeBytes >= 0 &&
                    (item.Parent == -1 || m_job.Items[size_t(item.Parent)].IsDirectory),
                "分享目录结构无效。");
        const QString& folder = item.Parent == -1 ? m_destination : m_paths[size_t(item.Parent)];
        const QString path = folder + '/' + FreeName(item);
        const QString longest = path + (m_companions.isEmpty() ? "" : m_companions.last());
        Require(longest.toUtf8().size() <= LongestPathBytes, "分享路径无效。");
        m_paths.push_back(path);
    }

    QString FreeName(const ShareItem& item)
    {
        Require(IsOneName(item.Name), "分享名称包含无效路径。");
        const QString name = LocalName(item.Name);
        if (Take(item.Parent, name))
            return name;
        for (int number = 1; number <= MostNumberedNames; number++) {
            const QString numbered = NumberedName(name, item.Index, number);
            if (Take(item.Parent, numbered))
                return numbered;
        }
        throw Exception::ForUser(ErrorKind::InvalidData, "分享名称冲突过多。");
    }

    /// Takes a name, and those of the files that stand beside it during the download. False if one of them is taken.
    bool Take(int folder, const QString& name)
    {
        std::set<QString>& taken = m_taken[folder];
        QStringList names{name.toCaseFolded()};
        for (const QString& companion : m_companions)
            names += (name + companion).toCaseFolded();
        if (std::ranges::any_of(names, [&](const QString& each) { return taken.contains(each); }))
            return false;
        taken.insert(names.begin(), names.end());
        return true;
    }

    const ShareJob& m_job;
    const QString m_destination;
    const QStringList m_companions;
    std::vector<QString> m_paths;
    std::map<int, std::set<QString>> m_taken; // by folder
};

void RequireFittingProgress(const ShareImport& import, const ShareJob& job)
{
    const auto isFile = [&](int index) {
        return index >= 0 && size_t(index) < job.Items.size() && !job.Items[size_t(index)].IsDirectory;
    };
    qint64 total = 0;
    bool overflows = false;
    for (const ShareItem& item : job.Items)
        overflows |= !item.IsDirectory && __builtin_add_overflow(total, item.SizeBytes, &total);
    const bool hasHashes = std::ranges::all_of(import.Hashes, [&](const auto& entry) {
        return entry.first >= 0 && size_t(entry.first) < job.Items.size() && IsSha256(entry.second);
    });
    Require(!overflows && total == job.TotalBytes && std::ranges::all_of(import.Completed, isFile) && hasHashes,
            "分享进度记录无效。");
}

/// Chooses between this version's paths and those of earlier ones, which kept no names free for files that are being
/// downloaded. The earlier paths stay when all files lie there, complete and with their hashes. Otherwise throws when
/// one that has come lies there under a name that it wouldn't get now.
std::vector<QString> WithEarlierNames(const ShareImport& import, const ShareJob& job, std::vector<QString> current,
                                      const std::vector<QString>& earlier)
{
    bool isAllThere = job.Files > 0, isOneThere = false;
    for (const ShareItem& item : job.Items) {
        if (item.IsDirectory)
            continue;
        const size_t index = size_t(item.Index);
        const bool isHashed = import.Hashes.contains(item.Index), isCompleted = import.Completed.contains(item.Index);
        const bool exists = QFileInfo::exists(earlier[index]);
        isAllThere = isAllThere && isHashed && isCompleted && exists;
        isOneThere = isOneThere || ((isHashed || isCompleted) && exists && earlier[index] != current[index]);
    }
    if (isAllThere)
        return earlier;
    if (isOneThere)
        throw LibraryException("QUARK_SHARE_LEGACY_PATH_CONFLICT",
                               "旧任务的文件名称与续传路径冲突，已保留文件和任务，请核对后处理。");
    return current;
}

/// The paths of the items as this version names them.
std::vector<QString> CurrentPaths(const ShareDrive& drive, const ShareImport& import, const ShareJob& job)
{
    const auto files = std::ranges::count_if(job.Items, [](const ShareItem& item) { return !item.IsDirectory; });
    Require(!job.Items.IsEmpty() && job.Items.size() <= MostItems && job.RequestId == import.RequestId &&
                files == job.Files,
            "分享清单无效。");
    std::vector<QString> paths = Planner(job, import.Destination(drive), drive.Companions()).Plan();
    RequireFittingProgress(import, job);
    return paths;
}

}

void CheckShare(const ShareDrive& drive, const ShareImport& import, const ShareJob& job)
{
    CurrentPaths(drive, import, job);
}

std::vector<QString> PlanShare(const ShareDrive& drive, const ShareImport& import, const ShareJob& job)
{
    std::vector<QString> paths = CurrentPaths(drive, import, job);
    if (!drive.HasEarlierNames || (import.Hashes.empty() && import.Completed.empty()))
        return paths;
    const std::vector<QString> earlier = Planner(job, import.Destination(drive), {}).Plan();
    return earlier == paths ? paths : WithEarlierNames(import, job, std::move(paths), earlier);
}

}
