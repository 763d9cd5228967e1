/*
 * Checks what is learned from a file before it is submitted: whether the extension is supported
 * and which size it allows, whether the content fits it, and which number and title the name
 * contains. Two helpers write small samples to disk or pack them into a ZIP; most cases stand in
 * tables, where a valid sample often has a neighbour that just misses.
 */
#include "base/Files.h"
#include "base/Zip.h"
#include "core/pipelines/submissions/SubmissionFileValidation.h"
#include "core/pipelines/submissions/SubmissionFilenameMetadata.h"
#include "core/pipelines/submissions/SubmissionFormats.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace Quillmere {

namespace {

// Tells whether the validation accepts the content under this name. The file on disk is called
// "content", so the type can only come from the name passed in. An exception of another kind isn't
// caught and fails the test.
bool IsValid(const QString& name, const QByteArray& content)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("content");
    ReplaceFile(path, content);
    try {
        SubmissionFileValidation::Validate(SentFile(path), name, {});
        return true;
    } catch (const LibraryException& refusal) {
        EXPECT_EQ(refusal.Code, "INVALID_SUBMISSION");
        return false;
    }
}

// Every entry holds just "x", so these packages can only be judged by the names of their entries.
QByteArray Package(const QStringList& names)
{
    std::vector<ZipFile> files;
    for (const QString& name : names)
        files.push_back({name, "x"});
    return MakeZip(files);
}

}

TEST(SubmissionFormats, GoByTheExtension)
{
    EXPECT_EQ(SubmissionFormats::Extensions().size(), 20);
    EXPECT_TRUE(SubmissionFormats::Supported("/a.b/REPORT.PDF"));
    // Only what follows the last dot of the last path component counts: "a.tar.gz" ends in "gz",
    // and in "a.pdf/b" the dot belongs to the folder.
    for (const char* name : {"a.tar.gz", "pdf", "a.", "a.pdf/b", ""})
        EXPECT_FALSE(SubmissionFormats::Supported(name)) << name;
    // Archives may have 500 MiB, a PDF 100 MiB; the case of the extension doesn't matter.
    EXPECT_EQ(SubmissionFormats::SizeLimit("a.7Z"), 524'288'000);
    EXPECT_EQ(SubmissionFormats::SizeLimit("a.pdf"), 104'857'600);
}

TEST(SubmissionFileValidation, ComparesTheContentWithTheExtension)
{
    const QByteArray oldOffice = QByteArray::fromHex("D0CF11E0A1B11AE1"), zip = Package({"a"});
    // Contents with zero bytes state their length, as a plain literal would end at the first zero.
    // The ZIP of 4 + 18 = 22 bytes is an empty archive, which is valid. Text may hold zeros after
    // a UTF-16 byte order mark, or from byte 8192 on, beyond the part that is searched for them.
    const struct
    {
        const char* Name;
        QByteArray Content;
        bool IsValid;
    } cases[] = {
        {"a.PDF", "%PDF-1.7", true},
        {"a.pdf", "%PDF", false},
        {"a.exe", "MZ", false},
        {"a.doc", oldOffice, true},
        {"a.doc", Package({"[Content_Types].xml", "word/document.xml"}), false},
        {"a.zip", zip, true},
        {"a.zip", QByteArray("PK\x05\x06") + QByteArray(18, 0), true},
        {"a.rar", QByteArray::fromHex("526172211A070100"), true},
        {"a.rar", QByteArray::fromHex("526172211A0701"), false},
        {"a.7z", QByteArray::fromHex("377ABCAF27"), false},
        {"a.tif", QByteArray("MM\0*", 4), true},
        {"a.jpeg", QByteArray::fromHex("FFD8FF"), true},
        {"a.png", QByteArray::fromHex("89504E470D0A1A0A"), true},
        {"a.webp", "RIFF1234WEBP", true},
        {"a.webp", "RIFF1234WEB", false},
        {"a.dwg", "AC1027", true},
        {"a.dwg", "AC10AB", false},
        {"a.dwg", "AC102", false},
        {"a.dxf", " \r\n0\nSECTION", true},
        {"a.dxf", "0\nsection", false},
        {"a.dxf", QByteArray("AutoCAD Binary DXF\r\n\x1A\0", 22), true},
        {"a.txt", "标准\t\r\n", true},
        {"a.txt", QByteArray("a\0b", 3), false},
        {"a.txt",
         QByteArray("\xFF\xFE"
                    "a\0",
                    4),
         true},
        {"a.txt", QByteArray(8192, 'a') + '\0', true},
        {"a.txt", "MZ", false},
        {"a.csv", zip, false},
        {"a.csv", "%PDF-1.7", false},
    };
    for (const auto& each : cases)
        EXPECT_EQ(IsValid(each.Name, each.Content), each.IsValid) << each.Name << " " << each.Content.toStdString();
}

