/*
 * Makes share links for files in a Baidu drive and finds them again. MakeLink keeps its result in
 * the service's memory under drive and request id, LinkTask reads it back by the same key, and
 * ReusableLinks searches the drive's results for links that have not expired. MakeLink and
 * LinkTask share one limit of calls per user, while asking for reusable links does not count.
 */
#include "base/Text.h"
#include "sampleservice/Links.h"
#include "sampleservice/Times.h"
#include "sampleservice/drives/UserDrives.h"

namespace Quillmere::Sample {

namespace {

/// Counts a call, and refuses it when there were too many in this minute.
void CountCall(const Call& call, Account& user)
{
    const double now = UnixSeconds(call.Now);
    // The minute begins with the first call after the last one ran out, not on the clock. If it
    // began at second 100 and the limit is reached at 130, the refusal carries 100 + 60 - 130 = 30
    // seconds to wait.
    if (now >= user.LinkMinute + 60) {
        user.LinkMinute = now;
        user.LinkCalls = 0;
    }
    if (user.LinkCalls == call.Options.LinkCallsPerMinute)
        throw Refusal{429, "SHARE_RATE_LIMITED", "操作过于频繁，请稍后重试", int(user.LinkMinute + 60 - now)};
    user.LinkCalls++;
}

/// One link for each request id. Another request makes another link, also to the same file.
Answer MakeLink(Call& call)
{
    const Drive drive = UserDrive(call, Provider::Baidu);
    // Counting comes before the body is read, so repeated and refused requests use up the limit
    // too.
    CountCall(call, call.User());
    const auto command = call.Body<PersonalBaiduShareCommand>();
    PersonalBaiduShareResult& result = call.Memory().LinkTasks[drive.Key() + "/" + GuidText(command.RequestId)];
    // An empty status marks an entry that the lookup has just made. It is set only after the file
    // is found, the link charged and added, so if one of these throws, the same request id can be
    // tried again. A repeat skips the block and is not charged twice.
    if (result.Status.isEmpty()) {
        const DriveFile& file = NamedFile(drive, GuidText(command.DocumentId));
        ChargeLink(call, call.User(), command.AllowCoupon, file.Name);
        result = {.RequestId = command.RequestId,
                  .DocumentId = command.DocumentId,
                  .Status = "completed",
                  .Attempts = 1,
                  .Share = AddLink(call, drive.Key(), file.Id)};
    }
    if (result.DocumentId != command.DocumentId)
        throw Refusal{409, "SHARE_REQUEST_MISMATCH", "请求编号已用于其他文件"};
    return Json(result);
}

Answer LinkTask(Call& call)
{
    const Drive drive = UserDrive(call, Provider::Baidu);
    CountCall(call, call.User());
    // Passing the name through QUuid brings it into the same form that MakeLink used for the key.
    const auto* result = call.Memory().LinkTasks.Find(drive.Key() + "/" + GuidText(QUuid(call.Name)));
    return result ? Json(*result) : throw Refusal{404, "SHARE_TASK_NOT_FOUND", "分享任务不存在"};
}

/// The links that still open, by the ids of their files.
std::map<QUuid, DocumentShare> OpenLinks(Call& call, const Drive& drive)
{
    const QString key = drive.Key() + "/";
    std::map<QUuid, DocumentShare> links;
    const auto& tasks = call.Memory().LinkTasks.All();
    // The tasks are sorted by key, so those of one drive lie together: the loop starts at the
    // first with the prefix and ends at the first without it.
    for (auto task = tasks.lower_bound(key); task != tasks.end() && task->first.startsWith(key); ++task) {
        const PersonalBaiduShareResult& result = task->second;
        // If a file has several open links, the last in the order of request ids wins, which need
        // not be the newest.
        if (result.Share && result.Share->ExpiresAt > call.Now)
            links.insert_or_assign(result.DocumentId, *result.Share);
    }
    return links;
}

Answer ReusableLinks(Call& call)
{
    const auto links = OpenLinks(call, UserDrive(call, Provider::Baidu));
    std::vector<PersonalBaiduShareResult> items;
    for (const PersonalBaiduShareCommand& command : call.Body<ReusablePersonalSharesRequest>().Items) {
        // Files without an open link are left out, so the answer can be shorter than the request.
        if (const auto link = links.find(command.DocumentId); link != links.end())
            items.push_back({.RequestId = command.RequestId,
                             .DocumentId = command.DocumentId,
                             .Status = "completed",
                             .Attempts = 1,
                             .Share = link->second});
    }
    return Json(ReusablePersonalShares{std::move(items)});
}

}

Routes ShareLinkRoutes()
{
    return {{"POST", "me/drive/shares", MakeLink},
            {"POST", "me/drive/shares/reusable", ReusableLinks},
            {"GET", "me/drive/shares/*", LinkTask}};
}

}
