/*
 * Checks what Account tells its listeners, how long a session that was handed out stays usable,
 * which refusals end it, and when the wishes of a signed-out user are granted. The tests rest on
 * one distinction: a refused token leaves the user known but without a token, while a sign-out or
 * another user ends everything that belonged to the first. Only the latter raises Left and stops
 * the token from Stop().
 */
#include "desktop/shell/Account.h"

#include "core/service/LibraryException.h"

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

std::exception_ptr Error(const char* code)
{
    return std::make_exception_ptr(LibraryException(code, ""));
}

}

TEST(Account, TellsTheSameUserFromAnother)
{
    const struct
    {
        const char* What;
        std::function<void(Account&)> Do;
        QStringList Told;
        // Whether the stop token taken before the action is stopped by it. In Told, "left:  " has
        // neither user nor token, so both are gone by the time Left is raised.
        bool IsStopped;
    } cases[] = {
        {"a new token", [](Account& account) { account.SignIn("t2", {.Id = "a"}); }, {"changed: a t2"}, false},
        {"an expired session",
         [](Account& account) { account.EndIfRefused(Error("HTTP_401"), "t1"); },
         {"changed: a "},
         false},
        {"the same user after an expired session",
         [](Account& account) {
             account.EndIfRefused(Error("HTTP_401"), "t1");
             account.SignIn("t2", {.Id = "a"});
         },
         {"changed: a ", "changed: a t2"},
         false},
        {"another user",
         [](Account& account) { account.SignIn("t2", {.Id = "b"}); },
         {"left:  ", "changed: b t2"},
         true},
        {"another user after an expired session",
         [](Account& account) {
             account.EndIfRefused(Error("HTTP_401"), "t1");
             account.SignIn("t2", {.Id = "b"});
         },
         {"changed: a ", "left:  ", "changed: b t2"},
         true},
        {"a sign-out",
         [](Account& account) {
             account.SignOut();
             // The second sign-out has nothing to end and tells nothing.
             account.SignOut();
         },
         {"left:  ", "changed:  "},
         true},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.What);
        Account account;
        QStringList told;
        const auto tell = [&](const char* event) {
            told += QString("%1: %2 %3").arg(event, account.User().value_or(AccountUser()).Id, account.Token());
        };
        // Signs in before the listeners are added, so Told starts with the action itself.
        account.SignIn("t1", {.Id = "a"});
        account.Left += [&] { tell("left"); };
        // Stands before the recording listener on purpose: one that throws must not keep the next
        // from being told.
        account.Changed += [](auto...) { throw std::runtime_error("one area fails"); };
        account.Changed += [&] { tell("changed"); };
        const std::stop_token sameAccount = account.Stop();
        one.Do(account);
        EXPECT_EQ(told, one.Told);
        EXPECT_EQ(sameAccount.stop_requested(), one.IsStopped);
        // After a stop, Stop() has to give a fresh token, or new work would end at once.
        EXPECT_FALSE(account.Stop().stop_requested());
    }
}

TEST(Account, GivesLongCallsTheirUsersTokenOfTheMoment)
{
    Account account;
    account.SignIn("t1", {.Id = "a"});
    const UserSession session = account.Session();
    const CurrentSession asked = session;
    EXPECT_EQ(asked(), "t1");
    account.SignIn("t2", {.Id = "a"}); // with a new password; what was sent before is refused now
    // Last() is still "t1", the token handed out by asked(). Its refusal is accepted but leaves
    // "t2" alone.
    EXPECT_TRUE(account.EndIfRefused(Error("UNAUTHORIZED"), session.Last()));
    EXPECT_EQ(asked(), "t2");
    // The asked() above has made "t2" the last one, for the copy shares this with session. The
    // same call therefore ends the session now.
    EXPECT_TRUE(account.EndIfRefused(Error("UNAUTHORIZED"), session.Last()));
    EXPECT_EQ(asked(), "");
    account.SignIn("t3", {.Id = "a"});
    EXPECT_EQ(asked(), "t3");
    account.SignIn("t4", {.Id = "b"});
    EXPECT_EQ(asked(), "");
    // An expired session resumes when its user returns, but not once another user has been in
    // between.
    account.SignIn("t5", {.Id = "a"});
    EXPECT_EQ(asked(), "") << "what belonged to the user has ended";
}

TEST(Account, EndsOnlyWithTheRefusalOfItsOwnSession)
{
    Account account;
    account.SignIn("new", {.Id = "a"});
    // True only says that the refusal was about a session. The token is an old one, so the user
    // remains signed in.
    EXPECT_TRUE(account.EndIfRefused(Error("HTTP_401"), "old"));
    EXPECT_FALSE(account.EndIfRefused(Error("BAIDU_REAUTH_REQUIRED"), "new"));
    EXPECT_TRUE(account.IsSignedIn());
    EXPECT_TRUE(account.EndIfRefused(Error("SESSION_EXPIRED"), "new"));
    EXPECT_FALSE(account.IsSignedIn());
}

TEST(Account, GrantsWishesOnceAfterSigningIn)
{
    Account account;
    QStringList done;
    int asked = 0;
    account.SignInWanted += [&] { asked++; };
    account.AskToSignIn(Account::Wish::Download, [&] { done += "download"; });
    account.AskToSignIn(Account::Wish::Favorite, [&] { done += "favourite"; });
    account.SignIn("t", {.Id = "a"});
    account.GrantWishes();
    account.GrantWishes();
    // Favourites come before downloads, whatever the order of asking, and the second GrantWishes
    // finds nothing left.
    EXPECT_EQ(done, QStringList({"favourite", "download"}));
    account.SignOut();
    account.AskToSignIn(Account::Wish::Download, [&] { done += "late"; });
    // Granting without a user drops the wish, so the later sign-in doesn't bring it back.
    account.GrantWishes(); // the window was closed without a sign-in
    account.SignIn("t", {.Id = "a"});
    account.GrantWishes();
    EXPECT_EQ(done.size(), 2);
    EXPECT_EQ(asked, 3);

    account.Expire({.Id = "a"});
    const QUuid first = QUuid::createUuid(), second = QUuid::createUuid();
    // Three requests about two ids leave two wishes, which takes done from 2 to 4.
    for (const QUuid& about : {first, second, first})
        account.AskToSignIn(Account::Wish::Favorite, [&] { done += "another"; }, about);
    account.SignIn("t", {.Id = "a"});
    account.GrantWishes();
    EXPECT_EQ(done.size(), 4);
    account.Expire({.Id = "a"});
    account.AskToSignIn(Account::Wish::Download, [&] { done += "at another's expense"; });
    // The wish was made while "a" had expired and must not be carried out for "b".
    account.SignIn("t", {.Id = "b"});
    account.GrantWishes();
    EXPECT_EQ(done.size(), 4);
}

}
