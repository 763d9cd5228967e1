#include "core/baidu/BaiduDownloadRecords.h"
#include "core/baidu/BaiduShareRecords.h"
#include "core/drives/TransferSource.h"
#include "core/quark/QuarkCommand.h"
#include "core/quark/QuarkDownloadRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

TEST(DriveRecords, HaveTheServicesForm)
{
    ExpectForm<QuarkCommand>(R"({"flow_id":"f","document_id":"d","parent_id":"p","name":"n","confirmed":true,)"
                             R"("request_id":"r","coupon_operation_id":"o","coupon_item_id":null})");
    ExpectForm<QuarkTicket>(R"({"document_id":"d","filename":"f","size_bytes":5000000000,"download_url":"u",)"
                            R"("allowed_hosts":["h"],"headers":{"Cookie":"c"},"metadata_version":"v"})");
    ExpectForm<BaiduShareItem>(R"({"index":1,"parent":-1,"name":"n","size_bytes":2,"is_directory":true,)"
                               R"("document_id":"d","version":"v"})");
    ExpectForm<BaiduShareTicket>(
        R"({"document_id":"d","filename":"f","size_bytes":2,"download_url":"u","version":"v"})");
}

TEST(DriveRecords, HaveTheFormOfFilesOnDisk)
{
    ExpectForm<QuarkDownloadCheckpoint>(R"({"DocumentId":"d","Filename":"f","Size":2,"PartialSize":1,)"
                                        R"("PartialSha256":"h","MetadataVersion":"v"})",
                                        JsonNames::AsDeclared);
    ExpectForm<BaiduShareCheckpoint>(R"({"document_id":"d","version":"v","size":2,"length":1,"hash":"h"})");
}

TEST(DriveRecords, KeepSecretsOutOfTheirText)
{
    const QString ticket = ToText(QuarkTicket{.DownloadUrl = "hidden", .Headers = {{"Cookie", "hidden"}}});
    EXPECT_FALSE(ticket.contains("hidden"));
    EXPECT_FALSE(ToText(BaiduShareTicket{.DownloadUrl = "hidden"}).contains("hidden"));
}

TEST(TransferSourcePath, EscapesTheOperation)
{
    EXPECT_EQ(TransferSourcePath("a b/ä", QUuid("67C8770B-44F1-410A-AB9A-F9B5446F13EE")),
              "api/v1/me/coupon-operations/a%20b%2F%C3%A4/source/67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-ticket");
}

}
