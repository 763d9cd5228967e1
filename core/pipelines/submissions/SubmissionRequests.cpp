#include "core/pipelines/submissions/SubmissionRequests.h"

#include "base/Text.h"
#include "core/pipelines/submissions/UploadEnvelopes.h"

#include <QStringList>

namespace Quillmere {

namespace {

const QString Path = "api/v1/me/submissions";

void CheckIndexed(const SubmissionPreflight& preflight, const QString& message)
{
    if (preflight.Decision != "indexed")
        return RequestFrame::RequireForUpload(QStringList{"new", "review", "resume"}.contains(preflight.Decision));
    LibraryException known("SUBMISSION_ALREADY_INDEXED", message);
    known.DocumentId = ParseGuid(preflight.DocumentId);
    RequestFrame::RequireForUpload(known.DocumentId.has_value());
    throw known;
}

}

SubmissionPage SubmissionRequests::Submissions(const QString& session, int page, const QString& status,
                                               std::stop_token stop) const
{
    return m_frame.AuthRequest<SubmissionPage>(
        "GET", Path + "?page=" + QString::number(std::max(1, page)) + "&status=" + EscapeData(status), session, stop);
}

SubmissionStatusPage SubmissionRequests::SubmissionStatuses(const QString& session, const std::vector<QUuid>& ids,
                                                            std::stop_token stop) const
{
    if (ids.empty() || ids.size() > 100)
        throw Exception(ErrorKind::Argument, "Between 1 and 100 submissions can be asked for");
    QStringList texts;
    for (const QUuid& id : ids)
        texts.push_back(GuidText(id));
    return m_frame.AuthRequest<SubmissionStatusPage>("GET", Path + "/statuses?ids=" + texts.join(','), session, stop);
}

SubmissionPreflight SubmissionRequests::Preflight(const QString& session, const SubmissionManifest& manifest,
                                                  const QString& indexed, std::stop_token stop) const
{
    const auto answer =
        m_frame.SubmissionRequest<SubmissionPreflight>(session, Path + "/preflight", WriteJson(manifest), stop);
    CheckIndexed(answer, indexed);
    return answer;
}

SubmissionRecord SubmissionRequests::FindOrCreate(const QString& session, const SubmissionManifest& manifest,
                                                  const SubmissionPreflight& preflight, std::stop_token stop) const
{
    const std::optional<SubmissionRecord> record =
        preflight.Decision == "resume"
            ? preflight.Submission
            : m_frame.SubmissionRequest<SubmissionRecord>(session, Path, WriteJson(manifest), stop);
    RequestFrame::RequireForUpload(record && record->Manifest && record->Manifest->Sha256 == manifest.Sha256 &&
                                   record->Manifest->SizeBytes == manifest.SizeBytes && ParseGuid(record->Id));
    return *record;
}

std::optional<SubmissionRecord> SubmissionRequests::Conclude(const QString& session, const SubmissionRecord& record,
                                                             std::stop_token stop) const
{
    static const QStringList complete{"pending_review", "content_review", "approved", "rejected",
                                      "published",      "duplicate",      "moving",   "moved"};
    if (complete.contains(record.Status))
        return record;
    return record.Status == "creating" ? std::optional(CompleteSubmission(session, record.Id, stop)) : std::nullopt;
}

SubmissionDescriptor SubmissionRequests::Prepare(const QString& session, const QString& id, std::stop_token stop) const
{
    const UploadKey key = MakeUploadKey();
    const auto ticket = m_frame.SubmissionRequest<SubmissionTicket>(
        session, Path + "/" + id + "/prepare", WriteJson(SubmissionPrepare{PublicText(key)}), stop);
    RequestFrame::RequireForUpload(ticket.Id == id);
    return OpenUploadEnvelope(ticket, key);
}

SubmissionRecord SubmissionRequests::CompleteSubmission(const QString& session, const QString& id,
                                                        std::stop_token stop) const
{
    RequestFrame::RequireForUpload(ParseGuid(id).has_value());
    return m_frame.SubmissionRequest<SubmissionRecord>(session, Path + "/" + id + "/complete", {}, stop);
}

}
