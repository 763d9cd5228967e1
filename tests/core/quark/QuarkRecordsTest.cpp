/*
 * Holds the records of this drive against JSON texts in the form the service uses, with its field
 * names and value types. Commands are checked separately, because fields that nobody has set are
 * written as well. A renamed field or a changed default shows up here.
 */
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/TaskRecords.h"
#include "core/quark/UploadRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

TEST(QuarkRecords, HaveTheServicesForm)
{
    ExpectForm<QuarkAccount>(R"({"status":"bound","nickname":"n"})");
    ExpectForm<QuarkAuthorization>(
        R"({"flow_id":"f","status":"pending","authorize_url":"a","qr_png_base64":"q","expires_in":180,"interval":2})");
    // The time is a count of milliseconds and doesn't fit into 32 bits.
    ExpectForm<QuarkPage>(R"({"items":[{"id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","name":"n","size_bytes":5,)"
                          R"("is_directory":true,"updated_at":1793318400000}],"has_more":true,"cursor":"c"})");
    ExpectForm<QuarkTicket>(R"({"document_id":"d","filename":"f","size_bytes":5,"download_url":"u",)"
                            R"("allowed_hosts":["h"],"headers":{"Cookie":"c"},"metadata_version":"m"})");
    ExpectForm<QuarkTaskPage>(R"({"items":[{"id":"i","status":"s","kind":"k","part_size":5,"document_id":"d"}]})");
    ExpectForm<QuarkUploadStart>(
        R"({"request_id":"r","parent_id":"p","name":"n","size":5,"sha256":"2","sha1":"1","md5":"5",)"
        R"("coupon_operation_id":"o","coupon_item_id":"i"})");
    // 4294967295 is the largest unsigned 32-bit number, so the words of the state must not pass
    // through a signed 32-bit type.
    ExpectForm<QuarkUploadPart>(R"({"task_id":"t","number":1,"offset":5,"size":6,"sha1_state":[1,4294967295]})");
    ExpectForm<QuarkPartTicket>(
        R"({"task_id":"t","number":1,"upload_url":"u","headers":{"x-oss-a":"b"},"size":6,"allowed_hosts":["h"]})");
    // The quotation marks belong to the value of the etag and have to survive reading and writing.
    ExpectForm<QuarkUploadFinish>(R"({"task_id":"t","parts":[{"part_number":1,"etag":"\"e\""}]})");
}

TEST(QuarkRecords, FillCommandsWithDefaults)
{
    // Only one field is set. The parent falls back to "root" and other texts to "", but the two
    // coupon fields become null, which tells "not given" from an empty text.
    EXPECT_EQ(WriteJson(QuarkCommand{.Confirmed = true}),
              R"({"flow_id":"","document_id":"","parent_id":"root","name":"","confirmed":true,"request_id":"",)"
              R"("coupon_operation_id":null,"coupon_item_id":null})");
}

}
