/*
 * Checks which addresses a user's picture may be fetched from and which replies count as a
 * picture. The service's reply, held in Answer, names the address, and a separate fake client then
 * plays the server that holds the picture. Both cases set AvatarDomains in the shared Settings
 * first, since that list decides which hosts are admitted.
 */
#include "core/service/Avatars.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST_F(ServiceFixture, FetchesPicturesOnlyFromTheDrive)
{
    // An entry admits the host itself and the names below it, whatever their case: A.Images.Test
    // passes through images.test, but evildrive.test doesn't pass through drive.test, as no dot
    // precedes the match.
    Settings.AvatarDomains = {"drive.test", "images.test", ""};
    const struct
    {
        const char* Address;
        bool IsAllowed;
    } cases[] = {
        {"https://drive.test/a.png?x=1", true},
        {"https://drive.test:443/a", true},
        {"https://A.Images.Test/a", true},
        {"http://drive.test/a", false},
        {"https://drive.test:8443/a", false},
        {"https://user@drive.test/a", false},
        {"https://evildrive.test/a", false},
        {"https://drive.test.evil/a", false},
        {"https://drive.test\\.evil/a", false},
        {"https://other.test/a", false},
        {"https://other.test/https://drive.test/", false},
        {"", false},
    };
    for (const auto& one : cases)
        EXPECT_EQ(IsAvatarAddress(one.Address, Settings), one.IsAllowed) << one.Address;
}

TEST_F(ServiceFixture, RefusesPicturesThatAreTooLarge)
{
    Settings.AvatarDomains = {"drive.test"};
    FakeReply picture;
    // The handler captures picture by reference, so assigning to picture later changes the next
    // reply.
    const auto pictures = std::make_shared<FakeHttpClient>([&](const HttpRequest& request) {
        EXPECT_EQ(request.Url, "https://drive.test/a");
        EXPECT_TRUE(request.Headers.empty()) << "the session stays with the service";
        return picture;
    });
    const Accounts accounts(Frame);
    const Avatars avatars(accounts, pictures, Settings);
    Answer = {.Body = R"({"avatar_url":"https://drive.test/a"})"};
    const QByteArray largest(Avatars::LongestPicture, 'x');
    picture = {.Body = largest};
    EXPECT_EQ(avatars.AvatarPicture("s", {}), largest);
    picture = {.Body = largest + "x"};
    EXPECT_EQ(Failure([&] { avatars.AvatarPicture("s", {}); }), ErrorKind::InvalidData);
    // A declared length of 2 MiB plus one byte gives no picture, whereas an overlong body without
    // that header throws.
    picture = {.Headers = {{"Content-Length", "2097153"}}};
    EXPECT_FALSE(avatars.AvatarPicture("s", {}));
    // A redirect isn't followed: a request for the second address would fail the check of
    // request.Url above.
    picture = {.Status = 302, .Headers = {{"Location", "https://drive.test/b"}}};
    EXPECT_FALSE(avatars.AvatarPicture("s", {}));
    Answer = {.Body = R"({"avatar_url":null})"};
    EXPECT_FALSE(avatars.AvatarPicture("s", {}));
}

}
