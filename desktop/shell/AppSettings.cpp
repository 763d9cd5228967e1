#include "desktop/shell/AppSettings.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "core/local/NewerFile.h"
#include "platform/Folders.h"
#include "platform/Moves.h"

#include <QDateTime>
#include <QDir>
#include <QFile>

#include <cerrno>
#include <filesystem>

namespace Quillmere {

namespace {

/// Tells files from before there were settings for share links.
struct StoredVersion
{
    std::optional<qint32> ShareLinkSettingsVersion;

    RECORD(StoredVersion, ShareLinkSettingsVersion)
};

bool IsFullPath(const QString& path)
{
    return std::filesystem::path(path.toStdU16String()).is_absolute();
}

bool IsValid(const AppSettings& settings)
{
    return settings.StartupPage >= 0 && settings.StartupPage <= 2 && IsFullPath(settings.DownloadDirectory) &&
           IsFullPath(settings.QuarkClipboardLocal) && IsFullPath(settings.BaiduClipboardLocal) &&
           (settings.TransferCacheDirectory.isEmpty() || IsFullPath(settings.TransferCacheDirectory));
}

/// Adapts older settings: their default was to download, which counts only for drives that had been set up.
void Migrate(AppSettings& settings)
{
    settings.QuarkClipboardDownload &= settings.QuarkClipboardEnabled || !settings.QuarkClipboardBinding.isEmpty() ||
                                       !settings.QuarkClipboardOwner.isEmpty();
    settings.BaiduClipboardDownload &= settings.BaiduClipboardEnabled || !settings.BaiduClipboardBinding.isEmpty() ||
                                       !settings.BaiduClipboardOwner.isEmpty();
}

AppSettings Read(const QString& path)
{
    const QByteArray json = ReadFile(path);
    std::optional<AppSettings> settings = ReadJson<AppSettings>(json, JsonNames::AsDeclared);
    if (!settings || !IsValid(*settings))
        throw Exception(ErrorKind::InvalidData, path + ": unusable settings");
    if (!ReadJson<StoredVersion>(json, JsonNames::AsDeclared)->ShareLinkSettingsVersion)
        Migrate(*settings);
    return *settings;
}

void KeepUnreadable(const QString& path)
{
    try {
        Read(path);
    } catch (const Exception& error) {
        if (error.Kind() != ErrorKind::NotFound)
            MoveWithoutReplacing(path, path + QDateTime::currentDateTime().toString(".yyyyMMdd-HHmmsszzz"));
    }
}

}

QString AppSettings::* const AppSettings::Folders[] = {
    &AppSettings::DownloadDirectory, &AppSettings::QuarkClipboardLocal, &AppSettings::BaiduClipboardLocal,
    &AppSettings::TransferCacheDirectory};

QString AppSettings::DefaultDownloadDirectory()
{
    return QDir::cleanPath(DownloadFolder() + "/Tarvane");
}

AppSettings::Loaded AppSettings::Load(const QString& path)
{
    try {
        AppSettings settings = Read(path);
        for (const auto folder : Folders)
            settings.*folder = QDir::cleanPath(settings.*folder);
        return {settings, {}};
    } catch (const Exception& error) {
        const bool isMissing = error.Kind() == ErrorKind::NotFound;
        return {{}, isMissing ? QString() : "设置读取失败，已使用默认设置。原文件保留。"};
    }
}

QString AppSettings::WithLinksFollowed(const QString& folder)
try {
    return folder.isEmpty() ? folder : CanonicalFolder(folder);
} catch (const Exception&) { // it may be back later
    return folder;
}

void AppSettings::Save(const QString& path) const
{
    AppSettings stored = *this;
    for (const RecordMember& member : Layout().Members) { // the file holds no null in place of a text
        if (member.Type->Kind == ValueKind::Text && IsAbsent(*member.Type, member.In(this)))
            As<QString>(member.In(&stored)) = "";
    }
    MakeFolderOf(path);
    KeepUnreadable(path);
    const QByteArray json = WriteJson(stored, JsonNames::AsDeclared);
    KeepIfNewer(path, json);
    ReplaceFile(path, json);
}

QString AppSettings::ValidateDownloadDirectory(const QString& path)
{
    if (IsBlank(path) || !IsFullPath(path))
        throw Exception::ForUser(ErrorKind::Io, "请选择有效的完整文件夹路径。");
    const QString folder = CanonicalFolder(path);
    QFile probe(folder + "/.tarvane-write-" + QUuid::createUuid().toString(QUuid::Id128));
    MakeFolderOf(probe.fileName());
    errno = 0;
    if (!probe.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        ThrowSystemError(errno, folder);
    probe.remove();
    return folder;
}

AppSettings::Workspace AppSettings::RestoreWorkspace(bool lastLocal, bool lastCloud) const
{
    switch (StartupPage) {
    case 1: return {false, false};
    case 2: return {true, false};
    default: return {lastLocal, lastLocal && lastCloud};
    }
}

}
