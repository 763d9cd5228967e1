/*
 * Keeps a write to a cloud drive from being sent twice and tracks how it ended. The ledger's
 * TryBegin files a record under the write's key, Execute sends it with the record's request id,
 * and the key stays blocked until Acknowledge removes the record. DialogSubmission follows the
 * write from the dialog's side and shows its outcome, while DialogRegistry turns away a second
 * dialog of the same owner and title.
 */
#include "desktop/shell/RemoteWrites.h"

#include "base/Errors.h"
#include "base/Text.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

RemoteWriteKey RemoteWriteKey::NameEdit(const QString& user, const QString& provider, bool isRename,
                                        const QString& target, const QString& name)
{
    // Renaming one target to "a" and then to "b" gives equal keys; new folders "a" and "b" in one
    // place give different ones.
    return {user, provider, isRename ? "rename" : "folder", target, isRename ? "" : name};
}

RemoteWriteRecord::RemoteWriteRecord(const QString& label)
    : Label(label), RequestId(GuidText(QUuid::createUuid())), m_message("原操作仍在处理中，请等待。")
{
}

// Holds the record by a shared pointer of its own, so it outlives its removal from the ledger.
Task<RemoteWriteResult> RemoteWriteRecord::Execute(std::shared_ptr<RemoteWriteRecord> record, RemoteWrite write)
{
    // Set before the write is awaited and not reset on failure, so a second call is refused both
    // during and after the first.
    if (std::exchange(record->m_isStarted, true))
        throw Exception::ForUser(ErrorKind::System, "原请求已提交，不允许自动重放。");
    try {
        const RemoteWriteResult result = co_await write(record->RequestId);
        record->m_status = result.Status;
        record->m_message = result.Message;
        co_return result;
    } catch (...) {
        // An exception doesn't tell whether the write took effect, hence Unknown and not Failed.
        record->m_status = DialogStatus::Unknown;
        record->m_message = "原操作结果待核验，请先确认旧操作是否已经结束。";
        throw;
    }
}

void RemoteWriteRecord::Verify(DialogStatus status)
{
    // A check without a final answer changes nothing, and a known ending can't be overturned.
    if (!IsUncertain() || (status != DialogStatus::Completed && status != DialogStatus::Failed))
        return;
    m_status = status;
    m_message = status == DialogStatus::Completed ? "已核验：原操作已完成。" : "已核验：原操作已结束，未完成。";
}

std::shared_ptr<RemoteWriteRecord> RemoteWriteLedger::Find(const RemoteWriteKey& key) const
{
    const auto found = m_records.find(key);
    return found == m_records.end() ? nullptr : found->second;
}

std::shared_ptr<RemoteWriteRecord> RemoteWriteLedger::TryBegin(const RemoteWriteKey& key, const QString& label)
{
    // A finished write blocks its key too, until it is acknowledged.
    if (m_records.contains(key))
        return nullptr;
    return m_records[key] = std::make_shared<RemoteWriteRecord>(label);
}

bool RemoteWriteLedger::Acknowledge(const RemoteWriteKey& key, const QString& requestId, bool force)
{
    const std::shared_ptr<RemoteWriteRecord> record = Find(key);
    // The request id keeps a window with an old record from removing a newer one under the same
    // key. Even `force` leaves a write in Processing alone.
    if (!record || record->RequestId != requestId || !(record->IsTerminal() || (force && record->IsUncertain())))
        return false;
    return m_records.erase(key) > 0;
}

std::shared_ptr<void> DialogRegistry::TryOpen(const QObject* owner, const QString& title,
                                              const std::function<void(QString)>& notify)
{
    std::weak_ptr<void>& place = m_places[{owner, title}];
    if (!place.expired()) {
        notify("相同操作的窗口已打开，或请求仍在处理中。请等待处理结束，不会重复提交。");
        return nullptr;
    }
    // The number means nothing; its lifetime marks the place as taken.
    const auto taken = std::make_shared<int>();
    place = taken;
    return taken;
}

bool DialogSubmission::TryBegin()
{
    if (!CanSubmit())
        return false;
    m_state = DialogStatus::Processing;
    return true;
}

Task<> DialogSubmission::CompleteRemote(Task<RemoteWriteResult> operation, Outcome outcome)
{
    RemoteWriteResult result{DialogStatus::Unknown, {}};
    try {
        result = co_await operation;
    } catch (const std::exception&) {
        result.Message = "操作结果待核验，请先在原账号中核验，不要重复提交。" +
                         UserMessages::For(std::current_exception(), "Remote");
    }
    // A dialog closed during the wait stays Closed and shows nothing.
    if (m_state == DialogStatus::Closed)
        co_return;
    const bool isCurrent = outcome.IsCurrent();
    m_state = isCurrent ? result.Status : DialogStatus::SessionExpired;
    if (!isCurrent) {
        outcome.Show("账号已切换，此窗口已失效。原账号操作结果请切回原账号核验，请勿重复提交。");
        co_return;
    }
    outcome.Show(result.Message);
    QString failure;
    try {
        co_await outcome.After();
    } catch (const std::exception&) {
        failure = UserMessages::For(std::current_exception(), "Remote");
    }
    // Asked again, since the dialog may have closed or the account changed during After. The
    // write's own message is repeated first, so that a failed refresh doesn't read as a failed
    // write.
    if (!failure.isEmpty() && m_state != DialogStatus::Closed && outcome.IsCurrent())
        outcome.Show(result.Message + " 列表刷新失败，请手动刷新。" + failure);
}

}
