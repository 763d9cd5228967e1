/*
 * Pins the JSON form of the share records, which nest one link in several answers, and checks that
 * the readable text of a link keeps its secrets out.
 */
#include "core/baidu/PersonalShareRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

static const QByteArray Id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";

TEST(ShareRecords, HaveTheServicesForm)
{
    const QByteArray share =
        R"({"share_url":"hidden","extraction_code":"hidden","expires_at":"2026-01-01T00:00:00+00:00"})";
    const QByteArray ids = R"("request_id":")" + Id + R"(","document_id":")" + Id + '"';
    ExpectForm<ReusableDocumentShare>(R"({"share":)" + share + "}");
    ExpectForm<DocumentShareRequest>(R"({"version_id":")" + Id + R"(","request_id":")" + Id +
                                     R"(","allow_coupon":false})");
    ExpectForm<ReusablePersonalSharesRequest>(R"({"items":[{)" + ids + R"(,"allow_coupon":true}]})");
    ExpectForm<ReusablePersonalShares>(R"({"items":[{)" + ids + R"(,"status":"completed","attempts":1,"share":)" +
                                       share + R"(,"error_code":"e","message":"m","retry_after":5}]})");
    // Link and code both have the value "hidden", so this one search fails if ToText shows either
    // of them.
    EXPECT_FALSE(ToText(*ReadJson<DocumentShare>(share)).contains("hidden"));
}

}
