#include "core/pipelines/submissions/SubmissionFormats.h"

#include "base/Files.h"

namespace Quillmere::SubmissionFormats {

const QStringList& Extensions()
{
    static const QStringList all{"pdf", "doc", "docx", "xls", "xlsx", "ppt", "pptx", "txt", "csv", "dwg",
                                 "dxf", "jpg", "jpeg", "png", "webp", "tif", "tiff", "zip", "rar", "7z"};
    return all;
}

QString Extension(const QString& path)
{
    return Quillmere::Extension(path).mid(1).toLower();
}

bool Supported(const QString& path)
{
    return Extensions().contains(Extension(path));
}

qint64 SizeLimit(const QString& path)
{
    static const QStringList drawingsAndArchives{"dwg", "dxf", "zip", "rar", "7z"};
    return (drawingsAndArchives.contains(Extension(path)) ? 500 : 100) * qint64(1024 * 1024);
}

}
