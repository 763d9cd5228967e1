/*
 * Checks the calls that find or create share links, for catalogue documents and for the user's own
 * files. In both cases a missing link must be told apart from a refusal: looking for one may end
 * with nothing, while creating one has to return a result.
 */
#include "core/baidu/Shares.h"
#include "core/baidu/PersonalShareRecords.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

namespace {

const QUuid Document("67C8770B-44F1-410A-AB9A-F9B5446F13EE"), Version("0A0B0C0D-44F1-410A-AB9A-F9B5446F13EE");

}

TEST_F(ServiceFixture, SharesDocuments)
{
    const Shares shares(Frame);
    // 08:00 at +08:00 is midnight UTC, the fixture's time. The links are equal because the moments
    // are compared, not the way they are written.
    const DocumentShare link{"u", "c", Time.Time};
    const QByteArray json = R"({"share_url":"u","extraction_code":"c","expires_at":"2026-01-01T08:00:00+08:00"})";
    Answer = {.Body = R"({"share":)" + json + "}"};
    EXPECT_EQ(shares.GetReusableDocumentShare(Document, Version, "s", {}), link);
    EXPECT_EQ(Sent(), "GET /api/v1/documents/67c8770b-44f1-410a-ab9a-f9b5446f13ee/share"
                      "?version_id=0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee Bearer s");
    // A null share and a bare 404 or 405 all mean that there is no link to reuse, which is no
    // error.
    for (const FakeReply& none : {FakeReply{.Body = R"({"share":null})"}, {.Status = 404}, {.Status = 405}}) {
        Answer = none;
        EXPECT_FALSE(shares.GetReusableDocumentShare(Document, Version, "s", {}));
    }
    // The same status 404 is a refusal once the body names an error code.
    Answer = {.Status = 404, .Body = R"({"error":{"code":"DOCUMENT_NOT_FOUND"}})"};
    EXPECT_EQ(Refusal([&] { shares.GetReusableDocumentShare(Document, Version, "s", {}); }).Code, "DOCUMENT_NOT_FOUND");

    // A newly made link is the answer itself, without the "share" member around it.
    Answer = {.Body = json};
    EXPECT_EQ(shares.ShareDocument(Document, Version, "s", Document, true, {}), link);
    EXPECT_EQ(Sent(), R"(POST /api/v1/documents/67c8770b-44f1-410a-ab9a-f9b5446f13ee/share Bearer s )"
                      R"({"version_id":"0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee",)"
                      R"("request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","allow_coupon":true})");
    // With an empty request id each call makes up a new one, so two otherwise equal calls differ
    // in their bodies.
    shares.ShareDocument(Document, Version, "s", {}, false, {});
    const QByteArray first = Last.Body;
    shares.ShareDocument(Document, Version, "s", {}, false, {});
    EXPECT_NE(Last.Body, first);
    Answer = {.Body = "null"};
    EXPECT_EQ(Refusal([&] { shares.ShareDocument(Document, Version, "s", {}, false, {}); }).Message(),
              "无效的分享结果");
}

TEST_F(ServiceFixture, SharesTheUsersOwnFiles)
{
    const Shares shares(Frame);
    // The two ids differ, so a request that swapped them would not match.
    const PersonalBaiduShareCommand command{.RequestId = Version, .DocumentId = Document};
    Answer = {.Body = "{}"};
    ExpectRequests({
        {[&] { shares.GetReusablePersonalBaiduShares("s", {command}, {}); },
         R"(POST /api/v1/me/drive/shares/reusable Bearer s {"items":[{"request_id":)"
         R"("0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee","document_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee",)"
         R"("allow_coupon":false}]})"},
        {[&] { shares.CreatePersonalBaiduShare("s", command, {}); },
         R"(POST /api/v1/me/drive/shares Bearer s {"request_id":"0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee",)"
         R"("document_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","allow_coupon":false})"},
        {[&] { shares.PersonalBaiduShareStatus("s", Version, {}); },
         "GET /api/v1/me/drive/shares/0a0b0c0d-44f1-410a-ab9a-f9b5446f13ee Bearer s"},
    });
    // Here a 405 gives an empty list, as it gives no link for a document.
    Answer = {.Status = 405};
    EXPECT_TRUE(shares.GetReusablePersonalBaiduShares("s", {command}, {}).IsEmpty());
    // A creation that answers null is refused, since the caller would otherwise take nothing for a
    // result.
    Answer = {.Body = "null"};
    EXPECT_EQ(Refusal([&] { shares.CreatePersonalBaiduShare("s", command, {}); }).Message(), "无效的分享结果");
}

}
