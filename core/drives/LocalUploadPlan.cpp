#include "core/drives/LocalUploadPlan.h"

#include "base/Errors.h"
#include "core/local/FileNames.h"
#include "core/local/PhysicalEntries.h"
#include "platform/Folders.h"

#include <QFileInfo>
#include <QSet>

#include <filesystem>

namespace Quillmere {

namespace {

constexpr size_t MostItems = 10'000;
constexpr int MostDepth = 64;

Exception TooMany()
{
    return Exception::ForUser(ErrorKind::Io, "所选项目过多，请分批上传。");
}

/// The names in a folder, in an order that doesn't depend on the disk.
std::vector<QString> NamesIn(const QString& folder)
{
    std::vector<QString> names;
    std::error_code error;
    std::filesystem::directory_iterator entry(QFile::encodeName(folder).toStdString(), error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
        names.push_back(QFile::decodeName(entry->path().filename().c_str()));
    if (error)
        ThrowSystemError(error.value(), folder);
    std::ranges::sort(names, {}, [](const QString& name) { return name.toUpper(); });
    return names;
}

class Planner
{
public:
    explicit Planner(std::stop_token stop) : m_stop(std::move(stop)) {}

    void Add(const QString& path, const QString& relative, int depth);
    LocalUploadPlan Plan() const { return {m_items, m_total}; }

private:
    std::vector<QString> Take(const QString& path, const QString& relative, int depth);
    void Take(const LocalUploadItem& item);

    const std::stop_token m_stop;
    std::vector<LocalUploadItem> m_items;
    QSet<QString> m_relatives;
    qint64 m_total = 0;
};

void Planner::Add(const QString& path, const QString& relative, int depth)
{
    ThrowIfCancelled(m_stop);
    if (m_items.size() == MostItems)
        throw TooMany();
    // The failure names the item: the user has to find it among thousands.
    for (const QString& name : Concerning(relative, [&] { return Take(path, relative, depth); }))
        Add(path + "/" + name, relative + "/" + name, depth + 1);
}

/// Takes an item into the plan. Returns the names of what it holds.
std::vector<QString> Planner::Take(const QString& path, const QString& relative, int depth)
{
    if (depth > MostDepth)
        throw TooMany();
    ValidatePhysicalEntry(path);
    const QFileInfo entry(path);
    const bool isFolder = entry.isDir();
    if (!isFolder && !entry.isFile())
        return {}; // a pipe, socket or device
    ValidateName(entry.fileName());
    Take({.Path = path, .Relative = relative, .Directory = isFolder, .Size = isFolder ? 0 : entry.size()});
    return isFolder ? NamesIn(path) : std::vector<QString>();
}

void Planner::Take(const LocalUploadItem& item)
{
    const qsizetype known = m_relatives.size();
    m_relatives.insert(item.Relative.toCaseFolded());
    if (m_relatives.size() == known)
        throw Exception::ForUser(ErrorKind::Io, "所选文件存在同名项目，请分批上传。");
    if (__builtin_add_overflow(m_total, item.Size, &m_total))
        throw TooMany();
    m_items.push_back(item);
}

bool HasFolderAbove(const QString& path, const QSet<QString>& folders)
{
    for (qsizetype end = path.lastIndexOf('/'); end > 0; end = path.lastIndexOf('/', end - 1)) {
        if (folders.contains(path.first(end)))
            return true;
    }
    return false;
}

}

LocalUploadPlan LocalUploadPlan::Create(const QStringList& paths, std::stop_token stop)
{
    QStringList selected;
    for (const QString& path : paths)
        selected.push_back(WithCanonicalParent(path));
    selected.removeDuplicates();
    const QSet<QString> all(selected.begin(), selected.end());
    Planner planner(stop);
    for (const QString& path : selected) {
        if (!HasFolderAbove(path, all))
            planner.Add(path, QFileInfo(path).fileName(), 0);
    }
    const LocalUploadPlan plan = planner.Plan();
    if (plan.Items.IsEmpty())
        throw Exception::ForUser(ErrorKind::Io, "请选择文件或文件夹。");
    return plan;
}

}
