#include "core/service/CloudFiles.h"
#include "core/service/SubmissionRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

static const QByteArray Id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";

TEST(CloudPage, HasTheServicesForm)
{
    const QByteArray file = R"({"id":")" + Id + R"(","version_id":")" + Id +
                            R"(","name":"a.pdf","is_directory":false,"size_bytes":5,)"
                            R"("modified_at":"2026-01-01T00:00:00+08:00","provider":"quark","kind":"PDF 文件"})";
    ExpectForm<CloudPage>(R"({"items":[)" + file +
                          R"(],"location":"l","parent_id":"p","has_more":true,)"
                          R"("truncated":true,"can_upload":true})");
    EXPECT_TRUE(ReadJson<CloudFile>("{}")->Provider.isNull());
}

TEST(Submissions, HaveTheServicesForm)
{
    const QByteArray record =
        R"({"id":"i","owner":"o","status":"s","manifest":{"client_key":")" + Id +
        R"(","filename":"f","title":"t","source":"s","description":"d","document_no":"n","size_bytes":5,"sha256":"h",)"
        R"("blocks":["b"],"batch_id":")" +
        Id +
        R"(","rights_confirmed":true,"rights_version":"v1"},"created_at":"2026-01-01T00:00:00+00:00",)"
        R"("updated_at":"2026-01-01T00:00:00+00:00","reviewer":"r","reason":"w","document_id":"d","dedup_note":"n",)"
        R"("reward_status":"credited","reward_count":2,"rewarded_at":1.5})";
    ExpectForm<SubmissionPage>(R"({"items":[)" + record + R"(],"total":31,"page":2})");
    ExpectForm<SubmissionPreflight>(R"({"decision":"resume","message":"m","document_id":"d","submission":)" + record +
                                    "}");
    ExpectForm<SubmissionStatusPage>(
        R"({"items":[{"id":"i","status":"s","updated_at":"2026-01-01T00:00:00+00:00","document_id":"d"}]})");
    ExpectForm<SubmissionPrepare>(R"({"public_key":"k"})");
    ExpectForm<SubmissionTicket>(R"({"id":"i","envelope":{"key":"k","nonce":"n","ciphertext":"c"}})");
    ExpectForm<UploadPartResult>(R"({"errno":1,"md5":"m"})");

    const QByteArray descriptor =
        R"({"host":"h","path":"p","upload_id":"u","access_token":"hidden","missing_parts":[0,2]})";
    ExpectForm<SubmissionDescriptor>(descriptor);
    EXPECT_FALSE(ToText(*ReadJson<SubmissionDescriptor>(descriptor)).contains("hidden"));
    EXPECT_EQ(ReadJson<SubmissionRecord>("{}")->RewardStatus, "none");
    EXPECT_TRUE(ReadJson<SubmissionRecord>(R"({"reward_status":null})")->RewardStatus.isNull());
}

}
