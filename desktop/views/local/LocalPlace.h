#pragma once

#include "desktop/shell/Locations.h"

#include <QStringList>

#include <vector>

namespace Quillmere {

enum class LocalScope { AllFiles, Recent, Downloaded, Folder };

/// What the list of the user's own files shows.
struct LocalPlace
{
    LocalScope Scope = LocalScope::AllFiles;
    QString Folder = ""; // the open one

    bool operator==(const LocalPlace&) const = default;
};

// How places read, in one line. `added` are the folders that the user has added to the program, none of which lies in
// another.

/// The added folder that holds the path; empty if none does.
QString AddedFolderOf(const QString& path, const QStringList& added);

/// A folder's last name; "/" has no other.
QString FolderName(const QString& folder);

/// The short form for lists: "资料 / 标准/2023".
QString FolderLabel(const QString& folder, const QStringList& added);

/// The parts of the path. Their keys are folders; the first one's is empty and leads to all files.
std::vector<BreadcrumbSegment> BreadcrumbsOf(const LocalPlace& place, const QStringList& added);

/// The folder above an open one; empty where the added folders end.
QString FolderAbove(const LocalPlace& place, const QStringList& added);

}
