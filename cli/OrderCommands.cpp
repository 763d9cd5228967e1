#include "cli/OrderCommands.h"

#include "base/Files.h"
#include "base/Png.h"
#include "base/Text.h"
#include "cli/CliException.h"
#include "cli/Commands.h"
#include "cli/OutputFile.h"
#include "cli/Program.h"
#include "core/LibraryClient.h"

namespace Quillmere {

namespace {

/// An order as the console shows it: without the payment address, and with the code's file in place of the code.
struct OrderResult
{
    QString Id;
    QString Status;
    QString PackageId;
    QString PackageName;
    int AmountFen = 0;
    int CouponCount = 0;
    int MembershipDays = 0;
    int CouponPrice = 0;
    QString PaymentMethod;
    QString RequestId;
    QString PrecreateStatus;
    bool QrAvailable = false;
    std::optional<double> QrExpiresAt; // seconds since 1970, like the next times
    QString QrPath;
    QString RefundStatus;
    List<CouponRefund> Refunds;
    double CreatedAt = 0;
    std::optional<double> PaidAt;

    RECORD(OrderResult, Id, Status, PackageId, PackageName, AmountFen, CouponCount, MembershipDays, CouponPrice,
           PaymentMethod, RequestId, PrecreateStatus, QrAvailable, QrExpiresAt, QrPath, RefundStatus, Refunds,
           CreatedAt, PaidAt)
};

struct OrderPageResult
{
    List<OrderResult> Items;
    QString NextCursor;

    RECORD(OrderPageResult, Items, NextCursor)
};

struct RefundResult
{
    QString OrderId;
    QUuid RequestId;
    QString Id;
    QString Status;
    int AmountFen = 0;
    int CouponCount = 0;

    RECORD(RefundResult, OrderId, RequestId, Id, Status, AmountFen, CouponCount)
};

OrderResult ToResult(const CouponOrder& order, const QString& qrPath = {})
{
    return {.Id = order.Id,
            .Status = order.Status,
            .PackageId = order.PackageId,
            .PackageName = order.PackageName,
            .AmountFen = order.AmountFen,
            .CouponCount = order.CouponCount,
            .MembershipDays = order.MembershipDays,
            .CouponPrice = order.CouponPrice,
            .PaymentMethod = order.PaymentMethod,
            .RequestId = order.RequestId,
            .PrecreateStatus = order.PrecreateStatus,
            .QrAvailable = !order.QrPngBase64.isEmpty(),
            .QrExpiresAt = order.QrExpiresAt > 0 ? std::optional(order.QrExpiresAt) : std::nullopt,
            .QrPath = qrPath,
            .RefundStatus = order.RefundStatus,
            .Refunds = order.Refunds,
            .CreatedAt = order.CreatedAt,
            .PaidAt = order.PaidAt};
}

/// The order's id in the form in which the service knows it. The user may leave out the hyphens.
QString OrderId(const QString& text)
{
    const std::optional<QUuid> id = ParseGuid(text);
    const qsizetype digits = text.trimmed().remove('-').size();
    if (!id || id->isNull() || digits != 32)
        throw CliException::Usage("订单 ID 无效。请查询现有订单。");
    return id->toString(QUuid::Id128);
}

/// The id with which the user's consent to a purchase or refund can be sent again.
QUuid RequireConfirmation(const Arguments& arguments)
{
    if (!arguments.Has("--yes"))
        throw CliException::Usage("此操作必须使用 --yes 明确确认。");
    return Arguments::ParseGuid(arguments.Require("--request-id"), "--request-id");
}

/// The file for an order's payment code, where the user wants one.
std::unique_ptr<OutputFile> PrepareQr(const Arguments& arguments)
{
    if (!arguments.Has("--qr-out"))
        return nullptr;
    return std::make_unique<OutputFile>(arguments.Options()["--qr-out"]);
}

QByteArray DecodeQr(const CouponOrder& order)
{
    constexpr qsizetype LongestText = 1'048'576;
    const QByteArray image = DecodePng(order.QrPngBase64, LongestText);
    if (image.isEmpty())
        throw CliException("INVALID_PAYMENT_QR", "付款二维码格式无效。可查询原订单。", 5, order.Id);
    return image;
}

void SaveQr(const CouponOrder& order, const OutputFile& file, const std::stop_token& stop)
{
    const QByteArray image = DecodeQr(order);
    ThrowIfCancelled(stop);
    try {
        ReplaceFile(file.TemporaryPath(), image);
        file.Commit();
    } catch (const Exception&) {
        throw CliException("QR_OUTPUT_UNAVAILABLE", "无法保存付款二维码。可查询原订单。", 6, order.Id);
    }
}

/// Writes the order, after its payment code where there are one and a file for it.
void WriteOrder(const Program& program, const CouponOrder& order, const OutputFile* file)
{
    const bool savesQr = file && !order.QrPngBase64.isEmpty();
    if (savesQr)
        SaveQr(order, *file, program.Stop);
    program.Output.Write(ToResult(order, savesQr ? file->FinalPath() : QString()));
}

}

void Buy(Program& program, const Arguments& arguments, CouponOrderCommand command)
{
    command.RequestId = RequireConfirmation(arguments);
    const QString session = program.RequireSession();
    const std::unique_ptr<OutputFile> file = PrepareQr(arguments);
    program.OperationRequestId = command.RequestId;
    WriteOrder(program, program.Client.BuyCoupons(session, command, program.Stop), file.get());
}

void ListOrders(Program& program, const Arguments& arguments)
{
    const QString cursor = arguments.Has("--before") ? OrderId(arguments.Options()["--before"]) : "";
    const CouponOrderPage page = program.Client.CouponOrders(program.RequireSession(), cursor, program.Stop);
    std::vector<OrderResult> items;
    for (const CouponOrder& order : page.Items)
        items.push_back(ToResult(order));
    program.Output.Write(OrderPageResult{std::move(items), page.NextCursor});
}

void OrderStatus(Program& program, const Arguments& arguments)
{
    const QString id = OrderId(arguments.Positionals()[0]);
    const QString session = program.RequireSession();
    const std::unique_ptr<OutputFile> file = PrepareQr(arguments);
    const CouponOrder order = arguments.Has("--refresh") ? program.Client.QueryCouponOrder(session, id, program.Stop)
                                                         : program.Client.GetCouponOrder(session, id, program.Stop);
    WriteOrder(program, order, file.get());
}

void RefundOrder(Program& program, const Arguments& arguments)
{
    const QString id = OrderId(arguments.Positionals()[0]);
    const QString reason = arguments.Require("--reason").trimmed();
    if (reason.size() < 2 || reason.size() > 256)
        throw CliException::Usage("请提供 2 至 256 个字符的退款原因。");
    const QUuid requestId = RequireConfirmation(arguments);
    const QString session = program.RequireSession();
    program.OperationRequestId = requestId;
    const CouponRefund refund = program.Client.RequestCouponRefund(session, id, {requestId, reason}, program.Stop);
    program.Output.Write(RefundResult{id, requestId, refund.Id, refund.Status, refund.AmountFen, refund.CouponCount});
}

}
