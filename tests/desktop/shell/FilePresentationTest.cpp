/*
 * Checks how a file's extension leads to its kind and pictogram, and how a name is divided into
 * stem and extension. Both tests send fixed inputs through static functions and compare the
 * results, so they share no state and can run in any order.
 */
#include "desktop/shell/FilePresentation.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(FilePresentation, KindAndPictogramFollowTheExtension)
{
    struct Case
    {
        const char* Extension;
        FileKind Kind;
        AppIconKind Pictogram;
    };
    // Case and leading dots don't count: ".PDF" and "..xlsx" are found as pdf and xlsx. The kind
    // is coarser than the pictogram: pptx, DWG and tgz are all Other, yet each has its own
    // picture. Unknown and empty extensions get the plain File.
    const Case cases[] = {
        {".PDF", FileKind::Pdf, AppIconKind::FilePdf},       {"rtf", FileKind::Word, AppIconKind::FileWord},
        {"..xlsx", FileKind::Excel, AppIconKind::FileExcel}, {"webp", FileKind::Image, AppIconKind::FileImage},
        {".Yaml", FileKind::Other, AppIconKind::FileText},   {"pptx", FileKind::Other, AppIconKind::FilePresentation},
        {"DWG", FileKind::Other, AppIconKind::FileCad},      {"tgz", FileKind::Other, AppIconKind::FileArchive},
        {"quill", FileKind::Other, AppIconKind::File},       {"", FileKind::Other, AppIconKind::File},
    };
    for (const Case& one : cases) {
        const FileKind kind = FilePresentation::Kind(false, one.Extension);
        EXPECT_EQ(kind, one.Kind) << one.Extension;
        EXPECT_EQ(FilePresentation::Pictogram(false, one.Extension), one.Pictogram) << one.Extension;
    }
    // Being a folder outweighs the extension.
    EXPECT_EQ(FilePresentation::Pictogram(true, ".pdf"), AppIconKind::Folder);
}

TEST(FilePresentation, NamesSplitAtTheLastDot)
{
    const auto split = [](const char* name, bool isFolder = false) {
        const FileNameParts parts = FileNameParts::From(name, isFolder);
        return parts.Name + "|" + parts.Extension;
    };
    EXPECT_EQ(split("XB 1.2-2020.docx"), "XB 1.2-2020|.docx");
    // The dot in a folder's name never starts an extension, though the same text would be split
    // for a file.
    EXPECT_EQ(split("XB 1.2-2020", true), "XB 1.2-2020|");
    EXPECT_EQ(split("README"), "README|");
    // A dot at the very end, or only at the beginning, starts no extension, so the whole name
    // stays on the left.
    EXPECT_EQ(split("draft."), "draft.|");
    EXPECT_EQ(split(".config"), ".config|");
}

}
}
