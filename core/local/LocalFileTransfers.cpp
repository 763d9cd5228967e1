/*
 * Turns pasted paths into a plan of single transfers, tells what is left of a plan that broke off,
 * and moves paths to the trash. Planning changes nothing on disk: the paths are made canonical,
 * reduced to the outermost ones, and then given targets one by one. A conflict therefore shows
 * before the first file is touched, and the same paths can be planned again with another choice.
 */
#include "core/local/LocalFileTransfers.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "core/local/KnownPlaces.h"
#include "core/local/LocalLibraryStore.h"
#include "core/local/PhysicalEntries.h"
#include "platform/Folders.h"
#include "platform/Trash.h"

#include <QFileInfo>
#include <QHash>
#include <QSet>

namespace Quillmere {

namespace {

/// The paths, each once and in their order, without those that lie in another and go with it.
QStringList Outermost(const QStringList& paths)
{
    const QSet<QString> all(paths.begin(), paths.end());
    QStringList outermost = paths;
    // The search starts at the parent, since each path is itself in the set. With "/a" and
    // "/a/b/c" only "/a" stays; its own parent is the empty text, for which nothing is found.
    outermost.removeIf(
        [&](const QString& path) { return !KnownPlace(all, path.first(path.lastIndexOf('/'))).isEmpty(); });
    outermost.removeDuplicates();
    return outermost;
}

QStringList FromClipboard(const QStringList& paths)
{
    QHash<QString, QString> folders; // most paths share one, which is looked at once
    QStringList result;
    for (const QString& path : paths) {
        if (!path.startsWith('/'))
            throw Exception::ForUser(ErrorKind::Io, "剪贴板中的文件路径无效。");
        const QString folder = path.first(path.lastIndexOf('/') + 1), name = path.sliced(folder.size());
        // An empty name comes from a slash at the end, and a leading dot may mean "." or "..".
        // Such paths are resolved singly, because appending the name to a known folder would not
        // do for them.
        if (name.isEmpty() || name.startsWith('.')) {
            result += WithCanonicalParent(path);
            continue;
        }
        QString& canonical = folders[folder];
        // "name" merely fills the place of a last part. Its four characters are cut off again,
        // which leaves the folder with its slash, ready for the real names.
        if (canonical.isEmpty())
            canonical = WithCanonicalParent(folder + "name").chopped(4);
        result += canonical + name;
    }
    return result;
}

/// The name of a copy: "报告 - 副本 (2).pdf". A long name is shortened, never what is added.
QString NameOfCopy(const QString& name, bool isFolder, int number)
{
    const QString addition = " - 副本" + (number == 1 ? "" : QString(" (%1)").arg(number));
    // The room is counted in UTF-8 bytes, in which each Chinese character of the addition takes
    // three.
    const QString fitted = FitFileName(name, addition.toUtf8().size());
    // A folder's dot starts no extension: "v1.2" becomes "v1.2 - 副本", not "v1 - 副本.2".
    const QString extension = isFolder ? "" : Extension(fitted);
    return fitted.chopped(extension.size()) + addition + extension;
}

// Gives each added source a free target, or notes it as left out. The order of the calls matters,
// as a target once given counts as taken for later sources.
class Planner
{
public:
    Planner(const LocalLibraryStore& store, const QString& folder, bool move, LocalConflictChoice choice)
        : m_store(store), m_folder(folder.endsWith('/') ? folder : folder + '/'), m_move(move), m_choice(choice)
    {
    }

    void Add(const QString& source)
    {
        Validate(source);
        QString target = m_folder + QFileInfo(source).fileName();
        // Something cut and pasted where it already lies is left out without a conflict. A copy
        // pasted there goes on to `Resolve`, as its name is taken by the source itself.
        const bool isThere = m_move && target == source;
        // `Resolve` may change `target`, so the insertion below must come after it.
        if (isThere || (IsTaken(target) && !Resolve(source, target))) {
            Plan.LeftOut += source;
            return;
        }
        m_targets.insert(target);
        Plan.Items.push_back({source, target, m_move});
    }

