#pragma once

#include <QStringList>

namespace Quillmere {

class Arguments;
class Program;

/// Finds the command by its first words, reads its arguments as it declares them, and runs it.
void RunCommand(Program& program, const QStringList& words);

// The commands. Each checks its arguments before it sends anything, and writes its answer to the program's output.

void Search(Program& program, const Arguments& arguments);
void Show(Program& program, const Arguments& arguments);
void Categories(Program& program, const Arguments& arguments);
void StandardUpdates(Program& program, const Arguments& arguments);

void Login(Program& program, const Arguments& arguments);
void WhoAmI(Program& program, const Arguments& arguments);
void Logout(Program& program, const Arguments& arguments);

void Download(Program& program, const Arguments& arguments);

void WalletBalance(Program& program, const Arguments& arguments);
void WalletLedger(Program& program, const Arguments& arguments);
void WalletRewards(Program& program, const Arguments& arguments);
void WalletPackages(Program& program, const Arguments& arguments);
void BuyPackage(Program& program, const Arguments& arguments);
void MembershipPlans(Program& program, const Arguments& arguments);
void BuyMembership(Program& program, const Arguments& arguments);

void ListOrders(Program& program, const Arguments& arguments);
void OrderStatus(Program& program, const Arguments& arguments);
void RefundOrder(Program& program, const Arguments& arguments);

}
