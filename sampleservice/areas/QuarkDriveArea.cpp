/*
 * Plays the part of a user's Quark drive: binding an account, listing files, changing them and
 * uploading. Most functions first get the caller's Drive and then look up files or tasks in it.
 * Folders, renames and uploads go through WriteOnce, which hands a DriveTask to a callback and
 * returns the task for the answer. An upload takes several requests in order: StartUpload creates
 * the task, PartTicket is asked once for each part, and FinishUpload checks the whole and adds the
 * file. The task carries the state between them, and the contents already known are shared by all
 * users.
 */
#include "base/Digest.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/TaskRecords.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/FileServers.h"
#include "sampleservice/Flows.h"
#include "sampleservice/drives/UploadCheck.h"
#include "sampleservice/drives/UserDrives.h"
#include "sampleservice/drives/Writes.h"

namespace Quillmere::Sample {

namespace {

constexpr size_t MostTasks = 100;

Drive QuarkDrive(Call& call)
{
    return UserDrive(call, Provider::Quark);
}

// The name doubles as the state of the binding: an empty one means unbound. Binding sets it and
// unbinding clears it.
Answer TellBinding(const Account& user)
{
    return Json(QuarkAccount{.Status = user.QuarkName.isEmpty() ? "unbound" : "bound", .Nickname = user.QuarkName});
}

Answer DriveAccount(Call& call)
{
    return TellBinding(call.User());
}

Answer Storage(Call& call)
{
    // The drive itself isn't used, but if it can't be had, this request fails like the others.
    QuarkDrive(call);
    return Json(StorageOf(1024, 96, call.Now));
}

Answer StartBinding(Call& call)
{
    if (!call.User().QuarkName.isEmpty())
        throw Refusal{409, "QUARK_ALREADY_BOUND", "已绑定夸克网盘"};
    const LoginStart flow = StartFlow(call);
    return Json(QuarkAuthorization{.FlowId = flow.FlowId,
                                   .Status = "pending",
                                   .QrPngBase64 = flow.QrPngBase64,
                                   .ExpiresIn = flow.ExpiresIn,
                                   .Interval = flow.Interval});
}

/// Binds the drive once the user has confirmed that, and tells whether they have. The flow goes on answering, so that
/// the answer that it has succeeded can be lost.
Answer PollBinding(Call& call)
{
    Account& user = call.User();
    const QString flow = call.Query("flow_id");
    const bool hasConfirmed = HasConfirmed(call, flow);
    // Setting the same name again changes nothing, so a client may keep polling after the success.
    if (hasConfirmed)
        user.QuarkName = "示例夸克用户";
    return Json(QuarkAuthorization{.FlowId = flow, .Status = hasConfirmed ? "authorized" : "pending"});
}

Answer CancelBinding(Call& call)
{
    call.User();
    const QString flow = call.Body<QuarkCommand>().FlowId;
    EndFlow(call, flow);
    return Json(QuarkAuthorization{.FlowId = flow, .Status = "cancelled"});
}

void RequireConfirmed(const QuarkCommand& command)
{
    if (!command.Confirmed)
        throw Refusal{422, "INVALID_ARGUMENT", "操作未确认"};
}

Answer Unbind(Call& call)
{
    RequireConfirmed(call.Body<QuarkCommand>());
    call.User().QuarkName.clear();
    return TellBinding(call.User());
}

/// The cursor to one page of one listing: requests that mix them up are refused.
QString CursorOf(const Call& call, int page)
{
    // Folder, search text and page all go into the digest. The first page has no cursor, so a
    // listing can be begun without one.
    const QString listing = call.Query("parent_id") + "/" + call.Query("q") + "/" + QString::number(page);
    return page == 1 ? QString() : Digest::Of(Digest::Sha256, listing.toUtf8()).toHex();
}

Answer Files(Call& call)
{
    const Drive drive = QuarkDrive(call);
    const int page = call.Page();
    // The cursor is worked out again from the request and compared, so none is stored. Page 2
    // needs the cursor that came with page 1 of the same folder and search; a changed search text
    // makes it invalid.
    if (call.Query("cursor") != CursorOf(call, page))
        throw Refusal{422, "INVALID_ARGUMENT", "分页标记无效"};
    const QUuid folder = NamedFolder(drive, call.Query("parent_id"));
    QuarkPage found = PageOf(drive, folder, call.Query("q"), page);
    if (found.HasMore)
        found.Cursor = CursorOf(call, page + 1);
    return Json(found);
}

Answer Ticket(Call& call)
{
    const Drive drive = QuarkDrive(call);
    const DriveFile& file = NamedFile(drive, call.Body<QuarkCommand>().DocumentId);
    if (file.IsDirectory)
        throw Refusal{422, "INVALID_ARGUMENT", "文件夹不能直接下载"};
    return Json(MakeQuarkTicket(call, drive, file));
}

// Leaves out what the task keeps for the service's own use, such as the request and the SHA-1
// states.
QuarkTask Describe(const DriveTask& task)
{
    return {.Id = task.Id,
            .Status = task.Status,
            .Kind = task.Kind,
            .PartSize = task.PartSize,
            .DocumentId = task.DocumentId};
}

Answer AddFolder(Call& call)
{
    Drive drive = QuarkDrive(call);
    const auto command = call.Body<QuarkCommand>();
    // Outside the callback, so an unconfirmed request is refused before WriteOnce sees it.
    RequireConfirmed(command);
    return Json(Describe(WriteOnce(call, drive, "folder", command, [&](DriveTask& task) {
        RequireReserved(call.User(), command.CouponOperationId);
        MakeFolder(drive, NamedFolder(drive, command.ParentId), command.Name, call.Now, task);
    })));
}

Answer Rename(Call& call)
{
    Drive drive = QuarkDrive(call);
    const auto command = call.Body<QuarkCommand>();
    RequireConfirmed(command);
    return Json(Describe(WriteOnce(call, drive, "rename", command, [&](DriveTask& task) {
        // A copy is changed and put back with Place, so a refusal in between leaves the drive as
        // it was. The folder in the command is where the client believes the file to be.
        DriveFile file = NamedFile(drive, command.DocumentId);
        if (file.Folder != NamedFolder(drive, command.ParentId))
            throw Refusal{409, "CLOUD_ENTRY_EXPIRED", "文件已移动，请刷新后重试"};
        file.Name = command.Name;
        Place(drive, file, task);
    })));
}

Answer Found(const DriveTask* task)
{
    return task ? Json(Describe(*task)) : throw Refusal{404, "QUARK_TASK_NOT_FOUND", "任务不存在"};
}

Answer Task(Call& call)
{
    return Found(FindTask(call, QuarkDrive(call), call.Name));
}

Answer TaskByRequest(Call& call)
{
    return Found(FindTaskByRequest(call, QuarkDrive(call), call.Name));
}

/// Lists the tasks, the newest first.
Answer Tasks(Call& call)
{
    // The slash ends the key, so that the tasks of a drive "a1" don't include those of "a10".
    const QString key = QuarkDrive(call).Key() + "/";
    std::vector<const DriveTask*> tasks;
    const auto& all = call.Memory().Tasks.All();
    // The map is sorted, so the keys with this prefix lie side by side, and the walk can stop at
    // the first that differs.
    for (auto task = all.lower_bound(key); task != all.end() && task->first.startsWith(key); ++task)
        tasks.push_back(&task->second);
    std::ranges::sort(tasks, std::greater(), [](const DriveTask* task) { return task->StartedAt; });
    // Cut after sorting, so that the oldest tasks are the ones dropped.
    tasks.resize(std::min(tasks.size(), MostTasks));
    std::vector<QuarkTask> items;
    for (const DriveTask* task : tasks)
        items.push_back(Describe(*task));
    return Json(QuarkTaskPage{std::move(items)});
}

/// A file that the drives know already, from whatever user, needn't be sent again.
void BeginUpload(Call& call, Drive& drive, const QuarkUploadStart& start, DriveTask& task)
{
    RequireReserved(call.User(), start.CouponOperationId);
    const QUuid folder = NamedFolder(drive, start.ParentId);
    // A name that is taken already doesn't throw: the task is kept as rejected, and the client
    // learns it from the status. The test below then keeps such a file from being added.
    task.Status = drive.Find(folder, start.Name) ? "rejected" : "uploading";
    task.PartSize = call.Options.PartSize;
    const QString* known = call.Memory().Uploads.Find(start.Sha256);
    if (known && task.Status == "uploading")
        AddUpload(drive, folder, start.Name, start.Size, *known, call.Now, task);
}

Answer StartUpload(Call& call)
{
    Drive drive = QuarkDrive(call);
    const auto start = call.Body<QuarkUploadStart>();
    // The digests are in hexadecimal, four bits to a character: 256, 160 and 128 bits make 64, 40
    // and 32 characters. An empty file is allowed.
    if (start.Size < 0 || start.Sha256.size() != 64 || start.Sha1.size() != 40 || start.Md5.size() != 32)
        throw Refusal{422, "INVALID_ARGUMENT", "文件大小或校验值无效"};
    return Json(Describe(
        WriteOnce(call, drive, "upload", start, [&](DriveTask& task) { BeginUpload(call, drive, start, task); })));
}

// An upload task together with the request that began it. The task is a reference to the stored
// one, so even a const Upload can change it.
struct Upload
{
    DriveTask& Task;
    QuarkUploadStart Start;

