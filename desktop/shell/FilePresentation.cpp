/*
 * Derives the picture, kind and texts of a file from its folder flag, extension, name and size,
 * without reading the file. PictogramOf looks the extension up in a table; Kind narrows its answer
 * to the few kinds of FileKind, and KindText puts those into words. The folder flag goes first, so
 * a folder called "a.pdf" remains a folder.
 */
#include "desktop/shell/FilePresentation.h"

#include "core/service/Display.h"

#include <QHash>

namespace Quillmere {
namespace {

using enum AppIconKind;

AppIconKind PictogramOf(const QString& extension)
{
    // Built on the first call and just read afterwards.
    static const QHash<QString, AppIconKind> pictograms = [] {
        QHash<QString, AppIconKind> result;
        const std::pair<AppIconKind, const char*> table[] = {
            {FilePdf, "pdf"},
            {FileWord, "doc docx rtf"},
            {FileExcel, "xls xlsx csv"},
            {FileImage, "png jpg jpeg gif bmp tif tiff webp"},
            {FileArchive, "7z gz xz bz2 rar tar tgz zip"},
            {FileCad, "dwg dxf dgn igs iges stp step"},
            {FileText, "md ini log txt xml yml yaml json"},
            {AppIconKind::FilePresentation, "odp ppt pps pptx ppsx"},
        };
        for (const auto& [pictogram, extensions] : table) {
            for (const QString& item : QString(extensions).split(' '))
                result[item] = pictogram;
        }
        return result;
    }();
    // Leading dots are skipped, so "pdf", ".pdf" and ".PDF" find the same entry. A double
    // extension such as "tar.gz" finds none and gets the plain file picture.
    qsizetype dots = 0;
    while (dots < extension.size() && extension[dots] == '.')
        ++dots;
    return pictograms.value(extension.mid(dots).toLower(), File);
}

}

FileKind FilePresentation::Kind(bool isFolder, const QString& extension)
{
    if (isFolder)
        return FileKind::Folder;
    switch (PictogramOf(extension)) {
    case FilePdf: return FileKind::Pdf;
    case FileWord: return FileKind::Word;
    case FileExcel: return FileKind::Excel;
    case FileImage: return FileKind::Image;
    // Archives, drawings, plain texts and presentations have pictures of their own but no kind.
    default: return FileKind::Other;
    }
}

AppIconKind FilePresentation::Pictogram(bool isFolder, const QString& extension)
{
    return isFolder ? Folder : PictogramOf(extension);
}

QString FilePresentation::KindText(bool isFolder, const QString& extension)
{
    switch (Kind(isFolder, extension)) {
    case FileKind::Folder: return "文件夹";
    case FileKind::Word: return "Word";
    case FileKind::Excel: return "Excel";
    case FileKind::Image: return "图片";
    // PDF files come here too. startsWith counts as 1 or 0, the number of characters to skip:
    // ".dwg" and "dwg" both give "DWG".
    default: return extension.isEmpty() ? "文件" : extension.mid(extension.startsWith('.')).toUpper();
    }
}

QString FilePresentation::SizeText(bool isFolder, qint64 size)
{
    return isFolder ? "—" : Display::Size(size);
}

FileNameParts FileNameParts::From(const QString& name, bool isFolder)
{
    // The last dot decides: "a.tar.gz" becomes "a.tar" and ".gz". Names without a dot, with just a
    // leading one or with one at the end stay whole.
    const qsizetype dot = name.lastIndexOf('.');
    if (isFolder || dot <= 0 || dot == name.size() - 1)
        return {name, ""};
    return {name.left(dot), name.mid(dot)};
}

}
