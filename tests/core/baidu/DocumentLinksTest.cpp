/*
 * Shares catalogue files through a client connected to the sample service and counts the coupons
 * that this costs. Share looks for a link first; without one it gets a pending command, has it
 * quoted and makes the link under that command's request id. The commands lie in a folder common
 * to all calls of a test, so the tests can lose answers, move the clock or run several programs
 * and still expect one coupon for each link.
 */
#include "base/Text.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

#include <random>
#include <thread>

namespace Quillmere {

using namespace std::chrono_literals;

/// Every link costs a coupon.
class DocumentLinksTest : public testing::Test
{
protected:
    LinkedFile File(size_t position) const
    {
        const DocumentDetail& document = Service->Catalogue().Documents()[position];
        return {document.Id, document.Versions[0].Id};
    }
    /// Shares a file as a user who agrees to pay.
    DocumentShare Share(const LinkedFile& file) const
    {
        // Nothing stays in this object's memory from an earlier call; what it knows of an open
        // request has to come from Folder.
        const PendingCommands commands(Folder.path(), Time); // a program of its own
        const auto found = Client.FindDocumentLink(commands, "a", file, "s", {});
        if (const auto* link = std::get_if<DocumentShare>(&found))
            return *link;
        const auto& command = std::get<PendingCommand>(found);
        // The quote and the permission to spend must name the same request, since
        // AllowsCouponForOnly compares the id with the quoted ones.
        const QString id = GuidText(command.RequestId);
        const CouponQuote quote =
            Client.QuoteCoupons("s", {.ServiceType = "share", .Units = 1, .RequestIds = {id}}, {});
        return Client.MakeDocumentLink(commands, command, file, "s", quote.AllowsCouponForOnly(id), {});
    }
    // The wallet starts with 12 coupons, and FreeLinks = 0 leaves no link free of charge.
    int Spent() const { return 12 - Client.Coupons("s", {}).Balance; }

    // Stands before Service and Client because their initialisers use it, and members are built in
    // the order of declaration.
    TestClock Time;
    const QTemporaryDir Folder;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(
        Deployment::OfBuild(), SampleOptions{.Drives = {.FreeLinks = 0}, .Session = "s"}, Time);
    const LibraryClient Client{Service->ConnectAll(), Deployment::OfBuild(), Time};
};

TEST_F(DocumentLinksTest, CostOneCouponHoweverManyAnswersAreLost)
{
    // The fixed seed gives the same series of faults in each run.
    std::minstd_rand chance(7);
    for (size_t document = 2; document < 12; document++) {
        for (int attempt = 0; attempt < 10; attempt++) {
            Fault fault{.Path = "/share", .After = chance() % 2 ? std::optional(Fault::NoAnswer) : std::nullopt};
            if (chance() % 2)
                fault.Path = "quote";
            Service->FailNext(fault);
            // The outcome is ignored on purpose: what counts is the link and the balance after the
            // ten attempts.
            Failure([&] { Share(File(document)); });
        }
        const DocumentShare link = Share(File(document));
        EXPECT_EQ(Share(File(document)), link);
        // Document 2 brings the total to 1 and document 11 to 10, which the 12 coupons cover.
        EXPECT_EQ(Spent(), int(document) - 1);
    }
}

TEST_F(DocumentLinksTest, AreAskedForAgainWhileTheServiceIsUncertain)
{
    const auto refusal = [&] { return ServiceFixture::Refusal([&] { Share(File(40)); }).Code; };
    for (int i = 0; i < 3; i++)
        EXPECT_EQ(refusal(), "SHARE_UNCERTAIN");
    // The clock stands still during the three refusals; the fourth attempt, 30 seconds later,
    // completes the same request, hence one coupon.
    Time.Time = Time.Time + 30s;
    EXPECT_EQ(refusal(), "none");
    EXPECT_EQ(Spent(), 1);
}

TEST_F(DocumentLinksTest, AreMadeAnewOnceTheServiceSaysThatTheyHaveExpired)
{
    const auto refusal = [&] { return ServiceFixture::Refusal([&] { Share(File(40)); }).Code; };
    EXPECT_EQ(refusal(), "SHARE_UNCERTAIN");
    Time.Time = Time.Time + 24h * 8;
    // This refusal ends the old request. The next call starts a new one, which is uncertain again
    // and costs a second coupon.
    EXPECT_EQ(refusal(), "SHARE_EXPIRED");
    EXPECT_EQ(refusal(), "SHARE_UNCERTAIN") << "that is another one";
    EXPECT_EQ(Spent(), 2);
}

TEST_F(DocumentLinksTest, OfTwoProgramsOnlyOneAsks)
{
    for (size_t document = 2; document < 12; document++) {
        {
            // The inner block ends before the coupons are counted, because a jthread joins when it
            // is destroyed. Until then the threads also use document by reference.
            std::vector<std::jthread> programs;
            for (int i = 0; i < 3; i++)
                programs.emplace_back([&] { ServiceFixture::Refusal([&] { Share(File(document)); }); });
        }
        EXPECT_EQ(Spent(), int(document) - 1);
    }
}

TEST_F(DocumentLinksTest, LeadOnlyToTheDrive)
{
    // Puts the given values into a well-formed answer with status 200, so that a refusal comes
    // from the values and not from a failed call.
    const auto refusal = [&](const QByteArray& url, const QByteArray& code, const QByteArray& day) {
        Service->FailNext({.What = Fault::Kind::Reply,
                           .Path = "/share",
                           .Status = 200,
                           .Json = R"({"share":{"share_url":")" + url + R"(","extraction_code":")" + code +
                                   R"(","expires_at":"2026-01-)" + day + R"(T00:00:00Z"}})"});
        return ServiceFixture::Refusal([&] { Share(File(2)); }).Code;
    };
    const QByteArray host = Deployment::OfBuild().BaiduShareHost.toLatin1(), good = "https://" + host + "/s/1a";
    EXPECT_EQ(refusal(good, "a1b2", "02"), "none");
    EXPECT_EQ(refusal(good + "?pwd=a1b2#list/path=%2F", "a1b2", "02"), "none");
    for (const QByteArray& url :
         {"http://" + host + "/s/1a", "https://" + host + ":444/s/1a", "https://x@" + host + "/s/1a",
          QByteArray("https://evil.test/s/1a"), "https://evil.test#@" + host + "/s/1a", good + "#a\\nb"})
        EXPECT_EQ(refusal(url, "a1b2", "02"), "INVALID_RESPONSE") << url.data();
    // A code has four characters and no capitals. The last one ends in a line break, which a
    // pattern closed with $ would let through.
    for (const char* code : {"A1b2", "a1b", "a1b2c", "a1b2\\n"})
        EXPECT_EQ(refusal(good, code, "02"), "INVALID_RESPONSE") << code;
    // The end on January 1 is refused, although the same link passes above with January 2.
    EXPECT_EQ(refusal(good, "a1b2", "01"), "INVALID_RESPONSE");
}

}
