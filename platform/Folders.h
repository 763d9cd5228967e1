#pragma once

#include <QString>

namespace Quillmere {

enum class DataSet {
    Own,
    Sample, // of a program that runs on the sample service
};

/// Where the programs keep their data: canonical, made if it is missing, for its user alone.
QString DataFolder(DataSet set = DataSet::Own);

/// Where the programs keep what belongs to this machine alone and must not travel with the data; made likewise.
QString StateFolder();

/// The desktop's own download folder, for example ~/下载. It may be missing.
QString DownloadFolder();

// Paths compare by the system's case rule. "a//b/" and "a/./b" are the same.

bool IsSamePath(const QString& a, const QString& b);
/// Whether `path` is the folder, or lies in it at any depth.
bool IsWithin(const QString& path, const QString& folder);

/// Makes a path from outside absolute, and follows all links in it but one at its end, so that callers can still notice
/// that one. Missing folders are no error.
QString WithCanonicalParent(const QString& path);

/// The same for a folder that files are put into: its last name is followed too.
QString CanonicalFolder(const QString& path);

/// Whether a disk, or a part of one that is treated as another, begins at the path.
bool IsDisk(const QString& path);

/// Whether the folder is the user's, also on a disk of another computer that shows it as somebody else's.
bool IsOwnFolder(const QString& folder);

/// Closes the folder to all but this user, as far as its disk can. False when it belongs to somebody else; root's
/// folders count as the user's own, since disks without owners show all folders as root's.
bool MakePrivate(const QString& folder);

/// Whether the path, or a folder above it, is a link. What is missing is none.
bool HasLink(const QString& path);

}
