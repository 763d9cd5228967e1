/*
 * Pins the JSON form of the upload records, member by member, including what an unfilled record
 * writes.
 */
#include "core/baidu/PersonalUploadRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

TEST(PersonalUploadRecords, HaveTheServicesForm)
{
    ExpectForm<PersonalUploadCommand>(R"({"request_id":"r","parent_id":"p","name":"n","size":5,"blocks":["b"],)"
                                      R"("coupon_operation_id":"o","coupon_item_id":"i"})");
    ExpectForm<PersonalPartCommand>(R"({"task_id":"t","number":3})");
    // Unset texts are written as "" and not left out, and confirmed is true without being set.
    EXPECT_EQ(WriteJson(PersonalFinishCommand()), R"({"task_id":""})");
    EXPECT_EQ(WriteJson(PersonalManageCommand{.RequestId = "r", .DocumentId = "d", .Operation = "delete"}),
              R"({"request_id":"r","document_id":"d","operation":"delete","parent_id":"","name":"","confirmed":true})");
    // Missing blocks count from 0: [0,2] are the first and the third, and the third starts at byte
    // 2 × 4194304 = 8388608.
    ExpectForm<PersonalUploadTask>(
        R"({"id":"i","status":"uploading","document_id":"d","part_size":4194304,"missing":[0,2]})");
    ExpectForm<PersonalPartTicket>(R"({"upload_url":"u","md5":"m"})");
}

}
