/*
 * Checks the calls that serve both personal drives, and the Baidu drive in more depth. The tests
 * on ServiceFixture give one canned answer and compare the requests and refusals. Those on
 * BaiduDriveTest work on a drive with real folders and files, where a download can be refused on
 * demand and a copy, deletion or move can be seen afterwards in the listings.
 */
#include "core/baidu/PersonalDrives.h"
#include "base/Text.h"
#include "tests/core/drives/DriveTest.h"

namespace Quillmere {

namespace {

class BaiduDriveTest : public DriveFixture
{
public:
    BaiduDriveTest() : DriveFixture(BaiduCalls) {}
};

}

TEST_F(ServiceFixture, CreatesFoldersInBothDrives)
{
    const Downloads baidu(Frame, Http, Settings);
    const QuarkDownloads quark(Frame, Http);
    const PersonalDrives drives(Frame, baidu, quark);
    const QString id = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";
    Answer = {.Body = R"({"status":"completed","document_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee"})"};
    // The provider is the one thing that differs between the calls, and it decides which service
    // address gets the command.
    const auto create = [&](const QString& provider) {
        return drives.CreatePersonalFolder("s",
                                           {.Provider = provider,
                                            .ParentId = "p",
                                            .Name = "n",
                                            .RequestId = "r",
                                            .CouponOperationId = "o",
                                            .CouponItemId = "i"},
                                           {});
    };
    // Baidu gets the folder in the form of an upload with size 0 and no blocks. Quark gets its own
    // form, with empty flow_id and document_id and the confirmation set.
    ExpectRequests({
        {[&] { EXPECT_EQ(create("baidu"), id); },
         R"(POST /api/v1/me/drive/folders Bearer s {"request_id":"r","parent_id":"p","name":"n","size":0,)"
         R"("blocks":[],"coupon_operation_id":"o","coupon_item_id":"i"})"},
        {[&] { EXPECT_EQ(create("quark"), id); },
         R"(POST /api/v1/me/cloud/quark/folders Bearer s {"flow_id":"","document_id":"","parent_id":"p",)"
         R"("name":"n","confirmed":true,"request_id":"r","coupon_operation_id":"o","coupon_item_id":"i"})"},
    });

    // Without a RequestId each call makes up its own. The commands are otherwise equal, so the
    // differing bodies prove it; a repeated id could make two wishes look like one.
    drives.CreatePersonalFolder("s", {.Name = "n"}, {});
    const QByteArray first = Last.Body;
    drives.CreatePersonalFolder("s", {.Name = "n"}, {});
    EXPECT_NE(Last.Body, first);

    // A completed task whose id is not a GUID counts as uncertain, since there is no folder id to
    // return. For Quark the message alone tells this case from a failed task, as both have the
    // code QUARK_UNCERTAIN.
    const struct
    {
        const char *Task, *Baidu, *Quark, *QuarkMessage;
    } failures[] = {
        {R"({"status":"rejected"})", "UPLOAD_REJECTED", "QUARK_WRITE_REJECTED", "夸克明确拒绝写入"},
        {R"({"status":"failed"})", "UPLOAD_UNCERTAIN", "QUARK_UNCERTAIN", "新建目录结果待核验"},
        {R"({"status":"completed","document_id":"x"})", "UPLOAD_UNCERTAIN", "QUARK_UNCERTAIN",
         "目录标识尚未返回，请刷新后重试"},
    };
    for (const auto& failure : failures) {
        Answer = {.Body = failure.Task};
        EXPECT_EQ(Refusal([&] { create("baidu"); }).Code, failure.Baidu);
        EXPECT_EQ(Refusal([&] { create("quark"); }).Code, failure.Quark);
        EXPECT_EQ(Refusal([&] { create("quark"); }).Message(), failure.QuarkMessage);
    }
}

TEST_F(ServiceFixture, AsksForTheBaiduFileThatTheUserSaw)
{
    const Downloads baidu(Frame, Http, Settings);
    const QuarkDownloads quark(Frame, Http);
    const PersonalDrives drives(Frame, baidu, quark);
    const CloudFile file{.Id = QUuid("67C8770B-44F1-410A-AB9A-F9B5446F13EE"),
                         .VersionId = QUuid("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE"),
                         .SizeBytes = 5};
    // The ticket repeats both ids of the file and leaves out the size, so the 5 bytes that the
    // user saw are what no longer agrees.
    Answer = {.Body = WriteJson(CloudDownloadTicket{.DocumentId = file.Id, .VersionId = file.VersionId})};
    const auto download = [&](const QString& couponOperation) {
        const auto fetch = [&] { drives.DownloadCloud([] { return "s"; }, file, "a", couponOperation, {}, {}); };
        EXPECT_EQ(Refusal(fetch).Code, "DOWNLOAD_VERSION_CHANGED"); // its size is another now
    };
    // An empty coupon operation asks the drive itself and names the version in the query. With an
    // operation the address runs through it, its id is escaped ("a b" becomes a%20b) and no
    // version is sent.
    ExpectRequests({
        {[&] { download(""); }, "POST /api/v1/me/drive/files/67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-ticket"
                                "?version_id=0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee Bearer s"},
        {[&] { download("a b"); }, "POST /api/v1/me/coupon-operations/a%20b/source/"
                                   "67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-ticket Bearer s"},
    });
}

TEST_F(BaiduDriveTest, RenewsAnExpiredAddressOnce)
{
    const CloudFile file = List(GuidText(Find("many").Id))[0];
    const auto download = [&] { Client.DownloadCloud(Session, file, Disk.filePath("a"), "", {}, {}); };
    // The first 403 makes the download fetch a new address, and the second hits that one too,
    // which ends it. With a single 403, as further down, the new address works and the file
    // arrives whole.
    Refuse("/link/", 403);
    Refuse("/link/", 403);
    EXPECT_EQ(ServiceFixture::Refusal(download).Code, "DOWNLOAD_URL_EXPIRED");
    Refuse("/link/", 403);
    download();
    EXPECT_EQ(QFileInfo(Disk.filePath("a")).size(), file.SizeBytes);
}

TEST_F(BaiduDriveTest, ManagesWhatIsThere)
{
    const QString folder = Client.CreatePersonalFolder("s", NewFolder("新建"), {});
    const CloudFile file = List(GuidText(Find("many").Id))[0];
    const auto manage = [&](const QString& operation, const CloudFile& item) {
        // The operation's name doubles as request id, which keeps the three commands apart. A
        // deletion has no target folder.
        const PersonalManageCommand command{.RequestId = operation,
                                            .DocumentId = GuidText(item.Id),
                                            .Operation = operation,
                                            .ParentId = operation == "delete" ? "" : folder};
        EXPECT_EQ(Client.ManageBaidu("s", command, {}).Status, "completed");
    };
    manage("copy", file);
    // A copy leaves the source folder with its 250 files.
    EXPECT_EQ(List(GuidText(Find("many").Id)).size(), 250u);
    // The copy has to go before the move: both have the same name, and the last search by name
    // must find the moved file.
    manage("delete", Find(file.Name, folder));
    manage("move", file);
    // A move keeps the file's id.
    EXPECT_EQ(Find(file.Name, folder).Id, file.Id);
}

}
