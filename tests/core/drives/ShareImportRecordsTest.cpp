#include "core/baidu/ShareImportRecords.h"
#include "core/quark/ShareImportRecords.h"
#include "tests/core/RecordForm.h"

namespace Quillmere {

TEST(ShareImportRecords, HaveTheServicesForm)
{
    ExpectForm<QuarkShareContext>(R"({"binding_id":"b"})");
    ExpectForm<BaiduShareContext>(R"({"binding_id":"b","account_name":"a"})");
    ExpectForm<ShareInspect>(R"({"request_id":"r","share_id":"s","passcode":"p","parent_id":"root","binding_id":"b"})");
    ExpectForm<BaiduShareTicket>(
        R"({"document_id":"d","filename":"f","size_bytes":5,"download_url":"u","version":"v"})");

    const QByteArray item =
        R"({"index":0,"parent":-1,"name":"n","size_bytes":5,"is_directory":false,"document_id":"d")";
    const auto job = [](const QByteArray& listed) {
        return R"({"id":"i","request_id":"r","status":"ready","name":"n","folder_name":"f","total_bytes":5,"files":1,)"
               R"("items":[)" +
               listed + R"(],"download_items":[)" + listed + R"(],"error_code":"e","cloud_folder_id":"c"})";
    };
    ExpectForm<QuarkShareJob>(job(item + "}"));
    ExpectForm<BaiduShareJob>(job(item + R"(,"version":"v"})"));
}

}
