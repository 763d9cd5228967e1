#include "core/baidu/BaiduDownloadRecords.h"
#include "core/drives/TransferSource.h"
#include "core/quark/QuarkDownloadCheckpoint.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

TEST(Checkpoints, HaveTheFormOfThoseOnDisk)
{
    ExpectForm<QuarkDownloadCheckpoint>(R"({"DocumentId":"d","Filename":"f","Size":2,"PartialSize":1,)"
                                        R"("PartialSha256":"h","MetadataVersion":"v"})",
                                        JsonNames::AsDeclared);
    ExpectForm<BaiduShareCheckpoint>(R"({"document_id":"d","version":"v","size":2,"length":1,"hash":"h"})");
}

TEST(TransferSourcePath, EscapesTheOperation)
{
    EXPECT_EQ(TransferSourcePath("a b/ä", QUuid("67C8770B-44F1-410A-AB9A-F9B5446F13EE")),
              "api/v1/me/coupon-operations/a%20b%2F%C3%A4/source/67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-ticket");
}

}
