#pragma once

#include <QString>

namespace Quillmere {

/// Reads a text that only this user on this machine can read. A file that was altered, or comes from elsewhere, is
/// `ErrorKind::Crypto`.
QString ReadSecretFile(const QString& path);

/// Replaces the file, or makes it and its folder.
void WriteSecretFile(const QString& path, const QString& secret);

}
