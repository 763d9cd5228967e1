/*
 * Carries out one run of a transfer, item by item: a file is downloaded into the folder, checked
 * and uploaded, while a folder is just created in the target drive. The journal holds all state
 * that outlives the run, and each write is noted in `task.steps` before it is sent and after it is
 * done. Coupons are reserved before the first item and settled after the last one, or on a failure
 * that leaves no write uncertain. Steps go through `Insist`, so an item may start over and must
 * find out from the journal what it has done already.
 */
#include "core/pipelines/CloudTransferRun.h"

#include "base/Json.h"
#include "base/Text.h"
#include "core/drives/TransferSource.h"
#include "core/quark/QuarkRequests.h"
#include "core/quark/TaskRecords.h"
#include "core/service/HashedFile.h"

#include <QFileInfo>

#include <algorithm>

namespace Quillmere {

namespace {

// The first item decides the direction for the whole transfer: from Baidu it goes to Quark, and
// from anything else to Baidu.
QString OtherDrive(const CloudTransferJournal& journal)
{
    return journal.File(0).Provider == "baidu" ? "quark" : "baidu";
}

FolderListing TargetListing(const Drive& drive, const CurrentSession& session, std::stop_token stop)
{
    const LibraryException incomplete("QUARK_INVALID_RESPONSE", "目标目录读取不完整");
    return {.Read = ReaderOf(drive, session, incomplete, stop),
            .TooMany = {"QUARK_DIRECTORY_LIMIT", "目标目录分页过多"},
            .BrokenPages = {"QUARK_INVALID_RESPONSE", "目标目录分页无效"}};
}

// Counts what earlier runs have completed, so that a continued transfer doesn't report from zero.
// Folders are skipped, as `Files` leaves them out of the total too.
CloudTransferProgress Begin(const CloudTransferJournal& journal)
{
    CloudTransferProgress progress{.Files = journal.Plan->Files(), .Total = journal.Plan->TotalBytes};
    for (const int index : journal.Completed) {
        if (journal.File(index).IsDirectory)
            continue;
        progress.Completed++;
        progress.Bytes += journal.File(index).SizeBytes;
    }
    return progress;
}

/// Tries a last step of a run that has failed already. If that fails too, the next run makes up for it.
template <class Action>
void Attempt(Action action)
{
    try {
        action();
    } catch (const Exception&) { // the first failure counts
    }
}

}

// Members are initialised in the order of the header, where `m_target` has to stand before
// `m_names`, which is built from it. The plan needs at least one item, since the first one's
// provider picks both drives; `TransferCloud` refuses an empty plan beforehand.
CloudTransferRun::CloudTransferRun(const TransferServices& services, const CurrentSession& session,
                                   CloudTransferJournal& journal, const QString& folder,
                                   const CloudTransferOptions& options, std::stop_token stop)
    : m_services(services),
      m_session(session),
      m_journal(journal),
      m_folder(folder),
      m_content(folder + "/content"),
      m_options(options),
      m_stop(stop),
      m_source(services.DriveOf(journal.File(0).Provider)),
      m_target(services.DriveOf(OtherDrive(journal))),
      m_coupons(services.Requests, session, journal, folder),
      m_names(TargetListing(m_target, session, stop), services.Time),
      m_steps(folder + "/task.steps", FileLock::Access::Usual),
      m_progress(Begin(journal)),
      m_patience(options.Patience)
{
}

void CloudTransferRun::Run()
{
    // Has to be read before the first `CopyItem`, whose `MarkPhase` clears the last error.
    const bool wasRefused = m_journal.LastErrorType == KindName(ErrorKind::Service) &&
                            !LibraryException::IsUnauthorized(m_journal.LastErrorCode);
    // Lies outside the `try` block, so a failure to reserve reaches the caller without going
    // through `Fail`.
    if (!m_journal.IsComplete())
        Insist([this] { m_coupons.Reserve(m_options.Confirm, m_stop); });
    // Items at the top have -1 as their parent, so this entry lets `Parent` look up the target
    // folder like any other.
    m_journal.Parents[-1] = m_journal.Target;
    // The whole journal is saved before the steps are emptied. The other way round, a crash in
    // between would lose what only the steps had recorded.
    m_journal.Save(m_folder);
    m_steps.Truncate(0);
    try {
        if (wasRefused && !m_journal.IsComplete())
            LookForSource();
        for (int index = 0; index < int(m_journal.Plan->Items.size()); index++) {
            if (m_journal.IsOpen(index))
                Insist([=, this] { CopyItem(index); });
        }
        Insist([this] { m_coupons.Settle(m_stop); });
    } catch (const Exception& failure) {
        Fail(failure);
        throw;
    }
}

/// Repeats a step as patience allows. The run as a whole isn't repeated, as its end gives the coupon back.
void CloudTransferRun::Insist(const std::function<void()>& step)
{
    m_patience.Repeat(step, [this](const QString& text) { Report(text); }, m_stop);
}

/// Finds out which items were deleted or replaced, so that they hold up nothing else. When the source can't be listed,
/// and not just for the moment, copying its items will show what is wrong.
void CloudTransferRun::LookForSource()
{
    try {
        // Planning passes an empty text before each request and a readable one while it waits, so
        // the empty one is replaced by what is going on.
        const auto tell = [this](const QString& wait) { Report(wait.isEmpty() ? "正在重新统计源文件" : wait); };
        m_journal.TakeSource(
            CloudTransfers(m_services).PlanCloudTransfer(m_session, m_journal.File(0), m_patience, tell, m_stop));
    } catch (const LibraryException& refusal) {
        if (IsPassing(refusal))
            throw;
    }
}

void CloudTransferRun::CopyItem(int index)
{
    ThrowIfCancelled(m_stop);
    m_journal.CurrentIndex = index;
    MarkPhase("检查目标目录");
    // A write of this item may have arrived although its answer was lost. Quark can be asked for
    // the outcome by request, and if the write is done, sending it again would be needless.
    if (m_journal.OpenWrite == index && OtherDrive(m_journal) == "quark" &&
        ReconcileWrite(m_services.Requests, m_session(), m_journal, index, m_stop))
        return Complete();
    // The name is chosen once and then kept, so that a repeated write asks for the same name as
    // the first attempt.
    if (!m_journal.Names.contains(index))
        m_journal.Names[index] = m_names.Choose(Parent(), File().Name);
    File().IsDirectory ? MakeFolder() : CopyFile();
}

void CloudTransferRun::MakeFolder()
{
    MarkPhase("创建目标目录");
    Report("创建目录");
    Write([this](const Expect& expect) {
        // From here on the folder may exist even if the call fails, unless the drive clearly
        // refused it.
        expect(Arrival::UnlessRefused);
        const NewCloudFolder folder{.ParentId = Parent(),
                                    .Name = Name(),
                                    .RequestId = m_journal.WriteRequest(m_journal.CurrentIndex),
                                    .CouponOperationId = m_journal.CouponOperationId,
                                    .CouponItemId = GuidText(File().Id)};
        // Items inside this folder find their parent by this entry, so it is set before `Write`
        // completes the item.
        m_journal.Parents[m_journal.CurrentIndex] = m_target.MakeFolder(m_session(), folder, m_stop);
    });
}

void CloudTransferRun::CopyFile()
{
    if (HasContent())
        VerifyTransferSource();
    else
        Download();
    CheckTransferSpace(m_folder, 0, m_options.FreeSpace);
    Upload();
}

/// Whether an earlier run has fetched the file completely.
bool CloudTransferRun::HasContent()
{
    const QFileInfo content(m_content);
    // The cheap checks come first, as the hash below has to read the whole file.
    if (m_journal.CachedIndex != m_journal.CurrentIndex || !content.isFile() || content.size() != File().SizeBytes)
        return false;
    MarkPhase("校验本地缓存");
    return Sha256OfFile(m_content, m_stop) == m_journal.CachedSha256;
}

/// Throws unless the service still allows the file to this transfer.
void CloudTransferRun::VerifyTransferSource() const
{
    m_services.Requests.AuthWithoutResult(TransferSourcePath(m_journal.CouponOperationId, File().Id), m_session(),
                                          m_stop);
}

void CloudTransferRun::Download()
{
    const QString phase = "下载到本地";
    Report(phase);
    MarkPhase(phase);
    const QString sha256 = DownloadIntoCache(m_content, File().SizeBytes, m_options.FreeSpace, [&] {
        return m_source.Download(m_session, File(), m_content, m_journal.CouponOperationId, ReportBytes(phase), m_stop);
    });
    if (QFileInfo(m_content).size() != File().SizeBytes)
        throw LibraryException("QUARK_FILE_CHANGED", "源文件大小已变化，请重新统计");
    // Entered only once the size fits. `HasContent` compares the file with these two values, so a
    // download that broke off isn't taken for the finished file.
    m_journal.CachedIndex = m_journal.CurrentIndex;
    m_journal.CachedSha256 = sha256;
}

void CloudTransferRun::Upload()
{
    const QString phase = "上传到目标网盘";
    // The download counts as the bytes moved before. For a file of 100 bytes of which 30 are
    // uploaded, `m_patience` is told 130, which still grows after the download, while the user
    // sees 30 of 100.
    const auto report = ReportBytes(phase, File().SizeBytes);
    report(0);
    MarkPhase("准备上传到目标网盘");
    FileUpload upload{.Path = m_content,
                      .ParentId = Parent(),
                      .Name = Name(),
                      .RequestId = m_journal.WriteRequest(m_journal.CurrentIndex),
                      .CouponOperationId = m_journal.CouponOperationId,
                      .CouponItemId = GuidText(File().Id),
                      .Progress = report,
                      .Stage = [this](const QString& stage) {
                          MarkPhase(stage);
                          Report(stage);
                      }};
    Write([&](const Expect& expect) {
        upload.Expect = expect;
        m_target.Upload(m_session, upload, m_stop);
    });
}

/// Sends a write, and completes the item when it is done. The journal names the write before it is sent, and as long as
/// it may have reached the drive.
void CloudTransferRun::Write(const std::function<void(const Expect&)>& send)
{
    const int index = m_journal.CurrentIndex;
    // An earlier attempt may have left this item's write open. Failing now before sending says
    // nothing about that attempt, so the write then stays open, unless the drive reports
    // `Impossible`.
    bool wasOpen = m_journal.OpenWrite == index;
    Arrival arrival = Arrival::Impossible;
    m_journal.OpenWrite = index;
    try {
        Note();
        // The step has to be on disk before the request leaves, or a crash right afterwards would
        // leave no trace of a write that may have arrived.
        m_steps.Flush();
        send([&](Arrival next) {
            arrival = next;
            wasOpen = wasOpen && arrival != Arrival::Impossible;
        });
    } catch (const Exception& failure) {
        const bool isRefused = arrival == Arrival::UnlessRefused && IsRefused(failure);
        if (IsRejected(failure))
            m_journal.ForgetWrite(index);
        else if (!wasOpen && (isRefused || arrival == Arrival::Impossible))
            m_journal.OpenWrite = -1;
        throw;
    }
    Complete();
}

// Also called after `ReconcileWrite`, which has completed the item in the journal already, so
// completing it twice must do no harm.
void CloudTransferRun::Complete()
{
    m_journal.Complete(m_journal.CurrentIndex);
    // The completion is noted before the cached content is deleted. A crash in between then leaves
    // a needless file rather than an unfinished item without its content.
    Note();
    if (File().IsDirectory)
        return;
    m_progress.Completed++;
    m_progress.Bytes += File().SizeBytes;
    DeleteTransferCacheFiles(m_content);
    Report("文件互传完成");
}

void CloudTransferRun::Note()
{
    m_steps.Write(WriteJson(m_journal.Step(m_journal.CurrentIndex), JsonNames::AsDeclared) + '\n');
}

/// Notes the failure. Gives the coupon back, unless a write may have been done under it or all items are done: the next
/// run needs it then.
void CloudTransferRun::Fail(const Exception& failure)
{
    const auto* refusal = dynamic_cast<const LibraryException*>(&failure);
    m_journal.LastErrorType = KindName(failure.Kind());
    m_journal.LastErrorCode = refusal ? refusal->Code : m_journal.LastErrorType;
    // The empty stop token lets the coupon be given back even when the run failed because it was
    // cancelled.
    if (m_journal.OpenWrite < 0 && !m_journal.IsComplete())
        Attempt([&] { m_coupons.Settle({}); });
    // Comes last to save what settling changed as well, and in an `Attempt` of its own so that a
    // failed settlement doesn't prevent it.
    Attempt([&] { m_journal.Save(m_folder); });
}

void CloudTransferRun::MarkPhase(const QString& phase)
{
    m_journal.CurrentPhase = phase;
    m_journal.LastErrorCode = m_journal.LastErrorType = "";
}

void CloudTransferRun::Report(const QString& phase, qint64 bytes, qint64 total) const
{
    if (!m_options.Progress)
        return;
    CloudTransferProgress progress = m_progress;
    progress.Phase = phase;
    // The index can be negative before the first item begins; the first item is shown then, under
    // its source name until a target name is chosen.
    progress.ItemIndex = std::max(0, m_journal.CurrentIndex);
    const auto name = m_journal.Names.find(progress.ItemIndex);
    progress.Filename = name == m_journal.Names.end() ? m_journal.File(progress.ItemIndex).Name : name->second;
    progress.PhaseBytes = bytes;
    progress.PhaseTotal = total;
    m_options.Progress(progress);
}

/// `before` is how many bytes the item's previous phase has moved.
std::function<void(qint64)> CloudTransferRun::ReportBytes(const QString& phase, qint64 before)
{
    // The function holds `this`, so it must not be called after the run is gone.
    return [=, this](qint64 bytes) {
        m_patience.TellProgress(before + bytes);
        Report(phase, bytes, File().SizeBytes);
    };
}

const QString& CloudTransferRun::Parent() const
{
    // The parent's entry must exist by now, put there by `Run`, `MakeFolder` or `ReconcileWrite`,
    // so a folder has to come before what it contains.
    return m_journal.Parents.at(m_journal.Plan->Items[size_t(m_journal.CurrentIndex)].Parent);
}

// Returns true only when the write is done and the item completed. False covers an unknown task,
// one still under way and a failed one; only the failed one is forgotten in the journal.
bool ReconcileWrite(const RequestFrame& frame, const QString& session, CloudTransferJournal& journal, int index,
                    std::stop_token stop)
{
    QuarkTask task;
    try {
        task = QuarkRequests(frame).QuarkTaskByRequest(session, journal.WriteRequest(index), stop);
    } catch (const LibraryException& refusal) {
        if (refusal.Code == "QUARK_TASK_NOT_FOUND" || refusal.Code == "HTTP_404")
            return false;
        throw;
    }
    const bool isFolder = journal.File(index).IsDirectory;
    if (task.Status == "failed" || task.Status == "rejected")
        journal.ForgetWrite(index);
    // A folder without a valid ID doesn't count as done, because its items couldn't be placed in
    // it.
    if (task.Status != "completed" || (isFolder && !ParseGuid(task.DocumentId)))
        return false;
    // An empty kind is accepted, but a completed "upload" for a folder, say, means that the answer
    // belongs to something else.
    if (!task.Kind.isEmpty() && task.Kind != (isFolder ? "folder" : "upload"))
        throw LibraryException("QUARK_INVALID_RESPONSE", "任务类型不匹配");
    if (isFolder)
        journal.Parents[index] = task.DocumentId;
    journal.Complete(index);
    return true;
}

}
