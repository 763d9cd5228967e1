#include "updates/UpdateFiles.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Zip.h"
#include "platform/Folders.h"
#include "updates/ReleaseTarget.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateSignatures.h"

#include <QFile>
#include <QFileInfo>

#include <algorithm>
#include <filesystem>

namespace Quillmere {

namespace {

[[noreturn]] void RefuseLink()
{
    throw Exception::ForUser(ErrorKind::Io, "更新目录不能经过链接或重定向目录。");
}

std::filesystem::path ToSystem(const QString& path)
{
    return QFile::encodeName(path).toStdString();
}

/// The relative paths of all that is no folder.
QStringList FilesIn(const QString& folder)
{
    UpdateFiles::NoLinks(folder);
    const std::filesystem::path top = ToSystem(folder);
    QStringList files;
    try {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(top)) {
            if (entry.is_symlink())
                RefuseLink();
            if (!entry.is_directory())
                files += QFile::decodeName(entry.path().lexically_relative(top).c_str());
        }
    } catch (const std::filesystem::filesystem_error& error) {
        ThrowSystemError(error.code().value(), folder);
    }
    return files;
}

void Remove(const std::filesystem::path& path)
{
    std::error_code error;
    std::filesystem::remove_all(path, error);
    if (error)
        ThrowSystemError(error.value(), QFile::decodeName(path.c_str()));
}

bool IsOf(const ZipReader::Entry& entry, const UpdateFile& file)
{
    return entry.Name == file.Path && entry.Size == file.Size && entry.IsFile;
}

/// The package as the manifest describes it, in memory, where nobody can change it any more.
QByteArray ReadPackage(const QString& path, const UpdateManifest& manifest)
{
    UpdateFiles::NoLinks(path);
    const QByteArray package = ReadFile(path, manifest.Size);
    const QByteArray digest = Digest::Of(Digest::Sha256, package).toHex();
    Require(package.size() == manifest.Size && manifest.Sha256.toLower() == digest, "更新包大小或摘要不匹配。");
    return package;
}

void Unpack(ZipReader& package, const QString& folder, const UpdateManifest& manifest)
{
    const std::vector<ZipReader::Entry>& entries = package.Entries();
    Require(entries.size() == manifest.Files.size(), "更新包文件数量不匹配。");
    for (const UpdateFile& file : manifest.Files) {
        const auto entry = std::ranges::find_if(entries, [&](const auto& each) { return IsOf(each, file); });
        Require(entry != entries.end(), "更新包包含重复、链接或非法文件。");
        const QString path = UpdateFiles::Child(folder, file.Path);
        MakeFolderOf(path);
        MakeFile(path, *package.Read(file.Path), entry->IsProgram || file.Path == ReleaseTarget::Program);
    }
}

}

void UpdateFiles::NoLinks(const QString& path)
{
    if (HasLink(path))
        RefuseLink();
}

QString UpdateFiles::Child(const QString& folder, const QString& relativePath)
{
    Require(UpdateSignatures::SafeRelative(relativePath), "更新路径无效。");
    const QString path = folder + '/' + relativePath;
    NoLinks(path);
    return path;
}

QByteArray UpdateFiles::BoundedText(const QString& path)
{
    NoLinks(path);
    Require(QFileInfo(path).size() <= UpdateSignatures::MostBytes, "更新记录过大。");
    return ReadFile(path, UpdateSignatures::MostBytes);
}

void UpdateFiles::AtomicText(const QString& path, const QByteArray& text)
{
    NoLinks(path);
    MakeFolderOf(path);
    ReplaceFile(path, text);
}

void UpdateFiles::Replace(const QString& path, const QString& by)
{
    NoLinks(path);
    std::error_code error;
    std::filesystem::rename(ToSystem(by), ToSystem(path), error);
    if (error)
        ThrowSystemError(error.value(), by);
    FlushFolder(QFileInfo(path).path());
}

QString UpdateFiles::SignedTextIn(const QString& folder)
{
    return folder + '/' + ReleaseTarget::SignedText;
}

QStringList UpdateFiles::NamesOf(const UpdateManifest& manifest)
{
    QStringList names(ReleaseTarget::SignedText);
    for (const UpdateFile& file : manifest.Files)
        names += file.Path;
    return names;
}

bool UpdateFiles::HoldsOnly(const QString& folder, const QStringList& relativePaths)
{
    return std::ranges::all_of(FilesIn(folder), [&](const QString& file) { return relativePaths.contains(file); });
}

void UpdateFiles::Extract(const QString& package, const QString& folder, const UpdateManifest& manifest)
{
    qint64 size = 0;
    for (const UpdateFile& file : manifest.Files)
        size += file.Size;
    ZipReader reader(ReadPackage(package, manifest), {.Files = manifest.Files.size(), .Bytes = size});
    Unpack(reader, folder, manifest);
}

void UpdateFiles::DeleteOwnedTree(const QString& folder)
{
    NoLinks(folder);
    const std::filesystem::path top = ToSystem(folder);
    try {
        for (const auto& entry : std::filesystem::directory_iterator(top)) {
            if (entry.path().filename() != ReleaseTarget::SignedText)
                Remove(entry.path());
        }
    } catch (const std::filesystem::filesystem_error& error) {
        ThrowSystemError(error.code().value(), folder);
    }
    Remove(top);
}

}
