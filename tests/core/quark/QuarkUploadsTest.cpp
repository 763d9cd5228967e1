/*
 * Tests uploads in two ways. QuarkUploadScript answers each step from a prepared list, which
 * allows hostile tickets, lost replies and odd part sizes, and shows which steps were asked for.
 * QuarkUploadsTest uses the drive fixture, where files really end up in a drive, for repeated
 * uploads and batches. A normal upload goes through start, parts, part and finish; "task" is asked
 * when the outcome is open.
 */
#include "base/Text.h"
#include "core/quark/TaskRecords.h"
#include "core/quark/UploadRecords.h"
#include "tests/core/drives/DriveTest.h"
#include "tests/core/drives/ScriptedDrive.h"

namespace Quillmere {

namespace {

const QuarkTask Uploading{.Id = "task", .Status = "uploading", .PartSize = 64};

class QuarkUploadScript : public ScriptedDrive
{
public:
    // Prepares an upload that succeeds with a single part. Tests replace only the answer of the
    // step they are about.
    QuarkUploadScript()
    {
        Answers["start"] = {Json(Uploading)};
        Answers["parts"] = {Json(Ticket)};
        Answers["part"] = {{.Headers = {{"ETag", "W/\"tag\""}}}};
        Answers["finish"] = {Json(Completed)};
    }

    FakeReply Status(const QString& status) const { return Json(QuarkTask{.Id = "task", .Status = status}); }

    // The default content has 7 bytes, the size in Ticket. The code is "none" if the upload
    // succeeds.
    LibraryException Refusal(const QByteArray& content = "content")
    {
        return ServiceFixture::Refusal([&] { Client.QuarkUpload(Session, Upload(content), {}); });
    }

