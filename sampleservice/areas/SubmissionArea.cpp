/*
 * Takes documents that users submit and brings them from "created" through "uploading" and
 * "pending_review" to a decision. Create stores the record, Prepare hands out the sealed upload
 * details, IsPartOfSubmission checks the blocks that arrive, and Complete verifies the whole file.
 * No timer runs: Find carries out a review that is due whenever the user's record is looked up, so
 * reading a submission can change it and credit coupons.
 */
#include "base/Text.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Pages.h"
#include "sampleservice/Sealing.h"
#include "sampleservice/Submissions.h"
#include "sampleservice/drives/Blocks.h"

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

constexpr int PageSize = 30;
constexpr auto ReviewTime = 5s;
constexpr int Reward = 4; // coupons

// Ids and upload tokens are derived from this value. Changing it would give the same content
// another id, and stored records would no longer be found by it.
const QUuid Namespace("6f1c8f5e-3a43-4a39-9a4e-0a0d52b1c7aa");

/// The submission's id: one for each user and content.
QString IdOf(const QString& user, const SubmissionManifest& manifest)
{
    // A version 5 UUID depends only on its input, so Preflight and Create arrive at the same id
    // without a search. Two users who submit the same file get different ids.
    return GuidText(QUuid::createUuidV5(Namespace, user + "/" + manifest.Sha256));
}

void Publish(const Call& call, Account& user, SubmissionRecord& record)
{
    record.Status = "published";
    record.RewardStatus = "credited";
    record.RewardCount = Reward;
    // "contribution" is also the source type by which the wallet's Rewards picks its ledger
    // entries.
    MoveCoupons(user, Reward, "grant", "投稿奖励", call.Now, "contribution");
}

/// The reviewers go by the title, and are quick.
void Review(const Call& call, Account& user, SubmissionRecord& record)
{
    // A decision changes the status, so this check also keeps a submission from being rewarded
    // twice. UpdatedAt was set by Complete: after 12:00:00, a look at 12:00:04 changes nothing and
    // one at 12:00:05 decides.
    if (record.Status != "pending_review" || call.Now < record.UpdatedAt + ReviewTime)
        return;
    record.UpdatedAt = call.Now;
    record.Reviewer = "示例审核员";
    // Rejection is tested first, so a title with both words is rejected and gets no document id.
    if (record.Manifest->Title.contains("退回")) {
        record.Status = "rejected";
        record.Reason = "示例退回：标题含有“退回”。";
        return;
    }
    // Published and duplicate submissions both point to the first document of the catalogue, which
    // must therefore not be empty.
    record.DocumentId = GuidText(call.Catalogue.Documents()[0].Id);
    if (!record.Manifest->Title.contains("重复"))
        return Publish(call, user, record);
    record.Status = "duplicate";
    record.DedupNote = "示例重复：标题含有“重复”。";
}

/// The user's submission, which is reviewed first if it is time for that. Null when they have none with this id.
SubmissionRecord* Find(Call& call, const QString& id)
{
    Account& user = call.User();
    const SubmissionRecord* known = call.Memory().Submissions.Find(id);
    // A submission of someone else looks the same to the caller as one that doesn't exist.
    if (!known || known->Owner != user.Id)
        return nullptr;
    SubmissionRecord& record = call.Memory().Submissions[id];
    Review(call, user, record);
    return &record;
}

SubmissionRecord& Named(Call& call)
{
    SubmissionRecord* record = Find(call, call.Name);
    return record ? *record : throw Refusal{404, "SUBMISSION_NOT_FOUND", "投稿不存在"};
}

/// The user's own submissions, the newest first.
std::vector<SubmissionRecord> All(Call& call)
{
    // The ids are gathered first, so that the walk through the store is over before Find reviews
    // records in it.
    std::vector<QString> ids;
    for (const auto& [id, record] : call.Memory().Submissions.All())
        ids.push_back(id);
    std::vector<SubmissionRecord> records;
    for (const QString& id : ids) {
        if (const SubmissionRecord* record = Find(call, id))
            records.push_back(*record);
    }
    // The id decides between records of the same time, so the order stays the same from page to
    // page.
    std::ranges::sort(records, std::greater(),
                      [](const SubmissionRecord& record) { return std::pair(record.CreatedAt, record.Id); });
    return records;
}

Answer List(Call& call)
{
    const QString status = call.Query("status");
    std::vector<SubmissionRecord> records = All(call);
    // Filtering comes after the reviews in All, so it sees the current status. The total in the
    // answer counts the records that are left, not just those on the page.
    std::erase_if(records, [&](const auto& record) { return !status.isEmpty() && record.Status != status; });
    return Json(SubmissionPage{PageOf(records, call.Page(), PageSize), int(records.size()), call.Page()});
}

Answer Statuses(Call& call)
{
    std::vector<SubmissionStatusSnapshot> found;
    for (const QString& id : call.Query("ids").split(',')) {
        if (const SubmissionRecord* record = Find(call, id))
            found.push_back({record->Id, record->Status, record->UpdatedAt, record->DocumentId});
    }
    return Json(SubmissionStatusPage{std::move(found)});
}

/// The library's document with this content; empty when there is none.
QString DocumentWith(const Call& call, const QString& sha256)
{
    for (const DocumentDetail& document : call.Catalogue.Documents()) {
        // Only the first version of each document is compared.
        if (!document.Versions.IsEmpty() && document.Versions[0].Sha256 == sha256)
            return GuidText(document.Id);
    }
    return {};
}

