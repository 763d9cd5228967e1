/*
 * Serves the user's Baidu drive: listing, download tickets, changes to files and folders, and
 * uploads in blocks. Changes run through WriteOnce, which hands each action a DriveTask to record
 * its outcome in, and Tell turns that task into the answer. An upload starts with a list of block
 * digests, gets a ticket for each part, and becomes a file only when finished. Between those
 * requests the stored task carries the upload, including the command it began with.
 */
#include "base/Text.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/service/CloudFiles.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/FileServers.h"
#include "sampleservice/drives/Blocks.h"
#include "sampleservice/drives/UserDrives.h"
#include "sampleservice/drives/Writes.h"

namespace Quillmere::Sample {

namespace {

constexpr int PageSize = 100;

Drive BaiduDrive(Call& call)
{
    return UserDrive(call, Provider::Baidu);
}

CloudFile Describe(const DriveFile& file)
{
    return {.Id = file.Id,
            .VersionId = file.VersionId(),
            .Name = file.Name,
            .IsDirectory = file.IsDirectory,
            .SizeBytes = file.SizeBytes,
            .ModifiedAt = file.ModifiedAt};
}

/// A search comes in one page, however much it finds.
Answer Files(Call& call)
{
    const Drive drive = BaiduDrive(call);
    const QUuid folder = NamedFolder(drive, call.Query("folder"));
    const QString text = call.Query("q");
    const Drive::Page found = drive.List(folder, text, call.Number("offset", 0), PageSize);
    std::vector<CloudFile> items;
    std::ranges::transform(found.Files, std::back_inserter(items), Describe);
    // When there is more than a page holds, a folder says HasMore, so the program asks again with
    // a higher offset. A search says Truncated instead: of 250 finds it gets 100 and no way to the
    // rest. The root, which has a null id, takes no uploads.
    CloudPage page{.Items = std::move(items),
                   .Location = "我的网盘" + drive.PathOf(folder),
                   .HasMore = found.HasMore && text.isEmpty(),
                   .Truncated = found.HasMore && !text.isEmpty(),
                   .CanUpload = !folder.isNull()};
    // Nothing is found for the root, so it has no ParentId. A folder directly below it names
    // "root", as its own Folder is null.
    if (const DriveFile* directory = drive.Find(folder))
        page.ParentId = directory->Folder.isNull() ? "root" : GuidText(directory->Folder);
    return Json(page);
}

Answer Ticket(Call& call)
{
    const Drive drive = BaiduDrive(call);
    const DriveFile& file = NamedFile(drive, call.Name);
    // The version must be the one that the program saw in its list; a file changed since then is
    // refused, and so is a folder.
    if (file.IsDirectory || file.VersionId() != QUuid(call.Query("version_id")))
        throw Refusal{409, "DOWNLOAD_VERSION_CHANGED", "文件已更新，请刷新后下载"};
    return Json(MakeBaiduTicket(call, drive, file));
}

Answer Tell(const DriveTask& task)
{
    return Json(PersonalUploadTask{.Id = task.Id, .Status = task.Status, .DocumentId = task.DocumentId});
}

Answer AddFolder(Call& call)
{
    Drive drive = BaiduDrive(call);
    const auto command = call.Body<PersonalUploadCommand>();
    return Tell(WriteOnce(call, drive, "folder", command, [&](DriveTask& task) {
        // The check stands inside the action, so it runs only when WriteOnce runs the action, not
        // before.
        RequireReserved(call.User(), command.CouponOperationId);
        MakeFolder(drive, NamedFolder(drive, command.ParentId), command.Name, call.Now, task);
    }));
}

void CopyInto(Drive& drive, const DriveFile& file, const QUuid& folder, const DateTime& now, DriveTask& task)
{
    const std::vector<DriveFile> copies = CopyTree(drive.Tree(file.Id), folder, now);
    // The first copy is the top of the tree, and the only one that goes through Place. If that
    // doesn't complete, the rest is left out, or it would lie in a folder that doesn't exist: for
    // a folder with two files, copies 1 and 2 are then never put.
    Place(drive, copies[0], task);
    for (size_t i = 1; i < copies.size() && task.Status == "completed"; i++)
        drive.Put(copies[i]);
}

void Manage(Drive& drive, const PersonalManageCommand& command, const DateTime& now, DriveTask& task)
{
    // This is a copy, so changes to it reach the drive only through Place, and its id can still be
    // read after Remove.
    DriveFile file = NamedFile(drive, command.DocumentId);
    if (command.Operation == "delete") {
        drive.Remove(file.Id);
        task.DocumentId = GuidText(file.Id);
        return;
    }
    // A rename stays in its folder, whatever ParentId says; a move or copy keeps the name,
    // whatever Name says.
    const QUuid folder = command.Operation == "rename" ? file.Folder : NamedFolder(drive, command.ParentId);
    if (command.Operation != "rename" && drive.IsWithin(folder, file.Id))
        task.Status = "rejected"; // a folder can't hold itself
    else if (command.Operation == "copy")
        CopyInto(drive, file, folder, now, task);
    else {
        file.Folder = folder;
        if (command.Operation == "rename")
            file.Name = command.Name;
        Place(drive, file, task);
    }
}

Answer Manage(Call& call)
{
    static const std::set<QString> operations{"rename", "delete", "copy", "move"};
    Drive drive = BaiduDrive(call);
    const auto command = call.Body<PersonalManageCommand>();
    // The other Manage takes whatever isn't "delete", "copy" or "rename" for a move, so an unknown
    // operation has to be stopped here. A new one needs both a place in the set and a branch
    // there.
    if (!command.Confirmed || !operations.contains(command.Operation))
        throw Refusal{422, "INVALID_ARGUMENT", "操作无效或未确认"};
    return Tell(WriteOnce(call, drive, command.Operation, command,
                          [&](DriveTask& task) { Manage(drive, command, call.Now, task); }));
}

/// The only folder that the program's own uploads go to, unless the user names another.
Answer UploadRoot(Call& call)
{
    Drive drive = BaiduDrive(call);
    // Null stands for the root. Each round looks in the folder of the round before, so the second
    // name ends up inside the first. What exists is reused, so asking again makes no second pair,
    // even without WriteOnce.
    QUuid folder;
    for (const char* name : {"apps", "Tarvane"}) {
        DriveTask task;
        const DriveFile* known = drive.Find(folder, name);
        if (!known)
            MakeFolder(drive, folder, name, call.Now, task);
        folder = known ? known->Id : QUuid(task.DocumentId);
    }
    return Json(PersonalUploadTask{.Id = "upload-root", .Status = "completed", .DocumentId = GuidText(folder)});
}

Answer StartUpload(Call& call)
{
    const Drive drive = BaiduDrive(call);
    const auto command = call.Body<PersonalUploadCommand>();
    // This comes before WriteOnce, so a bad list of blocks leaves no task behind.
    CheckBlocks(command.Blocks, command.Size);
    const DriveTask& task = WriteOnce(call, drive, "upload", command, [&](DriveTask& upload) {
        RequireReserved(call.User(), command.CouponOperationId);
        // A taken name is rejected now, before the program sends any data.
        const bool isTaken = drive.Find(NamedFolder(drive, command.ParentId), command.Name);
        upload.Status = isTaken ? "rejected" : "uploading";
        upload.PartSize = BlockSize;
    });
    if (task.Status != "uploading")
        return Tell(task);
    // What is missing is worked out on each call, outside the action, so a program that starts the
    // same upload again learns which blocks it still has to send.
    return Json(PersonalUploadTask{.Id = task.Id,
                                   .Status = task.Status,
                                   .PartSize = BlockSize,
                                   .Missing = MissingBlocks(call, command.Blocks, command.Size)});
}

// A task of kind "upload" with the command that started it. The task is the stored one, so changes
// to it stay; the command is read from the task's JSON.
struct Upload
{
    DriveTask& Task;
    PersonalUploadCommand Command;
};

Upload NamedUpload(Call& call, const Drive& drive, const QString& taskId)
{
    DriveTask* task = FindTask(call, drive, taskId);
    if (!task || task->Kind != "upload")
        throw Refusal{404, "UPLOAD_TASK_NOT_FOUND", "上传任务不存在"};
    return {*task, *ReadJson<PersonalUploadCommand>(task->Request.toUtf8())};
}

Answer PartTicket(Call& call)
{
    const auto part = call.Body<PersonalPartCommand>();
    const Upload upload = NamedUpload(call, BaiduDrive(call), part.TaskId);
    // Parts count from 0: with three blocks, 2 is the last and 3 is refused.
    if (part.Number < 0 || part.Number >= int(upload.Command.Blocks.size()))
        throw Refusal{422, "INVALID_ARGUMENT", "分片编号无效"};
    // The address is the same for every part; the MD5 tells which block is expected.
    return Json(PersonalPartTicket{.UploadUrl = BlockAddress(call), .Md5 = upload.Command.Blocks[size_t(part.Number)]});
}

Answer FinishUpload(Call& call)
{
    Drive drive = BaiduDrive(call);
    // The const doesn't reach through the reference in Upload, so AddUpload can still write the
    // outcome to the stored task.
    const auto [task, command] = NamedUpload(call, drive, call.Body<PersonalFinishCommand>().TaskId);
    // An upload that is already finished or rejected just tells its state again, so a repeated
    // request adds no second file.
    if (task.Status != "uploading")
        return Tell(task);
    if (!MissingBlocks(call, command.Blocks, command.Size).IsEmpty())
        throw Refusal{409, "UPLOAD_INCOMPLETE", "分片尚未全部上传"};
    const QStringList blocks(command.Blocks.begin(), command.Blocks.end());
    AddUpload(drive, NamedFolder(drive, command.ParentId), command.Name, command.Size,
              Contents::OfBlocks(blocks, BlockSize), call.Now, task);
    return Tell(task);
}

}

Routes BaiduDriveRoutes()
{
    return {{"GET", "me/drive/files", Files},
            {"POST", "me/drive/files/*/download-ticket", Ticket},
            {"POST", "me/drive/folders", AddFolder},
            {"POST", "me/drive/manage", Manage},
            {"POST", "me/drive/upload/root", UploadRoot},
            {"POST", "me/drive/upload/start", StartUpload},
            {"POST", "me/drive/upload/part-ticket", PartTicket},
            {"POST", "me/drive/upload/finish", FinishUpload}};
}

}
