/*
 * Keeps users' files as a tree in two sorted stores: Files holds each file under its place, made
 * of drive, folder, kind and name, and Places leads from an id to that place. Listing a folder is
 * a walk over neighbouring keys. Put and Remove must keep both stores in step, or lookups by id
 * would miss.
 */
#include "sampleservice/drives/Drive.h"

#include "base/Digest.h"
#include "base/Text.h"

#include <QHash>

namespace Quillmere::Sample {

QString DriveFile::Version() const
{
    // Depends on the content alone, so renaming or moving keeps the version.
    return Digest::Of(Digest::Sha256, Content.toUtf8()).toHex();
}

QString Drive::IdKey(const QUuid& id) const
{
    return m_key + "/" + GuidText(id);
}

QString Drive::FolderKey(const QUuid& folder) const
{
    return IdKey(folder) + "/";
}

QString Drive::PlaceOf(const DriveFile& file) const
{
    // "0" sorts before "1", so folders are listed ahead of files, each kind by name.
    return FolderKey(file.Folder) + (file.IsDirectory ? "0" : "1") + file.Name;
}

const DriveFile* Drive::Find(const QUuid& id) const
{
    const QString* place = m_memory.Places.Find(IdKey(id));
    return place ? m_memory.Files.Find(*place) : nullptr;
}

const DriveFile* Drive::Find(const QUuid& folder, const QString& name) const
{
    // If a folder and a file share the name, the folder is found.
    const DriveFile* directory = m_memory.Files.Find(FolderKey(folder) + "0" + name);
    return directory ? directory : m_memory.Files.Find(FolderKey(folder) + "1" + name);
}

/// Shows what the folder holds, until `see` returns false.
template <class See>
void Drive::EachIn(const QUuid& folder, const See& see) const
{
    const QString key = FolderKey(folder);
    const auto& files = m_memory.Files.All();
    for (auto file = files.lower_bound(key); file != files.end() && file->first.startsWith(key); ++file) {
        if (!see(file->second))
            return;
    }
}

Drive::Page Drive::List(const QUuid& folder, const QString& text, int offset, int count) const
{
    Page page;
    const auto add = [&](const DriveFile& file) {
        if (offset-- > 0)
            return true;
        // Only a file beyond a full page sets HasMore. With offset 1 and count 2, the files A, B,
        // C, D give B and C, and D ends the walk.
        page.HasMore = int(page.Files.size()) == count;
        if (!page.HasMore)
            page.Files.push_back(file);
        return !page.HasMore;
    };
    if (text.isEmpty()) {
        EachIn(folder, add);
        return page;
    }
    // A search covers the whole tree below the folder, not just its direct contents.
    std::vector<DriveFile> all;
    AddTree(folder, all);
    std::erase_if(all, [&](const DriveFile& file) { return !file.Name.contains(text, Qt::CaseInsensitive); });
    static_cast<void>(std::ranges::all_of(all, add));
    return page;
}

void Drive::AddTree(const QUuid& folder, std::vector<DriveFile>& to) const
{
    EachIn(folder, [&](const DriveFile& file) {
        // A folder is added before its contents, an order that CopyTree depends on.
        to.push_back(file);
        if (file.IsDirectory)
            AddTree(file.Id, to);
        return true;
    });
}

std::vector<DriveFile> Drive::Tree(const QUuid& id) const
{
    std::vector<DriveFile> tree;
    // The root has no record of its own, so its tree is only its contents.
    if (const DriveFile* top = Find(id))
        tree.push_back(*top);
    AddTree(id, tree);
    return tree;
}

bool Drive::IsWithin(QUuid id, const QUuid& folder) const
{
    // Climbs until it meets the folder or the root, whose id is null. The id must belong to a
    // known file.
    while (id != folder && !id.isNull())
        id = Find(id)->Folder;
    return id == folder;
}

QString Drive::PathOf(const QUuid& folder) const
{
    const DriveFile* file = Find(folder);
    return file ? PathOf(file->Folder) + "/" + file->Name : QString();
}

void Drive::Put(const DriveFile& file)
{
    QString& place = m_memory.Places[IdKey(file.Id)];
    const QString next = PlaceOf(file);
    // After a move or rename, the old entry must go, or the file would be listed twice. A folder's
    // contents stay put, since their keys use its id.
    if (!place.isEmpty() && place != next)
        m_memory.Files.Remove(place);
    place = next;
    m_memory.Files[place] = file;
}

void Drive::Remove(const QUuid& id)
{
    // Tree returns copies, so removing entries doesn't disturb the loop.
    for (const DriveFile& file : Tree(id)) {
        m_memory.Files.Remove(PlaceOf(file));
        m_memory.Places.Remove(IdKey(file.Id));
    }
}

std::vector<DriveFile> CopyTree(std::vector<DriveFile> tree, const QUuid& folder, const DateTime& now)
{
    QHash<QUuid, QUuid> copies;
    for (DriveFile& file : tree) {
        // Parents come first, so their new ids are known by now. A file whose parent isn't in the
        // tree goes into the target folder.
        file.Folder = copies.value(file.Folder, folder);
        file.Id = *copies.insert(file.Id, QUuid::createUuid());
        file.ModifiedAt = now;
    }
    return tree;
}

}