    const QuarkTask Completed{.Id = "task", .Status = "completed", .DocumentId = "d"};
    const QuarkPartTicket Ticket{.TaskId = "task",
                                 .Number = 1,
                                 .UploadUrl = "https://files.test/part?sign=1",
                                 .Headers = {{"X-OSS-Meta-Name", "名"}, {"Content-Type", "a/b"}},
                                 .Size = 7,
                                 .AllowedHosts = {"files.test"}};
};

class QuarkUploadsTest : public DriveFixture
{
public:
    QuarkUploadsTest() : DriveFixture(QuarkCalls) {}
};

}

TEST_F(QuarkUploadScript, SendsAPartWithTheHeadersOfItsTicketAlone)
{
    EXPECT_EQ(Client.QuarkUpload(Session, Upload("content"), {}), Completed);
    // Requests are kept in order: 0 is the start, 1 asks for the ticket, 2 sends the part and 3
    // finishes.
    const HttpRequest part = Sent[2];
    EXPECT_EQ(part.Method + " " + part.Url + " " + part.Body, "PUT https://files.test/part?sign=1 content");
    // Just the two headers of the ticket, so the session isn't passed on to the host that stores
    // the part.
    ASSERT_EQ(part.Headers.size(), 2);
    EXPECT_EQ(ValueOf(part.Headers, "x-oss-meta-name"), "名");
    EXPECT_EQ(Sent[3].Body, R"({"task_id":"task","parts":[{"part_number":1,"etag":"W/\u0022tag\u0022"}]})");
}

TEST_F(QuarkUploadScript, SendsNothingForAHostileTicket)
{
    // Each row spoils one thing in a good ticket. The first five concern the part or its address,
    // the last four the headers: names that a ticket may not set, a name with a colon, and a value
    // with a line break that would add a header of its own.
    const struct
    {
        void (*Tamper)(QuarkPartTicket& ticket);
        const char* Message;
    } tickets[] = {
        {[](QuarkPartTicket& ticket) { ticket.TaskId = "other"; }, "上传地址无效"},
        {[](QuarkPartTicket& ticket) { ticket.Number = 2; }, "上传地址无效"},
        {[](QuarkPartTicket& ticket) { ticket.Size = 8; }, "上传地址无效"},
        {[](QuarkPartTicket& ticket) { ticket.AllowedHosts = {}; }, "上传地址无效"},
        {[](QuarkPartTicket& ticket) { ticket.UploadUrl = "http://files.test/part"; }, "上传地址无效"},
        {[](QuarkPartTicket& ticket) { ticket.Headers["Cookie"] = "a"; }, "上传授权头无效"},
        {[](QuarkPartTicket& ticket) { ticket.Headers["Host"] = "a"; }, "上传授权头无效"},
        {[](QuarkPartTicket& ticket) { ticket.Headers["x-oss-a: b"] = "a"; }, "上传授权头无效"},
        {[](QuarkPartTicket& ticket) { ticket.Headers["x-oss-a"] = "a\r\nHost: b"; }, "上传授权头无效"},
    };
    for (const auto& [tamper, message] : tickets) {
        // A fresh copy each time, so that the changes don't add up.
        QuarkPartTicket ticket = Ticket;
        tamper(ticket);
        Answers["parts"] = {Json(ticket)};
        const LibraryException refusal = Refusal();
        EXPECT_EQ(refusal.Code, "QUARK_UNSAFE_ADDRESS");
        EXPECT_EQ(refusal.Message(), message) << ToText(ticket).toStdString();
        // The refusal comes before the part, so none of the content has left.
        EXPECT_EQ(Asked(), "start parts");
    }
}

TEST_F(QuarkUploadScript, TrustsOnlyTheProofThatAPartHasArrived)
{
    // No etag, an etag without quotation marks, and a proper etag with a failed status. After none
    // of them may the upload be finished, as the part may or may not have arrived.
    const FakeReply replies[] = {{}, {.Headers = {{"ETag", "tag"}}}, {.Status = 500, .Headers = {{"ETag", "\"tag\""}}}};
    for (const FakeReply& reply : replies) {
        Answers["part"] = {reply};
        EXPECT_EQ(Refusal().Code, "QUARK_UNCERTAIN");
        EXPECT_EQ(Asked(), "start parts part");
    }
}

TEST_F(QuarkUploadScript, TakesPartsOfTheServicesSizeWithinItsLimits)
{
    // The 17 bytes would make parts of 7, 7 and 3. The first is sent, but the second would begin
    // inside a 64-byte block, where the SHA-1 state can't be read.
    Answers["start"] = {Json(QuarkTask{.Id = "task", .Status = "uploading", .PartSize = 7})};
    EXPECT_EQ(Refusal("content, and more").Code, "QUARK_UNSUPPORTED") << "not a multiple of 64";
    EXPECT_EQ(Asked(), "start parts part");

    Answers["task"] = {Json(Completed)};
    // Below and just above the accepted range, which ends at 64 MiB or lower. No part is sent
    // then; the task is looked up instead, and since it's completed the upload succeeds.
    for (const int size : {-1, 0, 64 * 1024 * 1024 + 1}) {
        Answers["start"] = {Json(QuarkTask{.Id = "task", .Status = "uploading", .PartSize = size})};
        EXPECT_EQ(Client.QuarkUpload(Session, Upload("content"), {}), Completed);
        EXPECT_EQ(Asked(), "start task");
    }
}

TEST_F(QuarkUploadScript, LooksForAnOpenOutcomeThreeTimes)
{
    const FakeReply lost{.End = FakeReply::End::CutOff},
        uncertain{.Status = 409, .Body = R"({"error":{"code":"QUARK_UNCERTAIN"}})"};
    // The wait is 750 ms before the second look and 1500 ms before the third, so two looks take 3
    // quarters of a second and three take 3 + 6 = 9. A failed look counts as one of the three. A
    // completed or failed task ends the looking at once.
    const struct
    {
        FakeReply Finish;
        std::deque<FakeReply> Looks;
        bool IsFound;
        int QuarterSeconds; // that it waits
    } cases[] = {
        {Status("verifying"), {Status("running"), Json(Completed)}, true, 3},
        {uncertain, {Json(Completed)}, true, 0},
        {lost, {{.Status = 503}, lost, Json(Completed)}, true, 9},
        {lost, {{.Status = 503}, Status("uploading")}, false, 9},
        {lost, {Status("failed")}, false, 0},
    };
    for (const auto& [finish, looks, isFound, quarters] : cases) {
        Answers["finish"] = {finish};
        Answers["task"] = looks;
        const DateTime start = Time.Now();
        EXPECT_EQ(Refusal().Code, isFound ? "none" : "QUARK_UNCERTAIN");
        EXPECT_EQ(Time.Now() - start, std::chrono::milliseconds(250) * quarters);
    }
    // Without an id there is no task to look for, so the outcome must stay open.
    Answers["start"] = {Json(QuarkTask{.Status = "new"})};
    EXPECT_EQ(Refusal().Code, "QUARK_UNCERTAIN") << "a task without an id";
}

TEST_F(QuarkUploadsTest, AsksOnceWhenTheAnswerToTheStartIsLost)
{
    ReplaceFile(Disk.filePath("a"), "content");
    ReplaceFile(Disk.filePath("b"), "content");
    // Loses the answer anew for each call. The result is empty if the upload succeeds all the
    // same.
    const auto upload = [&](const QString& name) {
        LoseAnswer("upload/start");
        return Failure([&] { Client.QuarkUpload(Session, {.Path = Disk.filePath(name)}, {}); });
    };
    EXPECT_EQ(upload("a"), ErrorKind::Network) << "the file isn't there yet";
    Client.QuarkUpload(Session, {.Path = Disk.filePath("a")}, {});
    // "b" has the same bytes as "a", which the drive holds by now, so the lost answer does no
    // harm.
    EXPECT_EQ(upload("b"), std::nullopt) << "the drive knows what it holds";
}

TEST_F(QuarkUploadsTest, TellsWhatBecameOfEachFileOfABatch)
{
    QStringList paths;
    for (const char* name : {"a", "many", "c"}) {
        paths.push_back(Disk.filePath(name));
        // Each file contains its own name, so the three contents differ.
        ReplaceFile(paths.back(), name);
    }
    const auto upload = [&](std::stop_token stop = {}) {
        return Client.QuarkUploadBatch(Session, paths, "root", {}, stop);
    };
    const std::vector<QuarkBatchItem> items = upload();
    ASSERT_EQ(items.size(), 3);
    EXPECT_EQ(items[0].Status, "completed");
    EXPECT_EQ(Client.GetQuarkTask("s", items[0].TaskId, {}).DocumentId, GuidText(Find("a").Id));
    // The second file is rejected, which the batch reports in its item instead of throwing. It
    // doesn't go on to the third.
    EXPECT_EQ(items[1], (QuarkBatchItem{"many", "incomplete", "", "QUARK_WRITE_REJECTED"}));
    EXPECT_EQ(items[2], (QuarkBatchItem{.Filename = "c", .Status = "not-started"}));

    // A stop and a file that can't be read end in the same item.
    const QuarkBatchItem interrupted{"a", "incomplete", "", "QUARK_TRANSFER_INTERRUPTED"};
    std::stop_source source;
    source.request_stop();
    EXPECT_EQ(upload(source.get_token())[0], interrupted);
    QFile::remove(paths[0]);
    // No stop is requested in this call, so the missing file alone is the cause.
    EXPECT_EQ(upload()[0], interrupted);
}

}
