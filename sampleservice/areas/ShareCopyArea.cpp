#include "base/Text.h"
#include "core/baidu/ShareImportRecords.h"
#include "core/quark/ShareImportRecords.h"
#include "sampleservice/Links.h"
#include "sampleservice/drives/Tickets.h"
#include "sampleservice/drives/UserDrives.h"

#include <QHash>

/// Copies what share links hold into the users' drives. Both drives do it in the same way.
namespace Quillmere::Sample {

namespace {

struct BaiduSide
{
    using Item = BaiduShareItem;
    static constexpr Provider Drives = Provider::Baidu;
    static constexpr const char* BindingChanged = "BAIDU_SHARE_BINDING_CHANGED";
};

struct QuarkSide
{
    using Item = QuarkShareItem;
    static constexpr Provider Drives = Provider::Quark;
    static constexpr const char* BindingChanged = "QUARK_SHARE_BINDING_CHANGED";
};

/// Quark's lacks the name, and its clients skip it.
template <class Side>
Answer Context(Call& call)
{
    const Drive drive = UserDrive(call, Side::Drives);
    return Json(BaiduShareContext{BindingId(drive), call.User().BaiduName});
}

QString FolderName(const ShareCopy& copy)
{
    return "分享导入_" + copy.RequestId.first(std::min<qsizetype>(8, copy.RequestId.size()));
}

template <class Side>
List<typename Side::Item> Items(const ShareCopy& copy, bool areSaved)
{
    QHash<QUuid, int> indexes;
    std::vector<typename Side::Item> items;
    for (const DriveFile& file : copy.Files) {
        const int index = int(items.size());
        auto& item = items.emplace_back();
        item.Index = *indexes.insert(file.Id, index);
        item.Parent = indexes.value(file.Folder, -1);
        item.Name = file.Name;
        item.SizeBytes = file.SizeBytes;
        item.IsDirectory = file.IsDirectory;
        if (!areSaved)
            continue;
        item.DocumentId = GuidText(file.Id);
        if constexpr (requires { item.Version; })
            item.Version = file.Version();
    }
    return items;
}

template <class Side>
Answer Describe(const ShareCopy& copy)
{
    ShareJob<typename Side::Item> job{.Id = copy.RequestId,
                                      .RequestId = copy.RequestId,
                                      .Status = copy.Status,
                                      .Name = copy.Files.IsEmpty() ? QString("") : copy.Files[0].Name,
                                      .FolderName = FolderName(copy),
                                      .Items = List<typename Side::Item>::Empty(),
                                      .DownloadItems = List<typename Side::Item>::Empty()};
    if (copy.Status != "inspecting")
        job.Items = Items<Side>(copy, false);
    if (copy.Status == "cloud_saved")
        job.DownloadItems = Items<Side>(copy, true);
    if (!copy.Folder.isNull())
        job.CloudFolderId = GuidText(copy.Folder);
    for (const auto& item : job.Items) {
        job.Files += !item.IsDirectory;
        job.TotalBytes += item.SizeBytes;
    }
    return Json(job);
}

/// One copy for each request id. One that lacked its passcode can be asked for again.
template <class Side>
Answer Inspect(Call& call)
{
    const Drive drive = UserDrive(call, Side::Drives);
    const auto request = call.Body<ShareInspect>();
    if (request.BindingId != BindingId(drive))
        throw Refusal{409, Side::BindingChanged, "网盘已重新绑定"};
    if (request.RequestId.isEmpty())
        throw Refusal{422, "INVALID_ARGUMENT", "缺少请求编号"};
    ShareCopy& copy = call.Memory().ShareCopies[drive.Key() + "/" + request.RequestId];
    if (!copy.Status.isEmpty() && copy.ShareId != request.ShareId)
        throw Refusal{409, "REQUEST_MISMATCH", "请求编号已用于其他分享"};
    if (!copy.Status.isEmpty() && copy.Status != "access_required")
        return Describe<Side>(copy);

    copy = {.RequestId = request.RequestId,
            .ShareId = request.ShareId,
            .Status = "access_required",
            .Parent = NamedFolder(drive, request.ParentId)};
    if (const auto files = OpenLink(call, request.ShareId, request.Passcode)) {
        copy.Files = CopyTree(*files, {}, call.Now);
        copy.Status = "inspecting";
    }
    return Describe<Side>(copy);
}

template <class Side>
ShareCopy& NamedCopy(Call& call, const Drive& drive)
{
    const QString key = drive.Key() + "/" + call.Name;
    if (!call.Memory().ShareCopies.Find(key))
        throw Refusal{404, "SHARE_TASK_NOT_FOUND", "分享任务不存在"};
    return call.Memory().ShareCopies[key];
}

/// It comes one step further each time that the program asks.
template <class Side>
Answer Observe(Call& call)
{
    static const std::map<QString, QString> next = {
        {"inspecting", "ready"}, {"saving", "verifying"}, {"verifying", "cloud_saved"}};
    ShareCopy& copy = NamedCopy<Side>(call, UserDrive(call, Side::Drives));
    if (const auto step = next.find(copy.Status); step != next.end())
        copy.Status = step->second;
    return Describe<Side>(copy);
}

void Save(Drive& drive, ShareCopy& copy, const DateTime& now)
{
    copy.Folder = QUuid::createUuid();
    drive.Put(
        {.Id = copy.Folder, .Folder = copy.Parent, .Name = FolderName(copy), .IsDirectory = true, .ModifiedAt = now});
    std::vector<DriveFile> files(copy.Files.begin(), copy.Files.end());
    for (DriveFile& file : files) {
        if (file.Folder.isNull())
            file.Folder = copy.Folder;
        drive.Put(file);
    }
    copy.Files = std::move(files);
    copy.Status = "saving";
}

template <class Side>
Answer Start(Call& call)
{
    Drive drive = UserDrive(call, Side::Drives);
    ShareCopy& copy = NamedCopy<Side>(call, drive);
    if (copy.Status == "ready")
        Save(drive, copy, call.Now);
    return Describe<Side>(copy);
}

template <class Side>
void AddRoutes(const QString& drive, Routes& routes)
{
    const Routes own = {{"GET", drive + "shares/context", Context<Side>},
                        {"POST", drive + "shares/inspect", Inspect<Side>},
                        {"GET", drive + "shares/*", Observe<Side>},
                        {"POST", drive + "shares/*/start", Start<Side>}};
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
    AddRoutes<BaiduSide>(baidu, routes);
    AddRoutes<QuarkSide>("me/cloud/quark/", routes);
    return routes;
}

}
