/*
 * Checks that a change sent to a cloud drive isn't sent twice while its outcome is open. The
 * ledger hands out one record per key; Execute runs the write and Verify settles an unknown
 * outcome, after which Acknowledge removes the record so that the key is free again.
 * DialogSubmission is the dialog's side: it lets one submission begin and decides what may still
 * be shown when the answer comes. The helpers supply writes that answer or fail at once.
 */
#include "desktop/shell/RemoteWrites.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "tests/ui/Hands.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

// With true as the third argument the key stands for the file whatever its new name; with false,
// as for the folders below, the name is part of the key.
const auto Rename = RemoteWriteKey::NameEdit("user", "baidu", true, "file", "新名称");

// A write that ends at once with the given status and ignores the request's id.
RemoteWrite Answer(DialogStatus status)
{
    return [status](QString) -> Task<RemoteWriteResult> { co_return {status, "已答复"}; };
}

RemoteWrite Fail()
{
    return [](QString) -> Task<RemoteWriteResult> {
        throw Exception(ErrorKind::Network, "lost");
        // Never reached, but it makes the lambda a coroutine. Without it the exception would be
        // thrown by the call itself, not when the task is awaited.
        co_return {};
    };
}

// Lets the write run to its end. An exception is dropped here because the tests read the outcome
// from the record.
void Execute(const std::shared_ptr<RemoteWriteRecord>& record, const RemoteWrite& write)
{
    Spawn(qApp, [=]() -> Task<> {
        try {
            co_await RemoteWriteRecord::Execute(record, write);
        } catch (const Exception&) {
        }
    });
    Settle();
}

TEST(RemoteWriteLedger, KnowsWhichWritesAreTheSame)
{
    RemoteWriteLedger ledger;
    const auto folder = [](const char* name) {
        return RemoteWriteKey::NameEdit("user", "baidu", false, "parent", name);
    };
    EXPECT_TRUE(ledger.TryBegin(Rename, "甲"));
    // Another new name for the same file is refused while the first is open, but another user's
    // rename of it is not.
    EXPECT_FALSE(ledger.TryBegin(RemoteWriteKey::NameEdit("user", "baidu", true, "file", "另一个"), "乙"));
    EXPECT_TRUE(ledger.TryBegin(RemoteWriteKey::NameEdit("other", "baidu", true, "file", "新名称"), "甲"));
    EXPECT_TRUE(ledger.TryBegin(folder("一"), "一"));
    EXPECT_TRUE(ledger.TryBegin(folder("二"), "二"));
    EXPECT_FALSE(ledger.TryBegin(folder("一"), "一"));
    // The refused attempt has left the first record and its label in place.
    EXPECT_EQ(ledger.Find(Rename)->Label, "甲");
}

TEST(RemoteWriteLedger, ForgetsAWriteOnlyWhenItsEndIsKnown)
{
    RemoteWriteLedger ledger;
    const auto record = ledger.TryBegin(Rename, "甲");
    const auto acknowledge = [&](bool force) { return ledger.Acknowledge(Rename, record->RequestId, force); };
    // The write hasn't been executed yet, so Verify can't settle it and not even force removes it.
    record->Verify(DialogStatus::Completed);
    EXPECT_FALSE(acknowledge(true)) << "it still runs";

    // A lost connection doesn't tell whether the service has carried out the change, so the
    // outcome is unknown, not failed.
    Execute(record, Fail());
    EXPECT_EQ(record->Message(), "原操作结果待核验，请先确认旧操作是否已经结束。");
    // Had this write been run, the status would now be Completed.
    Execute(record, Answer(DialogStatus::Completed));
    EXPECT_EQ(record->Status(), DialogStatus::Unknown) << "it isn't sent again";
    record->Verify(DialogStatus::Unknown);
    EXPECT_FALSE(acknowledge(false));
    // Force doesn't help with another request's id, so one caller can't remove the record of
    // another.
    EXPECT_FALSE(ledger.Acknowledge(Rename, "another", true));

    // The first definite result stands: Completed comes too late to change Failed. With the end
    // known, Acknowledge needs no force.
    record->Verify(DialogStatus::Failed);
    record->Verify(DialogStatus::Completed);
    EXPECT_EQ(record->Message(), "已核验：原操作已结束，未完成。");
    EXPECT_TRUE(acknowledge(false));
    EXPECT_FALSE(ledger.Find(Rename));
}

TEST(DialogSubmission, TellsOnlyWhoStillMaySee)
{
    // Takes whatever the failing cases report and does nothing with it.
    SetErrorSink([](std::exception_ptr, const char*, bool) {});
    enum class End { Stays, Closes, AccountChanges };
    struct Case
    {
        RemoteWrite Write;
        End Meanwhile;
        bool RefreshFails;
        DialogStatus State;
        QStringList Shown;
    };
    const QString unknown = "操作结果待核验，请先在原账号中核验，不要重复提交。连接失败，请检查网络后重试。";
    // A failed refresh adds a third text but leaves the state Completed, since the write itself
    // went through. A closed dialog shows nothing and doesn't refresh. After a change of account
    // only the warning appears, without the answer, which belongs to the other account.
    const Case cases[] = {
        {Answer(DialogStatus::Completed), End::Stays, false, DialogStatus::Completed, {"已答复", "refresh"}},
        {Fail(), End::Stays, false, DialogStatus::Unknown, {unknown, "refresh"}},
        {Answer(DialogStatus::Completed),
         End::Stays,
         true,
         DialogStatus::Completed,
         {"已答复", "refresh", "已答复 列表刷新失败，请手动刷新。连接失败，请检查网络后重试。"}},
        {Fail(), End::Closes, false, DialogStatus::Closed, {}},
        {Answer(DialogStatus::Completed),
         End::AccountChanges,
         false,
         DialogStatus::SessionExpired,
         {"账号已切换，此窗口已失效。原账号操作结果请切回原账号核验，请勿重复提交。"}},
    };
    for (const Case& one : cases) {
        DialogSubmission submission;
        EXPECT_TRUE(submission.TryBegin());
        EXPECT_FALSE(submission.TryBegin());
        // Closes before the answer is handled, as if the user had left the dialog during the
        // request.
        if (one.Meanwhile == End::Closes)
            submission.Close();
        QStringList shown;
        Spawn(qApp, submission.CompleteRemote(one.Write("id"),
                                              {.IsCurrent = [&] { return one.Meanwhile != End::AccountChanges; },
                                               .Show = [&](QString text) { shown << text; },
                                               .After = [&]() -> Task<> {
                                                   // Recorded among the texts, so that the expected
                                                   // lists also prove the order: first the answer, then
                                                   // the refresh.
                                                   shown << "refresh";
                                                   if (one.RefreshFails)
                                                       throw Exception(ErrorKind::Network, "lost");
                                                   co_return;
                                               }}));
        Settle();
        EXPECT_EQ(submission.State(), one.State);
        EXPECT_EQ(shown, one.Shown);
    }
}

}
}
