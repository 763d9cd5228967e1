#include "core/service/SharedLinks.h"
#include "core/service/UserShareRecords.h"
#include "tests/core/RecordForm.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

static const QByteArray Id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";

TEST(UserShareRecords, HaveTheServicesForm)
{
    ExpectForm<UserSharePage>(
        R"({"items":[{"id":"i","name":"n","number":"o","provider":"baidu","link":"l","code":"c","sharer":"s",)"
        R"("shared_on":"d","review_status":"r","availability":"expired","is_mine":true,"checked_on":"k",)"
        R"("verification_note":"v"}],"total":31,"page":2,"page_size":30})");
    ExpectForm<UserShareImport>(R"({"request_id":")" + Id +
                                R"(","rows":[{"name":"n","number":"o","link":"l","code":""}]})");
    ExpectForm<UserShareImportResult>(
        R"({"batch_id":"b","inserted":1,"duplicate":2,"invalid":3,"total":4,"updated":5})");
    ExpectForm<UserShareReport>(R"({"reason":"expired","description":""})");
    ExpectForm<UserShareReportResult>(R"({"status":"s"})");
}

TEST_F(ServiceFixture, ListsReportsAndSubmitsUserShares)
{
    const SharedLinks links(Frame);
    const QUuid id(Id);
    Answer = {.Body = "{}"};
    const UserShareImport import{.RequestId = id, .Rows = {{"n", "1", "l", "c"}}};
    ExpectRequests({
        {[&] { links.UserShares("s", {}, {}); },
         "GET /api/v1/user-shares?mine=false&q=&provider=&availability=&page=1 Bearer s"},
        {[&] { links.UserShares("s", {true, "a&现", "quark", "expired", 2}, {}); },
         "GET /api/v1/user-shares?mine=true&q=a%26%E7%8E%B0&provider=quark&availability=expired&page=2 Bearer s"},
        {[&] { links.ReportUserShare("s", "{67C8770B-44F1-410A-AB9A-F9B5446F13EE}", {}); },
         R"(POST /api/v1/user-shares/67c8770b-44f1-410a-ab9a-f9b5446f13ee/reports Bearer s )"
         R"({"reason":"expired","description":""})"},
        {[&] { links.SubmitUserShares("s", import, {}); },
         R"(POST /api/v1/user-shares/imports Bearer s {"request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee",)"
         R"("rows":[{"name":"n","number":"1","link":"l","code":"c"}]})"},
    });

    RequestCount = 0;
    EXPECT_EQ(Refusal([&] { links.ReportUserShare("s", "12", {}); }).Code, "INVALID_ID");
    EXPECT_EQ(RequestCount, 0);
    Answer = {.Body = "null"};
    EXPECT_EQ(Refusal([&] { links.ReportUserShare("s", id.toString(), {}); }).Message(), "举报结果无效");
    EXPECT_EQ(Refusal([&] { links.SubmitUserShares("s", import, {}); }).Message(), "分享提交结果无效");
}

}
