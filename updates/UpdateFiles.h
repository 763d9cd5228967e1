#pragma once

#include <QByteArray>
#include <QStringList>

namespace Quillmere {

struct UpdateManifest;

/// What the updates do with files. None of it leads through a link: that would change files elsewhere.
namespace UpdateFiles {

void NoLinks(const QString& path);

/// Where a file of a release lies in its folder.
QString Child(const QString& folder, const QString& relativePath);

/// Reads a small file, such as a record or a signed text. More than `UpdateSignatures::MostBytes` are refused.
QByteArray BoundedText(const QString& path);
/// Replaces the file, or makes it and its folder.
void AtomicText(const QString& path, const QByteArray& text);

QString SignedTextIn(const QString& folder);
/// What a version's folder holds: the release's files and their signed text.
QStringList NamesOf(const UpdateManifest& manifest);

/// Renames `by` to `path`, which may be taken, in one step that a full disk allows.
void Replace(const QString& path, const QString& by);

/// Whether all files in the folder, at any depth, are among these.
bool HoldsOnly(const QString& folder, const QStringList& relativePaths);

/// Unpacks a package, which must be exactly what the manifest says, into a new folder.
void Extract(const QString& package, const QString& folder, const UpdateManifest& manifest);

/// Deletes a version or a download. The signed text, which tells that the folder is one, goes last.
void DeleteOwnedTree(const QString& folder);

}
}
