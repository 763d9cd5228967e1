/*
 * Fills the two CloudDrive tables, through which callers read, rename and make folders without
 * knowing which drive they have. Reads turn a CloudPart into a CloudAnswer, and Following turns
 * both into the next part. Changes send the caller's request id along and reduce the service's
 * task status to completed, failed or unknown. The functions block while the service answers, and
 * most failures leave them as exceptions.
 */
#include "desktop/views/cloud/CloudDrive.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/TaskRecords.h"
#include "desktop/shell/Account.h"

#include <future>

namespace Quillmere {

namespace {

using Client = CloudDrive::Client;

constexpr char Unconfirmed[] = "操作结果待核验，请勿重复提交。请先检查百度网盘中的实际结果，再继续原任务。";
constexpr char Rejected[] = "网盘未接受操作，请检查同名项目或目录权限。";

// An empty folder is replaced by the prepared upload root, and its id goes back in the answer.
// Following carries that id on, so later parts read the same folder without preparing it again.
CloudAnswer ReadBaidu(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop)
{
    const QString folder = part.Folder.isEmpty() ? client->PrepareBaiduUploadRoot(session, stop) : part.Folder;
    return {.Page = client->CloudFiles(session, folder, part.Text, part.Offset, stop), .Folder = folder};
}

/// The user's name there. Fails when no drive is bound.
QString QuarkNickname(const Client& client, const QString& session, std::stop_token stop)
{
    const QuarkAccount account = client->GetQuarkAccount(session, stop);
    if (account.Status != "bound")
        throw LibraryException("QUARK_REAUTH_REQUIRED",
                               account.Status == "unbound" ? "尚未绑定夸克账号" : "夸克授权已失效");
    return account.Nickname;
}

// The answer leaves Folder empty, so Following keeps the folder that was asked for. The drive's
// pages bring no word on uploads here, so CanUpload is set to true.
CloudAnswer ReadQuarkFiles(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop)
{
    const FolderPage page =
        ToFolderPage(client->QuarkFiles(session, {part.Folder, part.Text, part.Page, part.Cursor}, stop));
    return {.Page = {.Items = page.Items, .HasMore = page.HasMore, .CanUpload = true}, .Cursor = page.Cursor};
}

/// The account is asked beside the first part. When it isn't bound, that counts, whatever the drive says.
CloudAnswer ReadQuark(const Client& client, const QString& session, const CloudPart& part, std::stop_token stop)
{
    // Later parts skip the account, so their Nickname stays empty; that doesn't mean that the user
    // has no name.
    if (part.Page > 1)
        return ReadQuarkFiles(client, session, part, stop);
    // The lambda holds references to the parameters. That works because this function can't be
    // left while the read runs: get() waits, and if QuarkNickname throws, the destructor of a
    // future from std::async waits too. A failure of the read is then dropped in favour of the
    // account's.
    std::future<CloudAnswer> files = std::async([&] { return ReadQuarkFiles(client, session, part, stop); });
    const QString nickname = QuarkNickname(client, session, stop);
    CloudAnswer answer = files.get();
    answer.Nickname = nickname;
    return answer;
}

RemoteWriteResult RenameInBaidu(const Client& client, const CurrentSession& session, const CloudChange& change)
{
    return ManageBaidu(client, session,
                       {.RequestId = change.RequestId,
                        .DocumentId = GuidText(change.File),
                        .Operation = "rename",
                        .Name = change.Name},
                       "操作成功：名称已修改。");
}

/// Makes a folder. At the top, the program may only write into one of its own.
RemoteWriteResult MakeFolderInBaidu(const Client& client, const CurrentSession& session, const CloudChange& change)
{
    // For "root" the upload root becomes the parent, and the success text below names that place
    // instead of the folder the user saw. Another folder is used as it is.
    const bool isAtTop = change.Folder == "root";
    const QString parent = isAtTop ? client->PrepareBaiduUploadRoot(session(), {}) : change.Folder;
    try {
        client->DriveOf("baidu").MakeFolder(
            session(), {.ParentId = parent, .Name = change.Name, .RequestId = change.RequestId}, {});
    } catch (const LibraryException& refusal) {
        // A refusal by the drive is an ordinary result that the user can act on. Other codes, such
        // as those for a lost authorisation, go on to the caller.
        if (refusal.Code != "UPLOAD_REJECTED")
            throw;
        return {DialogStatus::Failed, Rejected};
    }
    return {DialogStatus::Completed,
            isAtTop ? "操作成功：文件夹已创建到Tarvane上传目录。" : "操作成功：文件夹已创建。"};
}

// A status that isn't final, such as "pending" or "uncertain", becomes Unknown rather than Failed,
// because the change may still take effect.
DialogStatus StatusOf(const QuarkTask& task)
{
    return task.Status == "completed"                             ? DialogStatus::Completed
           : task.Status == "failed" || task.Status == "rejected" ? DialogStatus::Failed
                                                                  : DialogStatus::Unknown;
}

// Shared by renaming and making folders; `operation` tells them apart. A new folder has a null
// File, which is sent as an empty id instead of a GUID of zeros.
RemoteWriteResult ChangeQuark(const Client& client, const CurrentSession& session, const QString& operation,
                              const CloudChange& change)
{
    const QuarkTask task = client->QuarkWrite(session(), operation,
                                              {.DocumentId = change.File.isNull() ? "" : GuidText(change.File),
                                               .ParentId = change.Folder,
                                               .Name = change.Name,
                                               .Confirmed = true,
                                               .RequestId = change.RequestId},
                                              {});
    return {StatusOf(task), "任务状态：" + QuarkState(task.Status)};
}

RemoteWriteResult RenameInQuark(const Client& client, const CurrentSession& session, const CloudChange& change)
{
    return ChangeQuark(client, session, "rename", change);
}

RemoteWriteResult MakeFolderInQuark(const Client& client, const CurrentSession& session, const CloudChange& change)
{
    return ChangeQuark(client, session, "folders", change);
}

// Finds the task by the request id that the change was sent with, so the caller has to keep that
// id to learn the outcome later.
DialogStatus VerifyInQuark(const Client& client, const CurrentSession& session, const QString& requestId)
{
    return StatusOf(client->QuarkTaskByRequest(session(), requestId, {}));
}

}

// Call it on the part that `answer` belongs to, as the counts add up. After a first part of 100
// items, Offset goes from 0 to 100 and Page from 1 to 2. ReadBaidu goes by Offset, ReadQuarkFiles
// by Page and Cursor.
CloudPart CloudPart::Following(const CloudAnswer& answer) const
{
    return {.Folder = answer.Folder.isEmpty() ? Folder : answer.Folder,
            .Text = Text,
            .Offset = Offset + int(answer.Page.Items.size()),
            .Page = Page + 1,
            .Cursor = answer.Cursor};
}

// Drives are told apart by the address of these objects, so pass them by reference or pointer; a
// copy would equal neither. Read and ReadFiles are the same here, as reading this drive yields no
// nickname.
const CloudDrive CloudDrive::Baidu = {
    .Provider = "baidu",
    .Name = "百度网盘",
    .SignInTitle = "请先登录Tarvane并完成百度网盘授权。",
    .IsRefusal = NeedsBaidu,
    .RefusalTitle = "请重新登录",
    .RefusalAction = "扫码登录",
    .WriteScope = "Tarvane只能写入百度网盘的“apps / Tarvane”及其子文件夹。",
    .TellsParents = true,
    .Read = ReadBaidu,
    .ReadFiles = ReadBaidu,
    .Renaming = {"重命名百度文件", "修改名称，文件内容不会改变。", "名称"},
    .NewFolder = {"新建百度文件夹", "在当前目录创建文件夹。", "名称"},
    .Rename = RenameInBaidu,
    .MakeFolder = MakeFolderInBaidu,
    .Verify = nullptr,
};

// Read asks for the account as well, ReadFiles leaves that out. Verify is set, so an unknown
// outcome can be looked up afterwards, which callers must not try where it is null.
const CloudDrive CloudDrive::Quark = {
    .Provider = "quark",
    .Name = "夸克网盘",
    .SignInTitle = "请先登录Tarvane并绑定夸克网盘。",
    .IsRefusal = NeedsQuark,
    .RefusalTitle = "绑定或重新授权夸克",
    .RefusalAction = "绑定夸克",
    .WriteScope = "",
    .TellsParents = false,
    .Read = ReadQuark,
    .ReadFiles = ReadQuarkFiles,
    .Renaming = {"重命名夸克文件", "提交后可在夸克文件任务中核验结果，请勿重复提交。", "新名称"},
    .NewFolder = {"新建夸克文件夹", "提交后可在夸克文件任务中核验结果，请勿重复提交。", "文件夹名称"},
    .Rename = RenameInQuark,
    .MakeFolder = MakeFolderInQuark,
    .Verify = VerifyInQuark,
};

// Whatever is neither completed nor rejected counts as Unknown, with a text that asks the user to
// check the drive before repeating anything.
RemoteWriteResult ManageBaidu(const CloudDrive::Client& client, const CurrentSession& session,
                              const PersonalManageCommand& command, const QString& done)
{
    const PersonalUploadTask task = client->ManageBaidu(session(), command, {});
    if (task.Status == "completed")
        return {DialogStatus::Completed, done};
    if (task.Status == "rejected")
        return {DialogStatus::Failed, Rejected};
    return {DialogStatus::Unknown, Unconfirmed};
}

// Several statuses share a text: "pending", "running" and "accepted" read the same. A status that
// isn't in the table is shown as still to be verified, so a new one doesn't pass for success or
// failure.
QString QuarkState(const QString& status)
{
    static const std::map<QString, const char*> states = {
        {"not-started", "尚未开始"}, {"incomplete", "未完成"}, {"verifying", "处理中"},     {"uploading", "正在上传"},
        {"completed", "已完成"},     {"accepted", "处理中"},   {"uncertain", "结果待核验"}, {"pending", "处理中"},
        {"running", "处理中"},       {"intent", "处理中"},     {"rejected", "失败"},        {"failed", "失败"},
    };
    const auto known = states.find(status);
    return known == states.end() ? "待核验" : known->second;
}

}
