/*
 * Serves the routes that inspect a share link, save what it holds into a Baidu or Quark drive and
 * report progress while the client polls. A ShareCopy in the service's memory, keyed by drive and
 * request id, carries the state between calls. Inspect opens the link and fills the copy, Observe
 * moves its status on, and Start writes the files into the drive once polling has brought the copy
 * to "ready". The handlers are templates over the provider, so both drives share one flow.
 */
#include "base/Text.h"
#include "core/baidu/BaiduDownloadRecords.h"
#include "core/drives/ShareImportRecords.h"
#include "sampleservice/FileServers.h"
#include "sampleservice/Links.h"
#include "sampleservice/drives/UserDrives.h"

#include <QHash>

/// Copies what share links hold into the users' drives. Both drives do it in the same way.
namespace Quillmere::Sample {

namespace {

const std::map<Provider, const char*> BindingChanged = {{Provider::Baidu, "BAIDU_SHARE_BINDING_CHANGED"},
                                                        {Provider::Quark, "QUARK_SHARE_BINDING_CHANGED"}};

template <Provider provider>
Answer Context(Call& call)
{
    // The binding id given here is the one that Inspect compares, so a client that kept an older
    // one is refused there with 409.
    const Drive drive = UserDrive(call, provider);
    const Account& user = call.User();
    return Json(ShareContext{BindingId(drive), provider == Provider::Baidu ? user.BaiduName : user.QuarkName});
}

QString FolderName(const ShareCopy& copy)
{
    // The request id "a1b2c3d4-e5f6" gives "分享导入_a1b2c3d4". The minimum is needed because first()
    // must not be asked for more characters than a short id has.
    return "分享导入_" + copy.RequestId.first(std::min<qsizetype>(8, copy.RequestId.size()));
}

/// The files as the share has them or, once they are saved, as the drive does.
List<ShareItem> Items(const ShareCopy& copy, bool areSaved, Provider provider)
{
    QHash<QUuid, int> indexes;
    std::vector<ShareItem> items;
    for (const DriveFile& file : copy.Files) {
        const int index = int(items.size());
        // A parent is found only if it came earlier in the list, so folders must stand before
        // their contents, as CopyTree leaves them. What lies at the top gets -1: its folder is
        // null before saving and the new import folder afterwards, and neither is in the list.
        indexes.insert(file.Id, index);
        items.push_back({.Index = index,
                         .Parent = indexes.value(file.Folder, -1),
                         .Name = file.Name,
                         .SizeBytes = file.SizeBytes,
                         .IsDirectory = file.IsDirectory,
                         .DocumentId = areSaved ? GuidText(file.Id) : "",
                         .Version = areSaved && provider == Provider::Baidu ? file.Version() : ""});
    }
    return items;
}

template <Provider provider>
Answer Describe(const ShareCopy& copy)
{
    // The files are known as soon as the link opens, but the list is held back until a poll has
    // moved the copy past "inspecting". With "access_required" the list is simply empty.
    const bool isListed = copy.Status != "inspecting";
    ShareJob job{.Id = copy.RequestId,
                 .RequestId = copy.RequestId,
                 .Status = copy.Status,
                 .Name = copy.Files.IsEmpty() ? "" : copy.Files[0].Name,
                 .FolderName = FolderName(copy),
                 .Items = isListed ? Items(copy, false, provider) : List<ShareItem>::Empty(),
                 .DownloadItems = copy.Status == "cloud_saved" ? Items(copy, true, provider) : List<ShareItem>::Empty(),
                 .CloudFolderId = copy.Folder.isNull() ? "" : GuidText(copy.Folder)};
    for (const ShareItem& item : job.Items) {
        job.Files += !item.IsDirectory;
        job.TotalBytes += item.SizeBytes;
    }
    return Json(job);
}

/// One copy for each request id. One that lacked its passcode can be asked for again.
template <Provider provider>
Answer Inspect(Call& call)
{
    const Drive drive = UserDrive(call, provider);
    const auto request = call.Body<ShareInspect>();
    if (request.BindingId != BindingId(drive))
        throw Refusal{409, BindingChanged.at(provider), "网盘已重新绑定"};
    if (request.RequestId.isEmpty() || request.Passcode.isNull()) // without a passcode, it is empty
        throw Refusal{422, "INVALID_ARGUMENT", "缺少请求编号或提取码"};
    // The lookup creates an entry if there is none, and its empty status marks the request id as
    // unused. The drive's key in front keeps equal request ids of different drives apart.
    ShareCopy& copy = call.Memory().ShareCopies[drive.Key() + "/" + request.RequestId];
    if (!copy.Status.isEmpty() && copy.ShareId != request.ShareId)
        throw Refusal{409, "REQUEST_MISMATCH", "请求编号已用于其他分享"};
    // A repeated request gets the copy as it stands. Starting over would give the files new ids
    // and lose the progress.
    if (!copy.Status.isEmpty() && copy.Status != "access_required")
        return Describe<provider>(copy);

    copy = {.RequestId = request.RequestId,
            .ShareId = request.ShareId,
            .Status = "access_required",
            .Parent = NamedFolder(drive, request.ParentId)};
    if (const auto files = OpenLink(call, request.ShareId, request.Passcode)) {
        // The files get their final ids here, and those at the top get a null folder, by which
        // Save recognizes them later.
        copy.Files = CopyTree(*files, {}, call.Now);
        copy.Status = "inspecting";
    }
    return Describe<provider>(copy);
}

ShareCopy& NamedCopy(Call& call, const Drive& drive)
{
    // Looks before it uses the index operator, which would otherwise create an empty copy for an
    // unknown name. The reference points into the service's memory, so changes by the callers
    // last.
    const QString key = drive.Key() + "/" + call.Name;
    if (!call.Memory().ShareCopies.Find(key))
        throw Refusal{404, "SHARE_TASK_NOT_FOUND", "分享任务不存在"};
    return call.Memory().ShareCopies[key];
}

QString StatusAfter(const ShareCopy& copy, const Call& call)
{
    static const std::map<QString, QString> next = {
        {"inspecting", "ready"}, {"saving", "verifying"}, {"verifying", "cloud_saved"}};
    const auto& shares = call.Options.Shares;
    const auto share = std::ranges::find(shares, copy.ShareId, &SampleShare::Id);
    // With a saving time of 5 seconds and a start at 12:00:00, polls until 12:00:04 still see
    // "saving". From 12:00:05 on, a poll gives "failed" or "verifying", and the one after
    // "verifying" gives "cloud_saved". A share that is not among the options has no waiting time.
    if (copy.Status == "saving" && share != shares.end()) {
        if (call.Now < copy.StartedAt + share->SavingTime)
            return copy.Status;
        if (share->FailsToSave)
            return "failed";
    }
    const auto step = next.find(copy.Status);
    // Statuses without a next step, such as "ready" or "failed", stay as they are. Only Start
    // leads on from "ready".
    return step == next.end() ? copy.Status : step->second;
}

/// Tells how a copy stands. Before that, it goes one step further, unless it has ended, waits for the program, or takes
/// its time to be saved.
template <Provider provider>
Answer Observe(Call& call)
{
    ShareCopy& copy = NamedCopy(call, UserDrive(call, provider));
    copy.Status = StatusAfter(copy, call);
    return Describe<provider>(copy);
}

void Save(Drive& drive, ShareCopy& copy, const DateTime& now)
{
    // The import folder is new for each save, and its id is later reported as the CloudFolderId.
    copy.Folder = QUuid::createUuid();
    drive.Put(
        {.Id = copy.Folder, .Folder = copy.Parent, .Name = FolderName(copy), .IsDirectory = true, .ModifiedAt = now});
    std::vector<DriveFile> files(copy.Files.begin(), copy.Files.end());
    for (DriveFile& file : files) {
        // Only files at the top of the share move into the import folder. The others already point
        // to folders that are copied along with them.
        if (file.Folder.isNull())
            file.Folder = copy.Folder;
        // The files are in the drive from this moment. The "saving" and "verifying" that follow
        // are only statuses that polls pass through.
        drive.Put(file);
    }
    copy.Files = std::move(files);
    copy.Status = "saving";
    copy.StartedAt = now;
}

template <Provider provider>
Answer Start(Call& call)
{
    Drive drive = UserDrive(call, provider);
    ShareCopy& copy = NamedCopy(call, drive);
    // A second start finds another status and only describes the copy, so the files are not saved
    // twice.
    if (copy.Status == "ready")
        Save(drive, copy, call.Now);
    return Describe<provider>(copy);
}

template <Provider provider>
void AddRoutes(const QString& drive, Routes& routes)
{
    const Routes own = {{"GET", drive + "shares/context", Context<provider>},
                        {"POST", drive + "shares/inspect", Inspect<provider>},
                        {"GET", drive + "shares/*", Observe<provider>},
                        {"POST", drive + "shares/*/start", Start<provider>}};
    std::ranges::copy(own, std::back_inserter(routes));
}

// Quark's own calls list and fetch the copies there.

Answer BaiduFiles(Call& call)
{
    const Drive drive = UserDrive(call, Provider::Baidu);
    return Json(PageOf(drive, NamedFolder(drive, call.Query("parent_id")), "", call.Page()));
}

Answer BaiduTicket(Call& call)
{
    const Drive drive = UserDrive(call, Provider::Baidu);
    const DriveFile& file = NamedFile(drive, call.Name);
    // The version is a digest of the content, so a ticket is refused if the file has changed since
    // the client learned its version. Folders can't be fetched at all.
    if (file.IsDirectory || file.Version() != call.Query("version"))
        throw Refusal{409, "BAIDU_SHARE_FILE_CHANGED", "文件已发生变化"};
    return Json(BaiduShareTicket{.DocumentId = GuidText(file.Id),
                                 .Filename = file.Name,
                                 .SizeBytes = file.SizeBytes,
                                 .DownloadUrl = BaiduAddress(call, drive, file),
                                 .Version = file.Version()});
}

}

Routes ShareCopyRoutes()
{
    const QString baidu = "me/cloud/baidu/";
    Routes routes = {{"GET", baidu + "share-files", BaiduFiles},
                     {"POST", baidu + "share-files/*/download-ticket", BaiduTicket}};
    AddRoutes<Provider::Baidu>(baidu, routes);
    AddRoutes<Provider::Quark>("me/cloud/quark/", routes);
    return routes;
}

}
