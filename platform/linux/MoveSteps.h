#pragma once

#include <QByteArray>

namespace Quillmere {

// The ways to move without replacing, best first. Each returns 0 or the system's error number, and has changed nothing
// then.

int MoveByFlag(const QByteArray& from, const QByteArray& to);
/// Only for files, where the file system has links.
int MoveByLink(const QByteArray& from, const QByteArray& to);
/// Takes the name with an empty file or folder first.
int MoveOverPlaceholder(const QByteArray& from, const QByteArray& to);

/// Moves by the first of these ways that the file system allows.
int MoveByAnyWay(const QByteArray& from, const QByteArray& to);

}
