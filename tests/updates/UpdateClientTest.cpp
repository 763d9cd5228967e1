/*
 * Runs the update client against a fake HTTP client and a real installation in a temporary folder.
 * A test sets Reply, which the fake returns while it notes the requested addresses in Asked.
 * Download then leaves a package in staging, ready for Files.Apply. Refusals are mostly compared
 * by the text the user sees. The last test covers Within, which limits how long a task may run.
 */
#include "updates/client/UpdateClient.h"
#include "tests/base/Failure.h"
#include "tests/base/FakeHttpClient.h"
#include "tests/updates/Refusal.h"
#include "tests/updates/TestInstallation.h"
#include "updates/client/Within.h"

#include <gtest/gtest.h>

namespace Quillmere {

using namespace std::chrono_literals;

namespace {

class UpdateClients : public testing::Test, protected TestInstallation
{
protected:
    QString Download(const Release& release)
    {
        return m_client.Download(release.SignedText(), Root, [this](int percent) { Progress.push_back(percent); }, {});
    }
    QString RefusalOf(const FakeReply& package)
    {
        Reply = package;
        const QString refusal = Refusal([&] { Download(New); });
        EXPECT_TRUE(QDir(Root + "/staging").isEmpty()) << "nothing stays";
        return refusal;
    }

    // The program file adds bulk: one test sends the first 1000 bytes of the package, which must
    // be longer than that.
    const Release New = MakeRelease(2, "", {{"noise", ReadFile("/bin/sleep")}});
    FakeReply Reply;
    QByteArrayList Asked;
    std::vector<int> Progress;
    // Reply is read at the time of each request, so a test can change it between calls.
    UpdateClient m_client{std::make_shared<FakeHttpClient>([this](const HttpRequest& request) {
                              Asked += request.Url;
                              return Reply;
                          }),
                          Deployment::OfBuild()};
};

}

TEST_F(UpdateClients, BringAReleaseFromTheFeedToTheLauncher)
{
    Reply.Body = New.SignedText();
    const UpdateClient::Offer offer = m_client.Check({});
    EXPECT_EQ(offer.Manifest.Version, "1.2");
    EXPECT_EQ(offer.SignedText, New.SignedText());

    Reply.Body = New.Package();
    const QString id = Download(New);
    EXPECT_EQ(Asked, (QByteArrayList{"https://library.tarvane.test/updates/stable/linux-x64/latest.json",
                                     "https://library.tarvane.test/updates/packages/linux-x64-r2.zip"}));
    EXPECT_EQ(Progress.back(), 100);
    EXPECT_TRUE(std::ranges::is_sorted(Progress));
    EXPECT_NE(Download(New), id);
    EXPECT_EQ(Files.Apply(id, SystemClock.Now()).Current, 2);

    // Release 2 is applied but unconfirmed, which bars 3; once confirmed, 2 itself is no longer
    // new. Asked stays empty because both are refused before a request goes out.
    Asked.clear();
    EXPECT_EQ(Refusal([&] { Download(MakeRelease(3)); }), "此更新已处理或当前版本尚未确认。");
    Files.Confirm(Files.Load());
    EXPECT_EQ(Refusal([&] { Download(New); }), "此更新已处理或当前版本尚未确认。");
    EXPECT_TRUE(Asked.isEmpty());
}

TEST_F(UpdateClients, TakeOnlyWhatWasSigned)
{
    const QByteArray& package = New.Package();
    EXPECT_EQ(RefusalOf({.Status = 302}), "更新服务暂时不可用，请稍后重试。");
    EXPECT_EQ(RefusalOf({.Headers = {{"content-length", "1"}}}), "更新包大小不匹配。");
    // One byte too many, one too few, then the right length with a changed last byte, which takes
    // the digest to notice.
    EXPECT_EQ(RefusalOf({.Body = package + 'x'}), "更新下载超过允许大小。");
    EXPECT_EQ(RefusalOf({.Body = package.chopped(1)}), "更新包下载不完整。");
    EXPECT_EQ(RefusalOf({.Body = package.chopped(1) + 'x'}), "更新包校验失败。");
    EXPECT_NE(RefusalOf({.Body = package.first(1000), .End = FakeReply::End::CutOff}), "");

    // One byte over the 256 KiB that a feed may have.
    Reply = {.Body = QByteArray(256 * 1024 + 1, ' ')};
    EXPECT_EQ(Failure([&] { m_client.Check({}); }), ErrorKind::InvalidData);
}

TEST(TimeLimits, EndWhatTakesTooLong)
{
    const auto hang = [](const std::stop_token& stop) { SystemClock.Wait(1h, stop); };
    EXPECT_EQ(Failure([&] { Within(20ms, {}, hang); }), ErrorKind::TimeOut);
    std::stop_source user;
    user.request_stop();
    // The stop was requested beforehand, so the error is Cancelled, long before the hour is over.
    EXPECT_EQ(Failure([&] { Within(1h, user.get_token(), hang); }), ErrorKind::Cancelled);
    EXPECT_EQ(Within(1h, {}, [](const std::stop_token&) { return 3; }), 3);
}

}
