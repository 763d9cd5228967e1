/*
 * Checks which HTTP request each call to the drive makes, and how an entry of the drive becomes a
 * general CloudFile. The request test pairs each call with the expected method, address, session
 * and body. No reply content matters there, so a single empty object answers all of them.
 */
#include "core/quark/QuarkRequests.h"
#include "core/drives/FolderTree.h"
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/TaskRecords.h"
#include "core/service/AccountRecords.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST_F(ServiceFixture, AsksTheQuarkDrive)
{
    const QuarkRequests drive(Frame);
    Answer = {.Body = "{}"};
    // Values are percent-encoded in paths and queries: the task "a/b" becomes a%2Fb and stays one
    // path segment, and "现" is sent as its three UTF-8 bytes. Commands carry all of their fields,
    // also unused ones. Unbinding sets "confirmed" by itself, while cancelling leaves it false.
    ExpectRequests({
        {[&] { drive.GetQuarkAccount("s", {}); }, "GET /api/v1/me/cloud/quark/account Bearer s"},
        {[&] { drive.GetQuarkStorage("s", {}); }, "GET /api/v1/me/cloud/quark/storage Bearer s"},
        {[&] { drive.StartQuarkAuthorization("s", {}); }, "POST /api/v1/me/cloud/quark/auth/start?qr=true Bearer s"},
        {[&] { drive.PollQuarkAuthorization("s", "a/b", {}); },
         "GET /api/v1/me/cloud/quark/auth/status?flow_id=a%2Fb Bearer s"},
        {[&] { drive.QuarkCancel("s", "f", {}); },
         R"(POST /api/v1/me/cloud/quark/auth/cancel Bearer s {"flow_id":"f","document_id":"","parent_id":"root",)"
         R"("name":"","confirmed":false,"request_id":"","coupon_operation_id":null,"coupon_item_id":null})"},
        {[&] { drive.QuarkUnbind("s", {}); },
         R"(POST /api/v1/me/cloud/quark/unbind Bearer s {"flow_id":"","document_id":"","parent_id":"root",)"
         R"("name":"","confirmed":true,"request_id":"","coupon_operation_id":null,"coupon_item_id":null})"},
        {[&] { drive.QuarkFiles("s", {}, {}); },
         "GET /api/v1/me/cloud/quark/files?parent_id=root&q=&page=1&cursor= Bearer s"},
        {[&] { drive.QuarkFiles("s", {.Folder = "f", .Text = "a &/+现_", .Page = 2, .Cursor = "c="}, {}); },
         "GET /api/v1/me/cloud/quark/files?parent_id=f&q=a%20%26%2F%2B%E7%8E%B0_&page=2&cursor=c%3D Bearer s"},
        {[&] { drive.QuarkWrite("s", "rename", {.DocumentId = "d", .Name = "n", .RequestId = "r"}, {}); },
         R"(POST /api/v1/me/cloud/quark/rename Bearer s {"flow_id":"","document_id":"d","parent_id":"root",)"
         R"("name":"n","confirmed":false,"request_id":"r","coupon_operation_id":null,"coupon_item_id":null})"},
        {[&] { drive.QuarkTasks("s", {}); }, "GET /api/v1/me/cloud/quark/tasks Bearer s"},
        {[&] { drive.GetQuarkTask("s", "a/b", {}); }, "GET /api/v1/me/cloud/quark/tasks/a%2Fb Bearer s"},
        {[&] { drive.QuarkTaskByRequest("s", "r", {}); }, "GET /api/v1/me/cloud/quark/tasks/by-request/r Bearer s"},
    });

    // The calls above have been counted too. Starting again from zero proves that the next two are
    // refused before anything is sent.
    RequestCount = 0;
    EXPECT_EQ(Failure([&] { drive.QuarkWrite("s", "delete", {}, {}); }), ErrorKind::Argument);
    EXPECT_EQ(Failure([&] { drive.GetQuarkTask("s", "", {}); }), ErrorKind::Argument);
    EXPECT_EQ(RequestCount, 0);
}

TEST(QuarkEntry, IsACloudFileToo)
{
    // The time is in milliseconds: 1'000'000'000 seconds and 1 millisecond after the start of
    // 1970, which is the moment in the next line.
    const QuarkEntry entry{.Id = QUuid::createUuid(), .Name = "a", .SizeBytes = 5, .UpdatedAt = 1'000'000'000'001};
    const DateTime september2001 = *DateTime::FromText("2001-09-09T01:46:40.001Z");
    // The entry has one id, and it fills both id fields of the CloudFile.
    EXPECT_EQ(ToCloudFile(entry), (CloudFile{entry.Id, entry.Id, "a", false, 5, september2001, "quark"}));

    const auto time = [](std::optional<qint64> updatedAt) { return ToCloudFile({.UpdatedAt = updatedAt}).ModifiedAt; };
    // The same moment given in seconds. Read as milliseconds it would fall in January 1970, so the
    // conversion has to tell the units apart by size.
    EXPECT_EQ(time(1'000'000'000).ToText(), "2001-09-09T01:46:40+00:00");
    EXPECT_EQ(time({}), DateTime());
    // Multiplying this by 1000 would overflow. The result must still be a late date, not a failure
    // or one before 1970.
    EXPECT_GT(time(std::numeric_limits<qint64>::max()), september2001);
}

}
