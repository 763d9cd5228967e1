#include "desktop/shell/Account.h"

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

std::exception_ptr Error(const char* code)
{
    return std::make_exception_ptr(LibraryException(code, ""));
}

}

TEST(Account, TellsAllAreasOfAChangeInTheirOrder)
{
    Account account;
    QStringList told;
    account.Changing += [&](const Account::Change&) { told += "stop " + account.Token(); };
    account.Changing += [](const Account::Change&) { throw std::runtime_error("one area fails"); };
    account.Changed += [&](const Account::Change& change) {
        told +=
            account.Token() + (change.IsOtherUser ? " other user" : "") + (change.IsOtherToken ? " other token" : "");
    };
    account.Cleared += [&] { told += "cleared"; };
    account.SignIn("t1", {.Id = "a"});
    const std::stop_token first = account.Stop();
    account.SignIn("t2", {.Id = "a"});
    EXPECT_TRUE(first.stop_requested());
    account.SignIn("t3", {.Id = "b"});
    account.SignOut();
    account.SignOut();
    EXPECT_EQ(told, QStringList({"stop ", "t1", "stop t1", "t2 other token", "stop t2", "t3 other user other token",
                                 "stop t3", "cleared"}));
}

TEST(Account, EndsOnlyWithTheRefusalOfItsOwnSession)
{
    Account account;
    account.SignIn("new", {.Id = "a"});
    EXPECT_TRUE(account.EndIfRefused(Error("HTTP_401"), "old"));
    EXPECT_FALSE(account.EndIfRefused(Error("BAIDU_REAUTH_REQUIRED"), "new"));
    EXPECT_TRUE(account.IsSignedIn());
    EXPECT_TRUE(account.EndIfRefused(Error("UNAUTHORIZED"), "new"));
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
    EXPECT_EQ(done, QStringList({"favourite", "download"}));
    account.SignOut();
    account.AskToSignIn(Account::Wish::Download, [&] { done += "late"; });
    account.GrantWishes(); // the window was closed without a sign-in
    account.SignIn("t", {.Id = "a"});
    account.GrantWishes();
    EXPECT_EQ(done.size(), 2);
    EXPECT_EQ(asked, 3);
}

}
