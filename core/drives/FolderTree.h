#pragma once

#include "core/service/CloudFiles.h"
#include "core/service/LibraryException.h"

#include <functional>

namespace Quillmere {

/// Names a part of a folder in a drive, or of what a search in it finds. The next part has the next number and the
/// cursor of this one's page.
struct FolderPart
{
    QString Folder = "root"; // or a GUID
    QString Text = "";       // to search for
    int Page = 1;
    QString Cursor = "";
};

/// What such a part holds.
struct FolderPage
{
    List<CloudFile> Items;
    bool HasMore = false;
    QString Cursor; // with which the drive is asked for the next part
};

/// How a drive's folders are listed, and what the caller wants to be thrown when that goes wrong.
struct FolderListing
{
    /// Pages count from 1; the cursor is that of the page before.
    std::function<FolderPage(const QString& folder, int page, const QString& cursor)> Read;

    LibraryException TooMany;     // pages of a folder, or items in all
    LibraryException BrokenPages; // the drive would repeat itself

    // For whole trees.
    LibraryException TooDeep = TooMany;  // folders in folders
    LibraryException BadItem = TooMany;  // without an id, with one that was there before, or of an impossible size
    LibraryException SameName = TooMany; // as another in its folder, whatever the case
    std::function<void(CloudFile&)> Check = [](CloudFile&) {}; // may throw, or give an item another name
};

/// Shows every item of a folder, which has at most 10,000 pages.
void ForEachInFolder(const QString& folder, const FolderListing& listing,
                     const std::function<void(const CloudFile&)>& visit);

/// A folder in a drive with all that it holds, at any depth.
struct FolderTree
{
    struct Item
    {
        int Parent = -1; // index of its folder, always an earlier one; -1 for the root
        int Depth = 0;
        CloudFile File;
    };
    std::vector<Item> Items; // the root first
    qint64 TotalBytes = 0;   // of the files

    /// The item's path below the root, with slashes between the names.
    QString PathOf(size_t index) const;
};

/// Lists a folder with all it holds: at most 10,000 items, and 64 folders one in another below it. A file is a tree of
/// one item. Refusals of an item name it.
FolderTree ListTree(const CloudFile& root, const FolderListing& listing);

}
