/*
 * Keeps the state of a transfer on disk so that it can go on after a restart. `Save` replaces the
 * whole journal and raises its version; `Load` reads it, applies the steps written since then and
 * checks the result. `Step` and `Take` are the two ends of such a step: one describes an item, the
 * other applies it. The request ids of writes stay the same across restarts until `ForgetWrite` or
 * `RenewWrites` gives new ones.
 */
#include "core/pipelines/CloudTransferJournal.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "core/pipelines/TransferCache.h"
#include "platform/ReplaceByTmp.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

constexpr size_t MostItems = 10'000;
constexpr qint64 LargestFile = 256 * 1024 * 1024;

QString NewId()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}

/// Reads a record; nothing when the text isn't its JSON.
template <class Record>
std::optional<Record> Parse(const QByteArray& json)
{
    try {
        return ReadJson<Record>(json, JsonNames::AsDeclared);
    } catch (const Exception&) {
        return {};
    }
}

/// Completes items that don't name their drive: it is Baidu's.
CloudTransferPlan WithProviders(const CloudTransferPlan& plan)
{
    std::vector<CloudTransferItem> items(plan.Items.begin(), plan.Items.end());
    for (CloudTransferItem& item : items) {
        // Just a null name is filled in; an empty one stays.
        if (item.File && item.File->Provider.isNull())
            item.File->Provider = "baidu";
    }
    return {std::move(items), plan.TotalBytes, plan.LargestFile};
}

/// Adds the steps to the journal that they belong to. The last line may be half of one: the program was killed.
void TakeSteps(const QString& path, CloudTransferJournal& journal)
{
    if (!QFileInfo::exists(path))
        return;
    for (const QByteArray& line : ReadFile(path, LargestFile).split('\n')) {
        const auto step = Parse<TransferStep>(line);
        // What comes after a broken line is dropped as well. The empty text behind the last line
        // break ends the loop in the same way.
        if (!step)
            return;
        // With a journal of version 4, a step of version 3 belongs to the file before it and is
        // passed over.
        if (step->Version == journal.Version)
            journal.Take(*step);
    }
}

using Identity = std::tuple<QUuid, QUuid, qint64>;

/// Tells a file from all others and from its other versions. A folder stays the same whatever changes in it.
Identity IdentityOf(const CloudFile& file)
{
    return file.IsDirectory ? Identity(file.Id, {}, 0) : Identity(file.Id, file.VersionId, file.SizeBytes);
}

bool IsValidItem(const CloudTransferJournal& journal, int index)
{
    const auto& items = journal.Plan->Items;
    const CloudTransferItem& item = items[size_t(index)];
    // Parents come before their children, which rules out circles and lets `TakeSource` work in
    // one pass.
    const bool hasParent = index == 0 ? item.Parent == -1 : item.Parent >= 0 && item.Parent < index;
    // The first item's file can be used here because `IsValid` goes by index and stops at the
    // first bad item; the same holds for the parent's. A completed folder must have its
    // counterpart in the target, where its children go.
    return hasParent && item.File && item.File->SizeBytes >= 0 && item.File->Provider == items[0].File->Provider &&
           (index == 0 || items[size_t(item.Parent)].File->IsDirectory) &&
           (!item.File->IsDirectory || !journal.Completed.contains(index) || journal.Parents.contains(index));
}

bool IsValid(const CloudTransferJournal& journal)
{
    const bool hasId = journal.Id.size() == 32 && ParseGuid(journal.Id);
    const size_t count = journal.Plan ? journal.Plan->Items.size() : 0;
    if (!hasId || count == 0 || count > MostItems || journal.CachedIndex < -1 ||
        std::max(journal.CachedIndex, journal.CurrentIndex) >= int(count))
        return false;
    // The sets are sorted, so their first and last numbers are enough.
    for (const std::set<int>& indexes : {journal.Completed, journal.Missing}) {
        if (!indexes.empty() && (*indexes.begin() < 0 || *indexes.rbegin() >= int(count)))
            return false;
    }
    for (int index = 0; index < int(count); index++) {
        if (!IsValidItem(journal, index))
            return false;
    }
    return true;
}

}

void CloudTransferJournal::Save(const QString& folder)
{
    Updated = SystemClock.Now();
    // Raised before writing, so that older lines in `task.steps` no longer match and `Load` skips
    // them.
    Version++;
    ReplaceByTmp(folder + "/task.json", WriteJson(*this, JsonNames::AsDeclared));
    FlushFolder(folder);
}

