#include "cli/CliException.h"
#include "cli/Commands.h"
#include "cli/OrderCommands.h"
#include "cli/Program.h"
#include "core/LibraryClient.h"
#include "core/commerce/ProductRecords.h"
#include "core/commerce/WalletRecords.h"

#include <algorithm>
#include <limits>

namespace Quillmere {

namespace {

/// Returns the id when it can be one of the service's.
QString ProductId(const QString& text, qsizetype longest)
{
    const auto isAllowed = [](QChar c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_';
    };
    if (text.isEmpty() || text.size() > longest || !std::ranges::all_of(text, isAllowed))
        throw CliException::Usage("套餐或会员方案 ID 无效。请查询当前商品目录。");
    return text;
}

int RequireExpected(const Arguments& arguments, const char* option)
{
    return arguments.RequireInteger(option, 1, std::numeric_limits<int>::max());
}

}

void WalletBalance(Program& program, const Arguments&)
{
    program.Output.Write(program.Client.Coupons(program.RequireSession(), program.Stop));
}

void WalletLedger(Program& program, const Arguments& arguments)
{
    const QString session = program.RequireSession();
    program.Output.Write(program.Client.CouponLedger(session, arguments.Long("--before").value_or(0), program.Stop));
}

void WalletRewards(Program& program, const Arguments&)
{
    program.Output.Write(program.Client.CouponRewards(program.RequireSession(), program.Stop));
}

void WalletPackages(Program& program, const Arguments&)
{
    program.Output.Write(program.Client.CouponPackages(program.Stop));
}

void BuyPackage(Program& program, const Arguments& arguments)
{
    CouponOrderCommand command{.PackageId = ProductId(arguments.Positionals()[0], 32), .PaymentMethod = "alipay"};
    command.ExpectedAmountFen = RequireExpected(arguments, "--expect-amount-fen");
    Buy(program, arguments, command);
}

void MembershipPlans(Program& program, const Arguments&)
{
    program.Output.Write(program.Client.MembershipPlans({}, program.Stop));
}

void BuyMembership(Program& program, const Arguments& arguments)
{
    CouponOrderCommand command{.PackageId = MembershipProductId(ProductId(arguments.Positionals()[0], 21)),
                               .PaymentMethod = arguments.Require("--pay")};
    command.ExpectedMembershipDays = RequireExpected(arguments, "--expect-days");
    const bool hasMoneyOptions = arguments.Has("--expect-amount-fen") || arguments.Has("--qr-out");
    if (command.PaymentMethod == "coupon" && !hasMoneyOptions)
        command.ExpectedCouponPrice = RequireExpected(arguments, "--expect-coupon-price");
    else if (command.PaymentMethod == "alipay" && !arguments.Has("--expect-coupon-price"))
        command.ExpectedAmountFen = RequireExpected(arguments, "--expect-amount-fen");
    else
        throw CliException::Usage("支付宝使用 --expect-amount-fen。用券使用 --expect-coupon-price 且无需付款二维码。");
    Buy(program, arguments, command);
}

}