    LocalTransferPlan Plan;

private:
    void Validate(const QString& source) const
    {
        if (const QFileInfo item(source); !item.exists() || item.isSymLink()) // no folder above is a link any more
            ValidatePhysicalEntry(source);
        if (IsDisk(source))
            throw Exception::ForUser(ErrorKind::Io, "不能移动或复制整个磁盘。");
        if (m_move && m_store.IsRoot(source))
            throw Exception::ForUser(ErrorKind::Io, "请先在管理文件夹中移除该目录，再修改其位置。");
        if (IsWithin(m_folder, source))
            throw Exception::ForUser(ErrorKind::Io, "不能将文件夹粘贴到自身内部。");
    }

    bool IsTaken(const QString& target) const
    {
        // `exists` follows links and is false for one that leads nowhere, yet its name is taken.
        // `m_targets` covers "/a/x.pdf" and "/b/x.pdf" pasted together: the first isn't on the
        // disk yet when the second is planned.
        const QFileInfo place(target);
        return place.exists() || place.isSymLink() || m_targets.contains(target);
    }

    /// Does with a taken target what the user chose: throws, or finds another name. False when the source is left out.
    bool Resolve(const QString& source, QString& target) const
    {
        if (m_choice == LocalConflictChoice::Fail)
            throw Exception::ForUser(ErrorKind::AlreadyExists, "目标文件夹已有同名项目。");
        const QFileInfo item(source);
        // Each try starts from the source's own name, so additions don't pile up: first " - 副本",
        // then " - 副本 (2)", " - 副本 (3)". For `Skip` the loop doesn't run and the result is false.
        for (int number = 1; m_choice == LocalConflictChoice::KeepBoth && IsTaken(target); number++)
            target = m_folder + NameOfCopy(item.fileName(), item.isDir(), number);
        return m_choice == LocalConflictChoice::KeepBoth;
    }

    const LocalLibraryStore& m_store;
    const QString m_folder;
    const bool m_move;
    const LocalConflictChoice m_choice;
    QSet<QString> m_targets;
};

}

LocalTransferPlan LocalFileTransfers::Plan(const LocalLibraryStore& store, const QStringList& paths,
                                           const QString& folder, bool move, LocalConflictChoice choice)
{
    store.ValidateDirectory(folder);
    Planner planner(store, folder, move, choice);
    // Paths are made canonical first, so that different spellings of one path are recognized as
    // duplicates or as lying in one another.
    for (const QString& source : Outermost(FromClipboard(paths)))
        planner.Add(source);
    return planner.Plan;
}

QStringList LocalFileTransfers::StillToMove(const LocalTransferPlan& plan, int arrived)
{
    QStringList paths = plan.LeftOut;
    // `Items` must be in the order in which they were transferred. With three items and `arrived`
    // 1, the first counts as done unless its source still exists, and the other two are still to
    // be moved.
    for (const LocalTransfer& item : plan.Items)
        if (arrived-- <= 0 || QFileInfo::exists(item.Source)) // its disk may have failed after the copy
            paths += item.Source;
    return paths;
}

void LocalFileTransfers::Recycle(const LocalLibraryStore& store, const QStringList& paths, FileProgress& progress,
                                 const std::stop_token& stop)
{
    const QStringList outermost = Outermost(paths);
    // All paths are checked before the first one goes, so a refusal here leaves everything in its
    // place.
    for (const QString& path : outermost) {
        store.ValidateEntry(path);
        if (store.IsRoot(path))
            throw Exception::ForUser(ErrorKind::Io, "请先在管理文件夹中移除该目录。");
    }
    progress.AllWork = outermost.size();
    for (const QString& path : outermost) {
        // A stop takes effect between two items. Those already in the trash stay there, and
        // `progress` has counted them.
        ThrowIfCancelled(stop);
        MoveToTrash(path);
        progress.Done++;
        progress.Work++;
    }
}

}