    /// The length of a part; 0 for one that the file doesn't have.
    int PartLength(int number) const
    {
        // With 10 bytes and parts of 4, the parts 1 to 3 have 4, 4 and 2 bytes, and part 4 has 0.
        // The 64-bit product keeps large files from overflowing.
        const qint64 rest = Start.Size - qint64(number - 1) * Task.PartSize;
        return number < 1 ? 0 : int(std::clamp<qint64>(rest, 0, Task.PartSize));
    }
    // Rounds up: (10 + 3) / 4 = 3. An empty file has no parts.
    int PartCount() const { return int((Start.Size + Task.PartSize - 1) / Task.PartSize); }
};

Upload NamedUpload(Call& call, const Drive& drive, const QString& taskId)
{
    DriveTask* task = FindTask(call, drive, taskId);
    if (!task || task->Kind != "upload")
        throw Refusal{404, "QUARK_TASK_NOT_FOUND", "任务不存在"};
    // The sizes and digests come from the request stored in the task, so later requests can't
    // alter what was announced. Reading it relies on every task of kind "upload" holding a
    // QuarkUploadStart.
    return {*task, *ReadJson<QuarkUploadStart>(task->Request.toUtf8())};
}

Answer PartTicket(Call& call)
{
    const auto part = call.Body<QuarkUploadPart>();
    const Upload upload = NamedUpload(call, QuarkDrive(call), part.TaskId);
    if (upload.Task.Status != "uploading")
        throw Refusal{409, "QUARK_UNRESOLVED_OPERATION", "上传任务已结束"};
    // Size 0 has to be refused by itself, because PartLength gives 0 for a part that doesn't exist
    // and would match it. Parts of 4 bytes begin at 0, 4 and 8. The SHA-1 state handed on from the
    // part before has five words; the first part has none before it.
    if (part.Size == 0 || part.Size != upload.PartLength(part.Number) ||
        part.Offset != qint64(part.Number - 1) * upload.Task.PartSize ||
        part.Sha1State.size() != (part.Number == 1 ? 0U : 5U))
        throw Refusal{422, "INVALID_ARGUMENT", "分片信息无效"};
    // Kept for FinishUpload, which wants a state for every part. Asking again for the same part
    // replaces its state.
    upload.Task.Sha1States[part.Number] = Sha1StateText(part.Sha1State);
    return Json(MakeQuarkPartTicket(call, part));
}

/// The blocks that the receipts name, if they are those of the whole file.
QStringList ReceivedBlocks(const Call& call, const Upload& upload, const List<QuarkPartReceipt>& receipts)
{
    QStringList blocks;
    for (const QuarkPartReceipt& receipt : receipts) {
        const QString block = QString(receipt.Etag).remove('"').toLower();
        // Counts the blocks accepted so far, so the receipts have to come in order from 1. After
        // one that doesn't fit, the later numbers don't fit either, and the count below comes out
        // too small.
        const int number = int(blocks.size()) + 1;
        if (receipt.PartNumber == number && receipt.Etag == "\"" + block.toUpper() + "\"" &&
            call.Contents.Has(block, upload.PartLength(number)))
            blocks.push_back(block);
    }
    if (int(receipts.size()) != upload.PartCount() || blocks.size() != upload.PartCount() ||
        int(upload.Task.Sha1States.size()) != upload.PartCount())
        throw Refusal{409, "QUARK_INCOMPLETE_UPLOAD", "分片尚未全部上传"};
    return blocks;
}

Answer FinishUpload(Call& call)
{
    Drive drive = QuarkDrive(call);
    const auto finish = call.Body<QuarkUploadFinish>();
    const Upload upload = NamedUpload(call, drive, finish.TaskId);
    const auto& [task, start] = upload;
    // Finishing again does no harm: a task that has ended is just described.
    if (task.Status != "uploading")
        return Json(Describe(task));
    const QString content = Contents::OfBlocks(ReceivedBlocks(call, upload, finish.Parts), task.PartSize);
    // The content is compared with the announced digests before it is added or listed among the
    // known uploads. Otherwise BeginUpload could give a wrong file to other users who announce the
    // same SHA-256.
    if (IsAsAnnounced(call.Contents.Open(content, start.Size), start, task.PartSize, task.Sha1States)) {
        AddUpload(drive, NamedFolder(drive, start.ParentId), start.Name, start.Size, content, call.Now, task);
        call.Memory().Uploads[start.Sha256] = content;
    } else {
        // This ends the task: PartTicket refuses it from now on, and another attempt needs a new
        // start.
        task.Status = "failed";
    }
    return Json(Describe(task));
}

}

Routes QuarkDriveRoutes()
{
    const QString drive = "me/cloud/quark/";
    return {{"GET", drive + "account", DriveAccount},
            {"GET", drive + "storage", Storage},
            {"POST", drive + "auth/start", StartBinding},
            {"GET", drive + "auth/status", PollBinding},
            {"POST", drive + "auth/cancel", CancelBinding},
            {"POST", drive + "unbind", Unbind},
            {"GET", drive + "files", Files},
            {"POST", drive + "download-ticket", Ticket},
            {"POST", drive + "folders", AddFolder},
            {"POST", drive + "rename", Rename},
            {"GET", drive + "tasks", Tasks},
            {"GET", drive + "tasks/*", Task},
            {"GET", drive + "tasks/by-request/*", TaskByRequest},
            {"POST", drive + "upload/start", StartUpload},
            {"POST", drive + "upload/parts", PartTicket},
            {"POST", drive + "upload/finish", FinishUpload}};
}

}
