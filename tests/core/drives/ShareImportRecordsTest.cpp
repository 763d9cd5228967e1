/*
 * Compares the records for importing shares, and the Baidu ticket that goes with them, with the
 * JSON that the service uses, by passing a sample of each to ExpectForm.
 */
#include "core/drives/ShareImportRecords.h"
#include "core/baidu/BaiduDownloadRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

TEST(ShareImportRecords, HaveTheServicesForm)
{
    ExpectForm<ShareContext>(R"({"binding_id":"b","account_name":"a"})");
    ExpectForm<ShareInspect>(R"({"request_id":"r","share_id":"s","passcode":"p","parent_id":"root","binding_id":"b"})");
    ExpectForm<BaiduShareTicket>(
        R"({"document_id":"d","filename":"f","size_bytes":5,"download_url":"u","version":"v"})");

    // The same text stands in both lists of the job, so "items" and "download_items" have to share
    // one form.
    const QByteArray item = R"({"index":0,"parent":-1,"name":"n","size_bytes":5,"is_directory":false,)"
                            R"("document_id":"d","version":"v"})";
    ExpectForm<ShareJob>(R"({"id":"i","request_id":"r","status":"ready","name":"n","folder_name":"f","total_bytes":5,)"
                         R"("files":1,"items":[)" +
                         item + R"(],"download_items":[)" + item + R"(],"error_code":"e","cloud_folder_id":"c"})");
}

}