CloudTransferJournal CloudTransferJournal::Load(const QString& folder)
{
    ValidateTransferCache(folder);
    auto journal = Parse<CloudTransferJournal>(ReadFile(folder + "/task.json", LargestFile));
    if (journal && journal->Plan) {
        journal->Plan = WithProviders(*journal->Plan);
        TakeSteps(folder + "/task.steps", *journal);
    }
    // Checked after the steps were taken, as they bring in numbers of their own.
    if (!journal || !IsValid(*journal))
        throw Exception::ForUser(ErrorKind::Io, "互传任务记录无效");
    return *journal;
}

QString CloudTransferJournal::WriteRequest(int index) const
{
    const auto request = WriteRequests.find(index);
    // Without an entry the id follows from the journal alone, as `Id` and "-3" for item 3, so a
    // repeated write has the same one after a restart.
    return request == WriteRequests.end() ? Id + "-" + QString::number(index) : request->second;
}

qint64 CloudTransferJournal::MissingSpace(const QString& folder) const
{
    const QString content = folder + "/content";
    const bool isCached = CachedIndex >= 0 && QFileInfo::exists(content);
    // If the largest file has 500 bytes and 200 are there already, 300 are missing.
    return isCached ? 0 : std::max<qint64>(0, Plan->LargestFile - PartialBytes(content));
}

void CloudTransferJournal::Complete(int index)
{
    Completed.insert(index);
    // Both belong to the item just done; -1 stands for none.
    OpenWrite = CachedIndex = -1;
    CachedSha256 = "";
}

/// When all items seem to be missing, none counts as missing: the service may call them by other ids than before.
void CloudTransferJournal::TakeSource(const CloudTransferPlan& source)
{
    std::set<Identity> present;
    for (const CloudTransferItem& item : source.Items)
        present.insert(IdentityOf(*item.File));
    std::set<int> missing;
    for (int index = 1; index < int(Plan->Items.size()); index++) {
        // A child of a missing folder is missing too, even if it is still listed. Its parent was
        // decided earlier in this loop.
        if (missing.contains(Plan->Items[size_t(index)].Parent) || !present.contains(IdentityOf(File(index))))
            missing.insert(index);
    }
    // The first item isn't looked at, so "all" is one less than the size. This must come before
    // completed items are taken out, or the numbers wouldn't compare.
    if (missing.size() == Plan->Items.size() - 1)
        missing.clear();
    // `IsComplete` adds up both sets, so no item may be in both.
    std::erase_if(missing, [this](int index) { return Completed.contains(index); });
    Missing = std::move(missing);
}

void CloudTransferJournal::ForgetWrite(int index)
{
    // The random end makes this a new request. What is cached stays, so the file needn't be
    // fetched again.
    WriteRequests[index] = Id + "-" + QString::number(index) + "-" + NewId();
    Names.erase(index);
    OpenWrite = -1;
}

void CloudTransferJournal::RenewWrites()
{
    for (int index = 0; index < int(Plan->Items.size()); index++) {
        // The open write keeps its id: it may have succeeded, and under another id it could make a
        // second copy.
        if (!Completed.contains(index) && index != OpenWrite)
            WriteRequests[index] = QString("%1-%2-%3-%4").arg(Id).arg(CouponGeneration).arg(index).arg(NewId());
    }
}

TransferStep CloudTransferJournal::Step(int index) const
{
    const auto find = [&](const std::map<int, QString>& texts) {
        const auto text = texts.find(index);
        return text == texts.end() ? QString() : text->second;
    };
    return {.Version = Version,
            .Index = index,
            .Name = find(Names),
            .Folder = find(Parents),
            .IsOpen = OpenWrite == index,
            .IsCompleted = Completed.contains(index),
            .CachedSha256 = CachedIndex == index ? CachedSha256 : QString()};
}

void CloudTransferJournal::Take(const TransferStep& step)
{
    CurrentIndex = step.Index;
    Names[step.Index] = step.Name;
    // A null folder means that the step tells nothing of it, so an earlier entry stays.
    if (!step.Folder.isNull())
        Parents[step.Index] = step.Folder;
    if (step.IsCompleted)
        Completed.insert(step.Index);
    // Each step replaces the open write and the cached file of the one before, so steps must be
    // taken in the order they were written.
    OpenWrite = step.IsOpen ? step.Index : -1;
    CachedIndex = step.CachedSha256.isEmpty() ? -1 : step.Index;
    CachedSha256 = step.CachedSha256;
}

}
