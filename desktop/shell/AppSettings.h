#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What the user has chosen, kept in "settings.json".
struct AppSettings
{
    struct Loaded;
    struct Workspace
    {
        bool Local = false; // the user's own files, not the document library
        bool Cloud = false; // those in the cloud drives

        bool operator==(const Workspace&) const = default;
    };

    qint32 StartupPage = 0; // 0 where the last run ended, 1 all documents, 2 local files
    qint32 DefaultIndustryId = 0;
    qint32 DefaultClassificationId = 0;
    QString TransferCacheDirectory; // empty: the download folder
    qint32 ShareLinkSettingsVersion = 1;
    std::optional<bool> ShareClipboardRecognition; // absent: never chosen

    bool QuarkClipboardEnabled = false;
    bool QuarkClipboardDownload = false; // not only to the drive, also to this computer
    QString QuarkClipboardOwner;
    QString QuarkClipboardBinding;
    QString QuarkClipboardParent = "root";
    QString QuarkClipboardLocation = "我的网盘";
    QString QuarkClipboardLocal = DefaultDownloadDirectory();

    bool BaiduClipboardEnabled = false;
    bool BaiduClipboardDownload = false;
    QString BaiduClipboardOwner;
    QString BaiduClipboardAccount;
    QString BaiduClipboardBinding;
    QString BaiduClipboardParent = "root";
    QString BaiduClipboardLocation = "百度官方授权目录";
    QString BaiduClipboardLocal = DefaultDownloadDirectory();

    QString DownloadDirectory = DefaultDownloadDirectory();

    RECORD(AppSettings, StartupPage, DefaultIndustryId, DefaultClassificationId, TransferCacheDirectory,
           LocalDefault(ShareLinkSettingsVersion), ShareClipboardRecognition, QuarkClipboardEnabled,
           QuarkClipboardDownload, QuarkClipboardOwner, QuarkClipboardBinding, LocalDefault(QuarkClipboardParent),
           LocalDefault(QuarkClipboardLocation), LocalDefault(QuarkClipboardLocal), BaiduClipboardEnabled,
           BaiduClipboardDownload, BaiduClipboardOwner, BaiduClipboardAccount, BaiduClipboardBinding,
           LocalDefault(BaiduClipboardParent), LocalDefault(BaiduClipboardLocation), LocalDefault(BaiduClipboardLocal),
           LocalDefault(DownloadDirectory))

    /// The settings that name folders on this computer.
    static QString AppSettings::* const Folders[4];

    /// The file's path in the program's data folder.
    static QString Filename(const QString& dataFolder) { return dataFolder + "/settings.json"; }
    static QString DefaultDownloadDirectory();

    /// A missing or unreadable file gives the defaults. The folders aren't looked for.
    static Loaded Load(const QString& path);
    /// Where a folder really lies, as no file is written behind a link. For a worker: its disk may not answer.
    static QString WithLinksFollowed(const QString& folder);
    /// Keeps an unreadable file under another name.
    void Save(const QString& path) const;

    /// Makes the folder if it is missing, tries to write there, and returns its canonical path.
    static QString ValidateDownloadDirectory(const QString& path);

    /// The folder below which files lie on their way between the drives.
    const QString& TransferCache() const
    {
        return TransferCacheDirectory.isEmpty() ? DownloadDirectory : TransferCacheDirectory;
    }

    /// Whether share links on the clipboard are recognised. Until the user has chosen: while a drive takes such links,
    /// and before the first drive is set up, so that users learn of it.
    bool ShareRecognitionEnabled() const
    {
        const bool isNew = QuarkClipboardOwner.isEmpty() && BaiduClipboardOwner.isEmpty();
        return ShareClipboardRecognition.value_or(isNew || QuarkClipboardEnabled || BaiduClipboardEnabled);
    }

    /// What to open at the start, given what was open last.
    Workspace RestoreWorkspace(bool lastLocal, bool lastCloud) const;
};

struct AppSettings::Loaded
{
    AppSettings Settings;
    QString Message; // for the user; empty when all went well
};

}