Answer Preflight(Call& call)
{
    const auto manifest = call.Body<SubmissionManifest>();
    const QString document = DocumentWith(call, manifest.Sha256);
    if (!document.isEmpty())
        return Json(SubmissionPreflight{"indexed", "资料库已收录", document, {}});
    // Asking stores nothing: the record comes into being only in Create. The library is asked
    // first, so "indexed" wins over a submission of the user's own.
    if (const SubmissionRecord* record = Find(call, IdOf(call.User().Id, manifest)))
        return Json(SubmissionPreflight{"resume", "继续投稿", "", *record});
    return Json(SubmissionPreflight{"new", "可以投稿", "", {}});
}

/// A repeated request finds its record. Only clients that don't ask first send the same content with other details.
Answer Create(Call& call)
{
    const auto manifest = call.Body<SubmissionManifest>();
    CheckBlocks(manifest.Blocks, manifest.SizeBytes);
    // Either the confirmation or a named source is enough.
    if (!manifest.RightsConfirmed && IsBlank(manifest.Source))
        throw Refusal{422, "INVALID_ARGUMENT", "请确认提交声明"};
    if (!DocumentWith(call, manifest.Sha256).isEmpty())
        throw Refusal{409, "SUBMISSION_ALREADY_INDEXED", "资料库已收录"};
    const QString id = IdOf(call.User().Id, manifest);
    // The id says that user and content are the same, and the client key tells a repeated request
    // from a second submission.
    if (const SubmissionRecord* known = Find(call, id))
        return known->Manifest->ClientKey == manifest.ClientKey
                   ? Json(*known)
                   : throw Refusal{409, "SUBMISSION_EXISTS", "此文件已投稿"};
    return Json(call.Memory().Submissions[id] = {.Id = id,
                                                 .Owner = call.User().Id,
                                                 .Status = "created",
                                                 .Manifest = manifest,
                                                 .CreatedAt = call.Now,
                                                 .UpdatedAt = call.Now});
}

Answer Prepare(Call& call)
{
    const auto command = call.Body<SubmissionPrepare>();
    SubmissionRecord& record = Named(call);
    // Preparing again during the upload is allowed. The new ticket then lists only the blocks that
    // are still missing.
    if (record.Status != "created" && record.Status != "uploading")
        throw Refusal{409, "SUBMISSION_CLOSED", "投稿已提交"};
    record.Status = "uploading";
    const QByteArray descriptor = WriteJson(DescribeUpload(call, record));
    return Json(SubmissionTicket{record.Id, Seal(descriptor, command.PublicKey, record.Id)});
}

Answer Complete(Call& call)
{
    SubmissionRecord& record = Named(call);
    // A repeated call gets the record unchanged, and so does one for a submission that was never
    // prepared.
    if (record.Status != "uploading")
        return Json(record);
    const SubmissionManifest& manifest = *record.Manifest;
    if (!MissingBlocks(call, manifest.Blocks, manifest.SizeBytes).IsEmpty())
        throw Refusal{409, "SUBMISSION_INCOMPLETE", "文件尚未全部上传"};
    const QStringList blocks(manifest.Blocks.begin(), manifest.Blocks.end());
    // Having every block is not enough. The digest of the blocks joined in order must also equal
    // the one in the manifest, from which the submission's id was made.
    if (Sha256(call.Contents.Open(Contents::OfBlocks(blocks, BlockSize), manifest.SizeBytes)) != manifest.Sha256)
        throw Refusal{409, "SUBMISSION_MISMATCH", "文件与校验值不符"};
    record.Status = "pending_review";
    // The review time starts here.
    record.UpdatedAt = call.Now;
    return Json(record);
}

QString TokenOf(const SubmissionRecord& record)
{
    // The token is computed from the record rather than stored, so DescribeUpload gives the same
    // one for the ticket and for the later check.
    return "upload/" + GuidText(QUuid::createUuidV5(Namespace, record.Id + "/" + record.Owner));
}

}

SubmissionDescriptor DescribeUpload(const Call& call, const SubmissionRecord& record)
{
    const SubmissionManifest& manifest = *record.Manifest;
    // The path ends in the lower-case part after the last dot: "Report.Final.PDF" gives ".pdf". A
    // name without a dot is used whole.
    return {.Host = "https://c1" + call.Settings.FileServerSuffixes.front() + "/",
            .Path = "/apps/Tarvane/incoming/v1/" + record.Id + "." + manifest.Filename.section('.', -1).toLower(),
            .UploadId = "N1-" + record.Id,
            .AccessToken = TokenOf(record),
            .MissingParts = MissingBlocks(call, manifest.Blocks, manifest.SizeBytes)};
}

bool IsPartOfSubmission(Call& call)
{
    // Cuts off the "N1-" that DescribeUpload puts in front of the id.
    const SubmissionRecord* record = call.Memory().Submissions.Find(call.Query("uploadid").mid(3));
    if (!record || record->Status != "uploading")
        return false;
    const SubmissionDescriptor upload = DescribeUpload(call, *record);
    // A missing number becomes -1 and fails the check below. With three blocks, parts 0 to 2 are
    // accepted.
    const int part = call.Number("partseq", -1);
    return call.Query("access_token") == upload.AccessToken && call.Query("path") == upload.Path && part >= 0 &&
           part < int(record->Manifest->Blocks.size());
}

Routes SubmissionRoutes()
{
    return {{"GET", "me/submissions", List},
            {"GET", "me/submissions/statuses", Statuses},
            {"POST", "me/submissions/preflight", Preflight},
            {"POST", "me/submissions", Create},
            {"POST", "me/submissions/*/prepare", Prepare},
            {"POST", "me/submissions/*/complete", Complete}};
}

}
