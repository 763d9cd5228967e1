/*
 * Plans transfers between the two drives, runs them and clears up after them. Planning lists the
 * source tree through a checked `FolderListing` and turns it into items with their sizes.
 * `TransferCloud` checks space and cache, leaves the copying to `CloudTransferRun`, and deletes
 * the folder only if that returns without throwing. `ReconcileQuarkTransfer` can finish a transfer
 * without a run, when its last uncertain write turns out to be done.
 */
#include "core/pipelines/CloudTransfers.h"

#include "base/Text.h"
#include "core/local/FileNames.h"
#include "core/pipelines/CloudTransferRun.h"

#include <algorithm>

namespace Quillmere {

namespace {

constexpr int MostLevels = 64;

LibraryException TooLarge()
{
    return {"QUARK_DIRECTORY_LIMIT", "目录项目或层级过多"};
}

LibraryException BadItem()
{
    return {"QUARK_INVALID_RESPONSE", "源文件列表无效或存在循环"};
}

// Applies to the root as well as to each listed item, since the names are used again in the target
// drive.
void CheckName(const CloudFile& file)
{
    if (!IsOneName(file.Name) || file.Name.size() > 255 || HasControlCharacter(file.Name))
        throw LibraryException("QUARK_INVALID_NAME", "源文件名称无效");
}

FolderListing SourceListing(const Drive& drive, const CurrentSession& session, std::stop_token stop)
{
    const LibraryException incomplete("QUARK_INVALID_RESPONSE", "目录读取不完整");
    return {.Read = ReaderOf(drive, session, incomplete, stop),
            .TooMany = TooLarge(),
            .BrokenPages = {"QUARK_INVALID_RESPONSE", "目录分页无效"},
            .TooDeep = TooLarge(),
            .BadItem = BadItem(),
            .SameName = {"QUARK_NAME_CONFLICT", "源目录存在同名项目，请分别互传"},
            .Check = CheckName};
}

CloudTransferPlan PlanOf(const FolderTree& tree)
{
    CloudTransferPlan plan;
    std::vector<CloudTransferItem> items;
    for (const FolderTree::Item& item : tree.Items) {
        // Depth 64 is still allowed, and 65 is refused.
        if (item.Depth > MostLevels)
            throw TooLarge();
        items.push_back({item.Parent, item.File});
        const qint64 size = item.File.IsDirectory ? 0 : item.File.SizeBytes;
        plan.TotalBytes += size;
        plan.LargestFile = std::max(plan.LargestFile, size);
    }
    plan.Items = std::move(items);
    return plan;
}

}

CloudTransferPlan CloudTransfers::PlanCloudTransfer(const CurrentSession& session, const CloudFile& root,
                                                    std::stop_token stop) const
{
    return PlanCloudTransfer(session, root, Patience(SystemClock, {}), [](const QString&) {}, stop);
}

CloudTransferPlan CloudTransfers::PlanCloudTransfer(const CurrentSession& session, const CloudFile& root,
                                                    Patience patience, const std::function<void(const QString&)>& tell,
                                                    std::stop_token stop) const
{
    const Drive& drive = m_services.DriveOf(root.Provider);
    CheckName(root);
    if (root.Id.isNull() || root.SizeBytes < 0)
        throw BadItem();
    FolderListing listing = SourceListing(drive, session, stop);
    // Wraps the original reader, which is captured as a copy because `listing.Read` itself is
    // being replaced. Patience thus covers a single page, and a lost connection doesn't start the
    // whole listing over.
    listing.Read = [&, read = listing.Read](const QString& folder, int page, const QString& cursor) {
        tell("");
        return patience.Repeat([&] { return read(folder, page, cursor); }, tell, stop);
    };
    return PlanOf(ListTree(root, listing));
}

void CloudTransfers::TransferCloud(const CurrentSession& session, CloudTransferJournal& journal, const QString& folder,
                                   const CloudTransferOptions& options, std::stop_token stop) const
{
    // Must come first, as the run reads item 0 as soon as it is constructed.
    if (journal.Plan->Items.IsEmpty())
        throw Exception(ErrorKind::Argument, "互传内容为空");
    journal.CurrentPhase = "";
    CheckTransferSpace(folder, journal.MissingSpace(folder), options.FreeSpace);
    ThrowIfCancelled(stop);
    ValidateTransferCache(folder);
    // The run is a temporary, so its lock on `task.steps` is gone before the next line deletes the
    // folder.
    CloudTransferRun(m_services, session, journal, folder, options, stop).Run();
    DeleteTransferTask(folder);
}

bool CloudTransfers::ReconcileQuarkTransfer(const CurrentSession& session, CloudTransferJournal& journal,
                                            const QString& folder, std::stop_token stop) const
{
    const int count = int(journal.Plan->Items.size());
    // A plan of one item leaves no doubt which write is meant, even if no current index was noted.
    const int index = count == 1 ? 0 : journal.CurrentIndex;
    // Only a transfer from Baidu writes into Quark, where the outcome can be looked up.
    if (index < 0 || index >= count || journal.File(0).Provider != "baidu")
        return false;
    ValidateTransferCache(folder);
    if (!ReconcileWrite(m_services.Requests, session(), journal, index, stop))
        return false;
    journal.LastErrorCode = journal.LastErrorType = "";
    // Saved before the content is deleted, so that the journal on disk doesn't call for a file
    // that is gone.
    journal.Save(folder);
    DeleteTransferCacheFiles(folder + "/content");
    // False here means only that other items remain; the write itself is done and noted.
    if (!journal.IsComplete())
        return false;
    SettleTransfer(session, journal, folder, stop);
    DeleteTransferTask(folder);
    return true;
}

void CloudTransfers::SettleTransfer(const CurrentSession& session, CloudTransferJournal& journal, const QString& folder,
                                    std::stop_token stop) const
{
    TransferCoupons(m_services.Requests, session, journal, folder).Settle(stop);
}

}
