#pragma once

#include "base/Clock.h"
#include "base/LinkedStop.h"
#include "core/pipelines/submissions/SubmissionItems.h"
#include "core/pipelines/submissions/SubmittedFile.h"
#include "core/pipelines/submissions/UserSubmissionCache.h"
#include "core/service/CurrentSession.h"

namespace Quillmere {

class DocumentSubmissions;

/// What a run submits, and for whom.
struct SubmissionOrder
{
    CurrentSession Session;
    bool RightsConfirmed = false;                            // without it, nothing runs
    QString Source = "";                                     // where the local files come from
    std::optional<QUuid> Only = {};                          // this item alone
    std::function<bool()> CanContinue = [] { return true; }; // asked on the run's threads; a no pauses the run
};

/// Submits items of a queue, and writes down what becomes of each.
class SubmissionRun
{
public:
    /// What stops each item under way, by its id. To be used only within `SubmissionItems::Change`.
    using Stops = std::map<QUuid, std::stop_source>;

    struct Surroundings
    {
        const DocumentSubmissions& Library;
        const UserSubmissionCache& Cache;
        SubmissionItems& Items;
        Stops& Cancelled; // by the user
        const Clock& Time;
    };

    SubmissionRun(const Surroundings& surroundings, const SubmissionOrder& order, const std::stop_token& stop)
        : m_around(surroundings), m_order(order), m_pause(stop, m_end.get_token())
    {
    }

    /// Submits `count` items at a time. Throws what has ended the run early: `Cancelled`, or a refusal of the session.
    void Submit(const std::vector<QUuid>& ids, int count);

private:
    struct Outcome
    {
        QString State;
        QString Message;
        QString DocumentId = {};
    };

    void Submit(const QUuid& id);
    std::optional<SubmissionQueueItem> Begin(const QUuid& id, const std::stop_source& cancellation);
    SubmissionRecord SubmitPatiently(const SubmissionQueueItem& item, const std::stop_token& stop);
    SubmissionRecord SubmitOnce(const SubmissionQueueItem& item, const SubmittedFile& file,
                                const std::stop_token& stop);
    SubmittedFile Describe(const SubmissionQueueItem& item);
    void NotePrecheck(const QUuid& id, const SubmissionManifest& manifest);
    void Conclude(const QUuid& id, const SubmissionRecord& record);
    Outcome AfterFailure(const std::exception_ptr& failure, bool isCancelled);
    Outcome Pause(const std::exception_ptr& reason);
    void End(const SubmissionQueueItem& item, const Outcome& outcome);

    const Surroundings m_around;
    const SubmissionOrder& m_order;
    std::stop_source m_end; // when there is no sense in going on
    const LinkedStop m_pause;
    std::mutex m_mutex; // for m_reason
    std::exception_ptr m_reason;
};

}
