#pragma once

#include <QStringList>

/// Which files can be submitted to the library. Only the extension of a path or name counts.
namespace Quillmere::SubmissionFormats {

/// All accepted extensions, in the order in which file dialogs name them.
const QStringList& Extensions();

/// The extension in lower case, without the dot; empty where there is none.
QString Extension(const QString& path);
bool Supported(const QString& path);
/// The size of the largest file that is accepted, in bytes.
qint64 SizeLimit(const QString& path);

}
