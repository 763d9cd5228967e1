#include "core/service/Downloads.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST_F(ServiceFixture, AsksForDownloadTickets)
{
    const Downloads downloads(Frame);
    const QUuid document("67C8770B-44F1-410A-AB9A-F9B5446F13EE"), version("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE");
    Answer = {.Body = R"({"document_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee",
                          "version_id":"0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee",
                          "download_url":"https://a.files.tarvane.test/x?sign=hidden","filename":"a.pdf",
                          "size_bytes":5000000000,"sha256":"AB","issued_at":"2026-01-01T00:00:00Z",
                          "daily_download_remaining":4})"};
    const DownloadTicket ticket = downloads.DownloadAddress(document, version, "s", false, {});
    EXPECT_EQ(Sent(), "POST /api/v1/documents/67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-ticket"
                      "?version_id=0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee Bearer s");
    const DownloadTicket expected{.DocumentId = document,
                                  .VersionId = version,
                                  .DownloadUrl = "https://a.files.tarvane.test/x?sign=hidden",
                                  .Filename = "a.pdf",
                                  .SizeBytes = 5'000'000'000,
                                  .Sha256 = "AB",
                                  .IssuedAt = Time.Time,
                                  .DailyDownloadRemaining = 4};
    EXPECT_EQ(ticket, expected);
    EXPECT_FALSE(ToText(ticket).contains("hidden"));
    EXPECT_FALSE(ToText(CloudDownloadTicket{.DownloadUrl = "hidden"}).contains("hidden"));

    downloads.DownloadAddress(document, version, "s", true, {});
    EXPECT_TRUE(Last.Url.endsWith("f13ee&allow_overage=true"));
}

}
