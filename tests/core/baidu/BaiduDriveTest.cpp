/*
 * Checks downloads from and changes to a Baidu drive. The first test compares the request for a
 * download ticket with a fixed answer; the others work on a sample drive, where they refuse
 * addresses or copy, delete and move a file and then list the folders again. A download must fetch
 * the version that the user saw, and an expired address is renewed only once.
 */
#include "core/baidu/BaiduDrive.h"
#include "base/Text.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/service/Downloads.h"
#include "tests/core/drives/DriveTest.h"

namespace Quillmere {

namespace {

class BaiduDriveTest : public DriveFixture
{
public:
    BaiduDriveTest() : DriveFixture(BaiduCalls) {}
};

}

TEST_F(ServiceFixture, AsksForTheBaiduFileThatTheUserSaw)
{
    const Downloads downloads(Frame, Http, Settings);
    const BaiduDrive drive(Frame, downloads, Http);
    const CloudFile file{.Id = QUuid("67C8770B-44F1-410A-AB9A-F9B5446F13EE"),
                         .VersionId = QUuid("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE"),
                         .SizeBytes = 5};
    // The ticket fits the file's ids but not its 5 bytes, so the download ends after this one
    // request, as `ExpectRequests` needs.
    Answer = {.Body = WriteJson(CloudDownloadTicket{.DocumentId = file.Id, .VersionId = file.VersionId})};
    const auto download = [&](const QString& couponOperation) {
        const auto fetch = [&] { drive.Download([] { return "s"; }, file, "a", couponOperation, {}, {}); };
        EXPECT_EQ(Refusal(fetch).Code, "DOWNLOAD_VERSION_CHANGED"); // its size is another now
    };
    // Without a coupon operation the version is part of the request. With one, the address names
    // the operation instead, with its space escaped.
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
    const auto download = [&] { Client.DriveOf("baidu").Download(Session, file, Disk.filePath("a"), "", {}, {}); };
    // The first refusal makes the download ask for a new address, the second ends it. The single
    // refusal further down is survived, so the renewal is counted per download.
    Refuse("/link/", 403);
    Refuse("/link/", 403);
    EXPECT_EQ(ServiceFixture::Refusal(download).Code, "DOWNLOAD_URL_EXPIRED");
    Refuse("/link/", 403);
    download();
    EXPECT_EQ(QFileInfo(Disk.filePath("a")).size(), file.SizeBytes);
}

TEST_F(BaiduDriveTest, ManagesWhatIsThere)
{
    const QString folder = Client.DriveOf("baidu").MakeFolder("s", NewFolder("新建"), {});
    const CloudFile file = List(GuidText(Find("many").Id))[0];
    const auto manage = [&](const QString& operation, const CloudFile& item) {
        // Each operation runs once here, so its name can serve as a unique request id.
        const PersonalManageCommand command{.RequestId = operation,
                                            .DocumentId = GuidText(item.Id),
                                            .Operation = operation,
                                            .ParentId = operation == "delete" ? "" : folder};
        EXPECT_EQ(Client.ManageBaidu("s", command, {}).Status, "completed");
    };
    manage("copy", file);
    EXPECT_EQ(List(GuidText(Find("many").Id)).size(), 250u);
    // Removes the copy first, so that the file found by this name after the move can only be the
    // original, with its old id.
    manage("delete", Find(file.Name, folder));
    manage("move", file);
    EXPECT_EQ(Find(file.Name, folder).Id, file.Id);
}

}
