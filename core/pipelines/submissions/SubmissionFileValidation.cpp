#include "core/pipelines/submissions/SubmissionFileValidation.h"

#include "base/Zip.h"
#include "core/pipelines/submissions/SubmissionFormats.h"

#include <algorithm>
#include <limits>
#include <map>

namespace Quillmere::SubmissionFileValidation {

namespace {

constexpr qint64 HeaderSize = 8192;

using Beginnings = std::vector<QByteArray>;

const Beginnings OldOffice{QByteArray::fromHex("D0CF11E0A1B11AE1")};
const Beginnings Zip{"PK\x03\x04", "PK\x05\x06"};

bool BeginsWith(const QByteArray& header, const Beginnings& beginnings)
{
    return std::ranges::any_of(beginnings, [&](const QByteArray& beginning) { return header.startsWith(beginning); });
}

/// What files of a format can begin with; empty for formats that `Fits` checks in other ways.
const Beginnings& BeginningsOf(const QString& extension)
{
    const Beginnings jpeg{QByteArray::fromHex("FFD8FF")}, tiff{QByteArray::fromHex("49492A00"), QByteArray("MM\0*", 4)};
    static const std::map<QString, Beginnings> all{
        {"pdf", {"%PDF-"}},
        {"doc", OldOffice},
        {"xls", OldOffice},
        {"ppt", OldOffice},
        {"docx", Zip},
        {"xlsx", Zip},
        {"pptx", Zip},
        {"zip", Zip},
        {"jpg", jpeg},
        {"jpeg", jpeg},
        {"png", {QByteArray::fromHex("89504E470D0A1A0A")}},
        {"tif", tiff},
        {"tiff", tiff},
        {"rar", {QByteArray::fromHex("526172211A0700"), QByteArray::fromHex("526172211A070100")}},
        {"7z", {QByteArray::fromHex("377ABCAF271C")}},
    };
    static const Beginnings none;
    const auto found = all.find(extension);
    return found == all.end() ? none : found->second;
}

bool IsText(const QByteArray& header)
{
    if (BeginsWith(header, {"\xFF\xFE", "\xFE\xFF"})) // UTF-16
        return true;
    return std::ranges::none_of(header, [](char c) { return uchar(c) < ' ' && c != '\t' && c != '\n' && c != '\r'; });
}

bool IsPlainText(const QByteArray& header)
{
    const bool isDisguised =
        BeginsWith(header, {"MZ", "%PDF-"}) || BeginsWith(header, OldOffice) || BeginsWith(header, Zip);
    return !isDisguised && IsText(header);
}

bool IsDwg(const QByteArray& header)
{
    const auto isDigit = [&](qsizetype at) { return header[at] >= '0' && header[at] <= '9'; };
    return header.size() >= 6 && header.startsWith("AC10") && isDigit(4) && isDigit(5);
}

bool IsDxf(const QByteArray& header)
{
    return header.startsWith(QByteArray("AutoCAD Binary DXF\r\n\x1A\0", 22)) ||
           (header.trimmed().startsWith('0') && header.contains("SECTION"));
}

bool Fits(const QByteArray& header, const QString& extension)
{
    if (extension == "txt" || extension == "csv")
        return IsPlainText(header);
    if (extension == "dwg")
        return IsDwg(header);
    if (extension == "dxf")
        return IsDxf(header);
    if (extension == "webp")
        return header.startsWith("RIFF") && header.mid(8, 4) == "WEBP";
    return BeginsWith(header, BeginningsOf(extension));
}

/// The main part of today's Office documents; empty for other formats.
QString MainPartOf(const QString& extension)
{
    static const std::map<QString, QString> parts{
        {"docx", "word/document.xml"}, {"xlsx", "xl/workbook.xml"}, {"pptx", "ppt/presentation.xml"}};
    const auto found = parts.find(extension);
    return found == parts.end() ? QString() : found->second;
}

bool IsPackage(const QByteArray& container, const QString& mainPart)
{
    constexpr ZipLimits limits{.Files = 10'000, .Bytes = std::numeric_limits<qint64>::max()};
    try {
        const ZipReader zip(container, limits);
        const auto has = [&](const QString& name) {
            return std::ranges::find(zip.Entries(), name, &ZipReader::Entry::Name) != zip.Entries().end();
        };
        return has("[Content_Types].xml") && has(mainPart) &&
               std::ranges::none_of(zip.Entries(), [](const ZipReader::Entry& entry) {
                   return entry.Name.endsWith("vbaproject.bin", Qt::CaseInsensitive);
               });
    } catch (const Exception&) {
        return false;
    }
}

}

void Validate(const SentFile& file, const QString& name, std::stop_token stop)
{
    const QString extension = SubmissionFormats::Extension(name);
    if (!Fits(file.Read(0, std::min(file.Size(), HeaderSize), stop), extension))
        throw Invalid();
    const QString mainPart = MainPartOf(extension);
    if (!mainPart.isEmpty() && !IsPackage(file.Read(0, file.Size(), stop), mainPart))
        throw Invalid();
}

LibraryException Invalid(std::source_location place)
{
    return {"INVALID_SUBMISSION", "文件内容与格式不符，或包含不支持的文档结构", place};
}

}
