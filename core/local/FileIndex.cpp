#include "core/local/FileIndex.h"

#include "base/Errors.h"
#include "core/local/index/FileSearch.h"
#include "core/local/index/FollowedFolders.h"

#include <QDir>

namespace Quillmere {

namespace {

using Folders = std::vector<IndexedFolder::Pointer>;

/// The path in bytes, with a slash at its end.
std::string FolderBytes(const QString& path)
{
    const std::string bytes = QFile::encodeName(QDir::cleanPath(path)).toStdString();
    return bytes.ends_with('/') ? bytes : bytes + '/';
}

Folders FoldersOf(const FileQuery& query, FollowedFolders& followed)
{
    IndexedFolder::Names added;
    for (const QString& path : query.AddedFolders)
        added.insert(FolderBytes(path));
    const Folders all = followed.Follow(added);
    if (query.Folder.isEmpty())
        return all;
    const IndexedFolder::Pointer folder = followed.Find(FolderBytes(query.Folder));
    return folder ? Folders{folder} : Folders();
}

struct Place
{
    std::string Path;
    FileTable::File File;
};

std::vector<Place> PlacesOf(const std::vector<FileHit>& hits)
{
    std::vector<Place> places;
    places.reserve(hits.size());
    for (const FileHit& hit : hits)
        places.push_back(
            {hit.Folder->Path().append(hit.Folder->Files.NameOf(hit.File)), hit.Folder->Files.Files()[hit.File]});
    return places;
}

std::vector<LocalFile> FilesAt(const std::vector<Place>& places)
{
    std::vector<LocalFile> files;
    files.reserve(places.size());
    for (const Place& place : places)
        files.push_back({QFile::decodeName(place.Path.c_str()), place.File.Size, place.File.ModifiedAt()});
    return files;
}

/// Looks once more at files whose changes nobody reports, before they are shown. Returns whether that has begun.
bool LookAgain(const std::vector<FileHit>& hits, FollowedFolders& followed)
{
    bool hasBegun = false;
    for (const FileHit& hit : hits)
        hasBegun |= followed.LookAgain(*hit.Folder, hit.Folder->Files.NameOf(hit.File));
    return hasBegun;
}

}

FileIndex::FileIndex(std::function<void()> restIsHere, Limits limits)
    : m_folders(std::make_unique<FollowedFolders>(std::move(restIsHere), limits))
{
}

FileIndex::~FileIndex() = default;

void FileIndex::Run(std::stop_token stop)
{
    m_folders->Run(stop);
}

FoundFiles FileIndex::Search(FileQuery query, std::stop_token stop)
{
    FollowedFolders::Lock lock = m_folders->Enter();
    ThrowIfCancelled(stop);
    m_folders->TakeChanges();
    const Folders folders = FoldersOf(query, *m_folders);
    const std::string scope = query.Folder.isEmpty() ? std::string() : FolderBytes(query.Folder);
    const bool looksAgain = m_folders->LookAgain(folders);
    const bool isRead = m_folders->Await(folders, lock, stop);
    FileHits hits = FindFiles(query, scope, m_folders->Places());
    if (looksAgain && isRead && LookAgain(hits.Files, *m_folders)) {
        m_folders->Await(folders, lock, stop);
        hits = FindFiles(query, scope, m_folders->Places());
    }
    const bool isComplete = m_folders->IsComplete(folders);
    const std::vector<Place> places = PlacesOf(hits.Files);
    lock.unlock();
    return {FilesAt(places), isComplete, hits.UnreadableNames};
}

}
