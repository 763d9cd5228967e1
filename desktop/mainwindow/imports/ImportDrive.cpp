/*
 * Describes the two drives to the import code as tables of names, settings and functions. The
 * settings are pointers to members, so `settings.*drive.IsOn` reads or writes the field of the
 * drive at hand. Code elsewhere compares the address of an entry to tell the drives apart, so they
 * are to be passed by reference and not copied.
 */
#include "desktop/mainwindow/imports/ImportDrive.h"

#include "core/LibraryClient.h"
#include "core/baidu/BaiduShareLinks.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/QuarkShareLinks.h"

namespace Quillmere {

namespace {

using Client = ImportDrive::Client;

bool IsBaiduConnected(const Client& client, const QString& session, std::stop_token stop)
{
    return client->Me(session, stop).BaiduBound;
}

bool IsQuarkConnected(const Client& client, const QString& session, std::stop_token stop)
{
    // Any status but "bound" counts as not connected, and the user is then asked to connect the
    // drive.
    return client->GetQuarkAccount(session, stop).Status == "bound";
}

/// Imports may save elsewhere than uploads, so this lists other folders than the view of the drive.
CloudAnswer ReadBaiduFolders(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop)
{
    const FolderPage page = client->BaiduFiles(session, part.Folder, part.Page, stop);
    return {.Page = {.Items = page.Items, .HasMore = page.HasMore}};
}

CloudAnswer ReadQuarkFolders(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop)
{
    return CloudDrive::Quark.ReadFiles(client, session, part, stop);
}

}

// The prefix in ErrorCodes is joined with the rest of a code: "BAIDU_SHARE_" and "BINDING_CHANGED"
// give the code on which the queue switches the imports off.
const ImportDrive ImportDrive::Baidu = {
    .Name = "百度",
    .Share = BaiduShareDrive,
    .Folder = "BaiduShares",
    .ErrorCodes = "BAIDU_SHARE_",
    .KnowsBlocked = true,
    .IsOn = &AppSettings::BaiduClipboardEnabled,
    .Downloads = &AppSettings::BaiduClipboardDownload,
    .Owner = &AppSettings::BaiduClipboardOwner,
    .Binding = &AppSettings::BaiduClipboardBinding,
    .Account = &AppSettings::BaiduClipboardAccount,
    .Parent = &AppSettings::BaiduClipboardParent,
    .Location = &AppSettings::BaiduClipboardLocation,
    .Local = &AppSettings::BaiduClipboardLocal,
    .IsConnected = IsBaiduConnected,
    .ReadFolders = ReadBaiduFolders,
};

// Account is null here, so whoever uses it has to check first, as ImportFolderDialog::Keep does.
// Applying a null pointer to member is undefined.
const ImportDrive ImportDrive::Quark = {
    .Name = "夸克",
    .Share = QuarkShareDrive,
    .Folder = "QuarkShares",
    .ErrorCodes = "QUARK_SHARE_",
    .KnowsBlocked = false,
    .IsOn = &AppSettings::QuarkClipboardEnabled,
    .Downloads = &AppSettings::QuarkClipboardDownload,
    .Owner = &AppSettings::QuarkClipboardOwner,
    .Binding = &AppSettings::QuarkClipboardBinding,
    .Account = nullptr,
    .Parent = &AppSettings::QuarkClipboardParent,
    .Location = &AppSettings::QuarkClipboardLocation,
    .Local = &AppSettings::QuarkClipboardLocal,
    .IsConnected = IsQuarkConnected,
    .ReadFolders = ReadQuarkFolders,
};

}
