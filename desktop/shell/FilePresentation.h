#pragma once

#include "ui/icons/AppIcons.h"

namespace Quillmere {

enum class FileKind { Folder, Pdf, Word, Excel, Image, Other };

/// How lists name and picture a file. Extensions come with or without their dot, in any case.
namespace FilePresentation {

FileKind Kind(bool isFolder, const QString& extension);
AppIconKind Pictogram(bool isFolder, const QString& extension);

/// The kind as a column shows it: "文件夹", "Word", "DWG" …
QString KindText(bool isFolder, const QString& extension);
/// The size as lists show it; "—" for folders.
QString SizeText(bool isFolder, qint64 size);

}

/// A name as lists show it: the extension stays visible when the rest is cut.
struct FileNameParts
{
    QString Name;
    QString Extension; ///< with its dot; empty for a folder

    static FileNameParts From(const QString& name, bool isFolder);
};

}
