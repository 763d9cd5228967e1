/*
 * Builds the rows of the cloud drive menu from what is chosen and what the state allows. MenuFor
 * takes the sections of the Baidu or the Quark drive, drops the commands that IsOffered turns down
 * and parts the sections that are left. The section functions decide which rows exist and which
 * are disabled; they keep nothing between calls.
 */
#include "desktop/views/cloud/CloudCommands.h"

#include "core/pipelines/submissions/SubmissionCache.h"

#include <algorithm>

namespace Quillmere {

using enum CloudCommand;

namespace {

using Section = std::vector<MenuItem>;

MenuItem Item(CloudCommand command, const char* text, bool isEnabled = true)
{
    return {int(command), text, isEnabled};
}

// An empty choice gives an empty section, since First() needs a file. Of several files, the first
// alone decides between opening and downloading.
Section OpeningItems(const CloudChoice& choice)
{
    if (choice.IsEmpty())
        return {};
    return {choice.First().IsDirectory ? Item(Open, "打开") : Item(Download, "下载到电脑")};
}

Section GeneralItems(const CloudChoice& choice, const CloudMenuState& state)
{
    const bool isQuark = choice.Place.Drive == &CloudDrive::Quark;
    const bool canAct = state.IsReady && !choice.IsEmpty();
    // Submitting needs one suitable file among the chosen, not all of them. any_of is false for an
    // empty choice, so the row is disabled then too.
    return {Item(Refresh, "刷新\tF5"), Item(Transfer, isQuark ? "互传到百度网盘…" : "互传到夸克网盘…", canAct),
            Item(TransferTasks, "网盘互传任务…", state.HasTransfer),
            Item(Submit, "投稿到公共资料库…", state.IsReady && std::ranges::any_of(choice.Files, CanSubmitCloudFile)),
            Item(ShareTasks, "分享任务…")};
}

std::vector<Section> QuarkMenu(const CloudChoice& choice, const CloudMenuState& state)
{
    Section changes{Item(Upload, "上传文件…", state.IsReady && !state.IsUploading),
                    Item(NewFolder, "新建文件夹…", state.IsReady),
                    Item(Rename, "重命名…", state.IsReady && !choice.IsEmpty())};
    // The opening row of a folder is Open, so its download gets a row here, ahead of the upload.
    if (!choice.IsEmpty() && choice.First().IsDirectory)
        changes.insert(changes.begin(), Item(Download, "下载文件夹到电脑…", state.IsReady));
    Section drive{Item(Account, "夸克账号…"), Item(Tasks, "文件任务…", state.IsSignedIn)};
    if (state.IsUploading)
        drive.push_back(Item(CancelUpload, "取消当前上传"));
    return {OpeningItems(choice), changes, GeneralItems(choice, state), drive};
}

std::vector<Section> BaiduMenu(const CloudChoice& choice, const CloudMenuState& state)
{
    const bool canAct = state.IsReady && !choice.IsEmpty();
    const bool isFolder = !choice.IsEmpty() && choice.First().IsDirectory;
    return {OpeningItems(choice),
            GeneralItems(choice, state),
            {Item(Share, "批量分享…", canAct || (state.IsReady && state.HasSharing)),
             Item(Upload, "上传文件…", state.IsReady), Item(NewFolder, "新建文件夹…", state.IsReady),
             Item(Rename, "重命名…", canAct), Item(Move, "移动到…", canAct), Item(Copy, "复制到…", canAct),
             Item(Delete, "删除…", canAct), Item(Search, isFolder ? "在此文件夹中搜索" : "搜索同名文件", canAct)}};
}

}

std::vector<MenuItem> MenuFor(const CloudChoice& choice, const CloudMenuState& state)
{
    std::vector<MenuItem> menu;
    for (const Section& section :
         choice.Place.Drive == &CloudDrive::Quark ? QuarkMenu(choice, state) : BaiduMenu(choice, state)) {
        const size_t start = menu.size();
        for (const MenuItem& item : section)
            if (state.IsOffered(CloudCommand(item.Id)))
                menu.push_back(item);
        // The empty item goes in once it is known that the section kept some rows. Sections that
        // keep 1, 0 and 5 rows give 7 items: the second adds nothing, the third gets its divider
        // at index 1.
        if (start > 0 && menu.size() > start)
            menu.insert(menu.begin() + ptrdiff_t(start), MenuItem());
    }
    return menu;
}

}
