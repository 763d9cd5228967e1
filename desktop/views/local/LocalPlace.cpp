/*
 * Works out how a place among the user's files is written and which folder lies above it.
 * AddedFolderOf finds the added folder from which the others measure: labels and breadcrumbs begin
 * there, and the way up ends there.
 */
#include "desktop/views/local/LocalPlace.h"

#include "platform/Folders.h"

#include <QFileInfo>

namespace Quillmere {

QString AddedFolderOf(const QString& path, const QStringList& added)
{
    // The first match is the only one, as no added folder lies in another.
    for (const QString& folder : added)
        if (!path.isEmpty() && IsWithin(path, folder))
            return folder;
    return {};
}

QString FolderName(const QString& folder)
{
    // Empty parts are skipped, so "/a/b/" gives "b"; "/" has no parts and is returned as it is.
    const QString name = folder.section('/', -1, -1, QString::SectionSkipEmpty);
    return name.isEmpty() ? folder : name.simplified();
}

QString FolderLabel(const QString& folder, const QStringList& added)
{
    const QString root = AddedFolderOf(folder, added);
    if (root.isEmpty())
        return folder;
    // Skips the root and its slash: below "/data/docs", the path "/data/docs/a" is cut at 11 and
    // leaves "a". A root that ends with a slash, such as "/", already includes it.
    const QString inside = folder.mid(root.endsWith('/') ? root.size() : root.size() + 1);
    return inside.isEmpty() ? FolderName(root) : FolderName(root) + " / " + inside.simplified();
}

std::vector<BreadcrumbSegment> BreadcrumbsOf(const LocalPlace& place, const QStringList& added)
{
    const auto scope = [](const QString& label) { return BreadcrumbSegment{label, "", label}; };
    if (place.Scope == LocalScope::Recent)
        return {scope("最近打开")};
    if (place.Scope == LocalScope::Downloaded)
        return {scope("已下载文件")};
    std::vector<BreadcrumbSegment> segments{scope("全部文件")};
    const QString root = AddedFolderOf(place.Folder, added);
    if (root.isEmpty())
        return segments;
    segments.push_back({FolderName(root), root, root});
    QString path = root;
    for (const QString& name : place.Folder.mid(root.size()).split('/', Qt::SkipEmptyParts)) {
        // Avoids a double slash when the root is "/".
        path += path.endsWith('/') ? name : '/' + name;
        segments.push_back({FolderName(path), path, path});
    }
    return segments;
}

QString FolderAbove(const LocalPlace& place, const QStringList& added)
{
    if (place.Folder.isEmpty() || added.contains(place.Folder))
        return {};
    const QString above = QFileInfo(place.Folder).path();
    return AddedFolderOf(above, added).isEmpty() ? QString() : above;
}

}
