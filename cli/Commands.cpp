/*
 * Holds the table of commands and dispatches by it. `FindCommand` picks a row by the first word or
 * two, and `RunCommand` splits the row's option string, has `Arguments` check the remaining words
 * against it and calls the row's function. An option that neither the row nor `Arguments` itself
 * declares is refused before that function runs.
 */
#include "cli/Commands.h"

#include "cli/Arguments.h"
#include "cli/CliException.h"

namespace Quillmere {

namespace {

struct Command
{
    const char* Word;
    const char* Subcommand; // null where the word says all
    // Counts the positionals behind the command's own words, without options.
    int LeastWords;
    int MostWords;
    void (*Run)(Program& program, const Arguments& arguments);
    const char* Options = ""; // those that take a value end in =
};

// The functions index `Positionals()` without a check where the least number here is 1, so
// lowering it would break them. A row without a subcommand matches on its word alone and would
// hide later rows with the same word.
constexpr Command Commands[] = {
    {"search", nullptr, 0, 1, Search, "--industry= --category= --status= --sort= --page= --page-size="},
    {"show", nullptr, 1, 1, Show},
    {"categories", nullptr, 0, 0, Categories},
    {"standards", "updates", 0, 1, StandardUpdates, "--status= --days= --page= --page-size="},

    {"auth", "login", 1, 1, Login, "--password-stdin"},
    {"auth", "whoami", 0, 0, WhoAmI},
    {"auth", "logout", 0, 0, Logout},

    {"download", nullptr, 1, 1, Download, "--version= --out= --quote --allow-coupon"},

    {"wallet", "balance", 0, 0, WalletBalance},
    {"wallet", "ledger", 0, 0, WalletLedger, "--before="},
    {"wallet", "rewards", 0, 0, WalletRewards},
    {"wallet", "packages", 0, 0, WalletPackages},
    {"wallet", "buy", 1, 1, BuyPackage, "--request-id= --expect-amount-fen= --qr-out= --yes"},

    {"membership", "plans", 0, 0, MembershipPlans},
    {"membership", "buy", 1, 1, BuyMembership,
     "--pay= --request-id= --expect-days= --expect-amount-fen= --expect-coupon-price= --qr-out= --yes"},

    {"orders", "list", 0, 0, ListOrders, "--before="},
    {"orders", "status", 1, 1, OrderStatus, "--qr-out= --refresh"},
    {"orders", "refund", 1, 1, RefundOrder, "--request-id= --reason= --yes"},
};

/// Why the words name no command. `subcommands` are those that the first word has.
CliException Complaint(const QStringList& words, const QStringList& subcommands)
{
    if (subcommands.isEmpty())
        return CliException::Usage("无法识别该命令。请运行 tarvane-cli --help。");
    if (words.size() == 1)
        return CliException::Usage("请指定子命令。请运行 tarvane-cli --help。");
    // "auth foo bar" is refused here for its extra word, while "auth foo" goes on to the list of
    // subcommands.
    if (words[0] == "auth")
        Arguments(words.sliced(2), 0, 0); // complains first when there is more
    QString all = subcommands.join("、");
    // Only the last separator changes: "login、whoami、logout" becomes "login、whoami 和 logout".
    if (subcommands.size() > 1)
        all.replace(all.lastIndexOf("、"), 1, " 和 ");
    return CliException::Usage(words[0] + " 支持 " + all + " 子命令。");
}

// Needs at least one word.
const Command& FindCommand(const QStringList& words)
{
    QStringList subcommands;
    for (const Command& command : Commands) {
        if (words[0] != command.Word)
            continue;
        // A missing second word reads as a null string, which equals no subcommand, so "wallet"
        // alone collects all of its subcommands for the complaint.
        if (!command.Subcommand || words.value(1) == command.Subcommand)
            return command;
        subcommands += command.Subcommand;
    }
    throw Complaint(words, subcommands);
}

}

void RunCommand(Program& program, const QStringList& words)
{
    const Command& command = FindCommand(words);
    QStringList valueOptions, flags;
    // "--page=" becomes the value option "--page", and "--yes" stays a flag. An empty string
    // yields one empty flag, which matches nothing because an empty word counts as a positional.
    for (const QString& option : QString(command.Options).split(' ')) {
        if (option.endsWith('='))
            valueOptions += option.chopped(1);
        else
            flags += option;
    }
    const Arguments arguments(words.sliced(command.Subcommand ? 2 : 1), command.LeastWords, command.MostWords,
                              valueOptions, flags);
    command.Run(program, arguments);
}

}
