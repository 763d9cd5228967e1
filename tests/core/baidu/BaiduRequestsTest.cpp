/*
 * Runs the Baidu calls against a stubbed service that replies with whatever Answer holds, and
 * compares the method, address, token and body that go out. After that it checks what is read from
 * a page of files and which answers for the upload root are refused.
 */
#include "core/baidu/BaiduRequests.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/drives/FolderTree.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST_F(ServiceFixture, AsksTheBaiduDrive)
{
    const BaiduRequests drive(Frame);
    Answer = {.Body = R"({"status":"completed","document_id":"67C8770B-44F1-410A-AB9A-F9B5446F13EE"})"};
    // The search text a &现 shows the escaping: the space becomes %20, & becomes %26 and 现 its
    // three UTF-8 bytes. An unescaped & would cut the text short and begin another parameter.
    ExpectRequests({
        {[&] { drive.CloudFiles("s", "root", "a &现", 7, {}); },
         "GET /api/v1/me/drive/files?folder=root&q=a%20%26%E7%8E%B0&offset=7 Bearer s"},
        {[&] { drive.BaiduFiles("s", "a b", 2, {}); },
         "GET /api/v1/me/cloud/baidu/share-files?parent_id=a%20b&page=2 Bearer s"},
        {[&] { drive.ManageBaidu("s", {.RequestId = "r", .DocumentId = "d", .Operation = "delete"}, {}); },
         R"(POST /api/v1/me/drive/manage Bearer s {"request_id":"r","document_id":"d","operation":"delete",)"
         R"("parent_id":"","name":"","confirmed":true})"},
        {[&] { EXPECT_EQ(drive.PrepareBaiduUploadRoot("s", {}), "67C8770B-44F1-410A-AB9A-F9B5446F13EE"); },
         R"(POST /api/v1/me/drive/upload/root Bearer s {"task_id":""})"},
    });

    Answer = {.Body = R"({"items":[{"name":"a","provider":"quark"},{"name":"b"}],"has_more":true})"};
    const CloudPage page = drive.CloudFiles("s", "root", "", 0, {});
    EXPECT_EQ(page.Items, (List<CloudFile>{{.Name = "a"}, {.Name = "b"}}));
    EXPECT_TRUE(page.HasMore);

    // A usable root needs both the status completed and a document_id that is a GUID, so a good id
    // on a pending task is refused as well.
    for (const char* task : {R"({"status":"completed","document_id":"x"})", R"({"status":"completed"})",
                             R"({"status":"pending","document_id":"67C8770B-44F1-410A-AB9A-F9B5446F13EE"})"}) {
        Answer = {.Body = task};
        EXPECT_EQ(Refusal([&] { drive.PrepareBaiduUploadRoot("s", {}); }).Code, "UPLOAD_ROOT_UNAVAILABLE") << task;
    }
}

}