TEST(SubmissionFileValidation, LooksIntoOfficeDocuments)
{
    const QStringList document{"[Content_Types].xml", "word/document.xml"};
    EXPECT_TRUE(IsValid("a.docx", Package(document)));
    EXPECT_FALSE(IsValid("a.xlsx", Package(document)));
    EXPECT_FALSE(IsValid("a.docx", Package({"word/document.xml"})));
    // The odd case of the entry's name shows that macros are found whatever the spelling.
    EXPECT_FALSE(IsValid("a.docx", Package(document + QStringList("word/VbaProject.BIN")))) << "it has macros";
    // The end record of a ZIP has at least 22 bytes, so cutting off 30 destroys it, and the list
    // of entries can't be found.
    EXPECT_FALSE(IsValid("a.docx", Package(document).chopped(30)));
}

TEST(SubmissionFilenameMetadata, ReadsNumberAndTitle)
{
    // A null pointer stands for nothing found. Full-width characters, long dashes and missing
    // slashes are brought into one form, so "gbt50001—2017" gives "GB/T 50001-2017". An unknown
    // prefix counts only with "/T", as in "ABC／T 12-2020". Two numbers in one name give none, as
    // it is open which is meant, and neither does a year of five digits. Text before and after the
    // number is joined by a space.
    const struct
    {
        const char* Name;
        const char* Number;
        const char* Title;
    } cases[] = {
        {"GB／T 50001-2017 示例标准.pdf", "GB/T 50001-2017", "示例标准"},
        {"gbt50001—2017示例.pdf", "GB/T 50001-2017", "示例"},
        {"示例标准（JGJ 3-2010）.pdf", "JGJ 3-2010", "示例标准"},
        {"ＤＢ３３／Ｔ　１２３－２０２０_地方标准.docx", "DB33/T 123-2020", "地方标准"},
        {"DB11T 1234-2016 地方.pdf", "DB11/T 1234-2016", "地方"},
        {"T／CECS 1.2 - 2021 团体.pdf", "T/CECS 1.2-2021", "团体"},
        {"示例标准【GB 3-2010】附录.pdf", "GB 3-2010", "示例标准 附录"},
        {"GB＋T_12345－2020.pdf", "GB T12345-2020", nullptr},
        {"ABC 12-2020 x.pdf", nullptr, nullptr},
        {"ABC／T 12-2020.pdf", "ABC/T 12-2020", nullptr},
        {"XGB 1-2001.pdf", nullptr, nullptr},
        {"GB 1-2001 and GB 2-2002.pdf", nullptr, nullptr},
        {"GB 50001-2017.pdf", "GB 50001-2017", nullptr},
        {"B++_入门 GB 1-2001.pdf", "GB 1-2001", "B++ 入门"},
        {"GB 50001-20171.pdf", nullptr, nullptr},
        {"GB 1-2015e a.pdf", "GB 1-2015E", "a"},
        {"说明.pdf", nullptr, nullptr},
    };
    for (const auto& each : cases) {
        const auto told = SubmissionFilenameMetadata::Read(each.Name);
        EXPECT_EQ(told.Number, QString(each.Number)) << each.Name;
        EXPECT_EQ(told.Title, QString(each.Title)) << each.Name;
        // QString takes null and empty for equal, so the comparison above can't tell them apart.
        EXPECT_EQ(told.Title.isNull(), !each.Title);
    }
}

}
