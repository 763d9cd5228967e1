/*
 * Checks the commands that handle money. Some tests run against the sample service, where
 * repeating a request id must lead back to the same purchase or refund. The others use a fixed
 * fake answer, either to compare the exact request that a command sends or to show that a wrong
 * argument, an unusable path or a missing session stops it before any request. A payment code that
 * can't be used must still name its order.
 */
#include "base/Files.h"
#include "tests/cli/CliFixture.h"

#include <QDir>

namespace Quillmere {

namespace {

// In capitals here, while the requests and answers below must have it in small letters.
const QString RequestId = "67C8770B-44F1-410A-AB9A-F9B5446F13EE";
const QString Confirmed = " --yes --request-id " + RequestId;

}

TEST_F(CliOnSampleService, BuysOnceHoweverOftenItIsAsked)
{
    const QString buy = "wallet buy trial --expect-amount-fen 1000" + Confirmed;
    const QString image = Home.filePath("qr.png");
    EXPECT_EQ(Run(buy + " --qr-out " + image), 0);
    EXPECT_TRUE(ReadFile(image).startsWith("\x89PNG"));
    EXPECT_TRUE(Output.contains(R"("qr_available":true)"));
    EXPECT_TRUE(Output.contains(R"("qr_path":")" + image.toUtf8()));
    EXPECT_FALSE(Output.contains("qr_png"));
    // The id is a UUID with hyphens, so 36 characters, after the 7 characters of `{"id":"`.
    const QByteArray id = Output.sliced(7, 36);

    // The same request id again, now without a file for the code: it must find the first order,
    // not make a second.
    EXPECT_EQ(Run(buy), 0);
    EXPECT_EQ(Output.sliced(7, 36), id);
    EXPECT_EQ(Run("orders list"), 0);
    EXPECT_EQ(Output.count(R"("package_id":"trial")"), 1);

    EXPECT_EQ(Run("orders status " + id), 0);
    EXPECT_TRUE(Output.contains(R"("status":"pending")"));
    Run("orders status --refresh " + id);
    // The same order id without hyphens and in capitals must be understood too. The status is
    // looked at only after this second refresh.
    Run("orders status --refresh " + QString(id).remove('-').toUpper());
    EXPECT_TRUE(Output.contains(R"("status":"paid")"));

    // ␣ becomes a space inside one argument, where a plain space would begin the next one.
    const QString refund = "orders refund " + id + " --reason ␣买␣错␣" + Confirmed;
    // The two ids are written differently: the order id without hyphens, the request id with them.
    const QByteArray expected = QByteArray(R"({"order_id":")") + QByteArray(id).replace("-", "") +
                                R"(","request_id":")" + RequestId.toLower().toLatin1();
    // The second round repeats the refund with the same request id and must succeed with the same
    // ids, not be refused as already done.
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Run(refund), 0);
        EXPECT_TRUE(Output.startsWith(expected)) << Output.constData();
    }
}

TEST_F(CliOnSampleService, NamesThePurchaseWhenItsOutcomeIsOpen)
{
    Service->FailNext({.Path = "coupon-orders", .After = 0});
    const QString buy = "membership buy monthly --pay coupon --expect-days 30 --expect-coupon-price 12" + Confirmed;
    EXPECT_EQ(Run(buy), 5);
    EXPECT_EQ(Error().Code, "NETWORK_ERROR");
    // The error must carry the request id, because repeating the command with it is how the user
    // finishes the purchase without paying again.
    EXPECT_EQ(Error().OperationRequestId, QUuid(RequestId));
    EXPECT_EQ(Run(buy), 0);
    Run("wallet balance");
    EXPECT_TRUE(Output.startsWith(R"({"balance":0,)")) << "paid once";
}

TEST_F(CliFixture, SendsWhatTheUserExpects)
{
    Session.Save("s");
    // An empty object is enough of an answer for each command here, so only the request matters.
    Answer = {.Body = "{}"};
    const QString order = "67C8770B44F1410AAB9AF9B5446F13EE";
    // The catalogues of packages and plans are asked for without the session, though one is saved.
    // The ledger starts at 0, and 5000000000 doesn't fit into 32 bits, so the position must be
    // read as a wider number. Order ids lose their hyphens on the way, request ids keep them, a
    // plan `m` is bought as `membership:m`, and the refund's reason loses its outer spaces.
    const std::pair<QString, QByteArray> cases[] = {
        {"wallet balance", "GET /api/v1/me/coupons Bearer s"},
        {"wallet ledger", "GET /api/v1/me/coupons/ledger?before=0 Bearer s"},
        {"wallet ledger --before 5000000000", "GET /api/v1/me/coupons/ledger?before=5000000000 Bearer s"},
        {"wallet rewards", "GET /api/v1/me/coupons/rewards Bearer s"},
        {"wallet packages", "GET /api/v1/coupon-packages"},
        {"membership plans", "GET /api/v1/membership-plans"},
        {"orders list", "GET /api/v1/me/coupon-orders?before= Bearer s"},
        {"orders list --before " + order,
         "GET /api/v1/me/coupon-orders?before=67c8770b44f1410aab9af9b5446f13ee Bearer s"},
        {"membership buy m --pay alipay --expect-days 30 --expect-amount-fen 1200" + Confirmed,
         R"(POST /api/v1/me/coupon-orders Bearer s {"package_id":"membership:m",)"
         R"("request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","payment_method":"alipay",)"
         R"("expected_membership_days":30,"expected_amount_fen":1200})"},
        {"membership buy m --pay coupon --expect-days 30 --expect-coupon-price 12" + Confirmed,
         R"(POST /api/v1/me/coupon-orders Bearer s {"package_id":"membership:m",)"
         R"("request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","payment_method":"coupon",)"
         R"("expected_coupon_price":12,"expected_membership_days":30})"},
        {"orders refund " + order + " --reason ␣no␣use␣" + Confirmed,
         R"(POST /api/v1/me/coupon-orders/67c8770b44f1410aab9af9b5446f13ee/refund Bearer s )"
         R"({"request_id":"67c8770b-44f1-410a-ab9a-f9b5446f13ee","reason":"no use"})"},
    };
    for (const auto& [line, request] : cases) {
        EXPECT_EQ(Run(line), 0) << line.toStdString();
        EXPECT_EQ(Sent().toStdString(), request.toStdString());
    }
}

TEST_F(CliFixture, SpendsNothingBeforeEveryArgumentIsRight)
{
    Session.Save("s");
    const QString money = "--expect-amount-fen 1", order = "67c8770b44f1410aab9af9b5446f13ee";
    const QString badId = "套餐或会员方案 ID 无效。请查询当前商品目录。";
    const QString mixed = "支付宝使用 --expect-amount-fen。用券使用 --expect-coupon-price 且无需付款二维码。";
    // The message also shows which check comes first. An id of 32 characters passes, as the
    // complaint is then about the amount, and 33 are refused; for a plan 22 are too many already,
    // since `membership:` adds 11. A reason is measured without its outer spaces, so ␣x␣ counts as
    // 1, and 256 characters pass, as only --yes is missing then. A request id needs its hyphens;
    // an order id may lack them, but must have no braces and not be all zeros.
    const std::pair<QString, QString> cases[] = {
        {"wallet Balance", "wallet 支持 balance、ledger、rewards、packages 和 buy 子命令。"},
        {"wallet ledger --before -1", "--before 需要非负整数。"},
        {"membership x", "membership 支持 plans 和 buy 子命令。"},
        {"orders x", "orders 支持 list、status 和 refund 子命令。"},

        {"wallet buy a.b " + money, badId},
        {"wallet buy " + QString(33, 'a'), badId},
        {"wallet buy " + QString(32, 'a') + " --yes", "请提供 --expect-amount-fen。"},
        {"wallet buy a --expect-amount-fen 0", "--expect-amount-fen 需要 1 至 2147483647 之间的整数。"},
        {"wallet buy a " + money, "此操作必须使用 --yes 明确确认。"},
        {"wallet buy a --yes " + money, "请提供 --request-id。"},
        {"wallet buy a --yes --request-id " + order + " " + money, "--request-id 需要有效的 UUID。"},

        {"membership buy " + QString(22, 'a'), badId},
        {"membership buy a", "请提供 --pay。"},
        {"membership buy a --pay x", "请提供 --expect-days。"},
        {"membership buy a --pay Alipay --expect-days 1 " + money, mixed},
        {"membership buy a --pay coupon --expect-days 1 " + money, mixed},
        {"membership buy a --pay coupon --expect-days 1 --qr-out x", mixed},
        {"membership buy a --pay alipay --expect-days 1 --expect-coupon-price 1", mixed},
        {"membership buy a --pay coupon --expect-days 1", "请提供 --expect-coupon-price。"},
        {"membership buy a --pay alipay --expect-days 1", "请提供 --expect-amount-fen。"},

        {"orders list --before 1", "订单 ID 无效。请查询现有订单。"},
        {"orders status {67c8770b-44f1-410a-ab9a-f9b5446f13ee}", "订单 ID 无效。请查询现有订单。"},
        {"orders status " + QString(32, '0'), "订单 ID 无效。请查询现有订单。"},
        {"orders refund " + order, "请提供 --reason。"},
        {"orders refund " + order + " --reason ␣x␣", "请提供 2 至 256 个字符的退款原因。"},
        {"orders refund " + order + " --reason " + QString(257, 'x'), "请提供 2 至 256 个字符的退款原因。"},
        {"orders refund " + order + " --reason " + QString(256, 'x'), "此操作必须使用 --yes 明确确认。"},
    };
    for (const auto& [line, message] : cases) {
        EXPECT_EQ(Run(line), 2) << line.toStdString();
        EXPECT_EQ(Error().Message, message) << line.toStdString();
    }
    // All arguments are right, but the path of the code is an existing folder. That must be found
    // out before the purchase, or the user would have an order and no code to pay it with.
    EXPECT_EQ(Run("wallet buy a " + money + Confirmed + " --qr-out " + Home.path()), 6);
    EXPECT_EQ(RequestCount, 0);

    Session.ClearIfCurrent("s");
    // Without a session the exit code is 3 even with a wrong argument, so the session is looked at
    // before `--before` is.
    EXPECT_EQ(Run("wallet ledger --before x"), 3);
    EXPECT_EQ(Run("wallet buy a " + money + Confirmed), 3);
    EXPECT_EQ(RequestCount, 0);
}

TEST_F(CliFixture, NamesTheOrderWhosePaymentCodeIsUnusable)
{
    Session.Save("s");
    const QDir folder(Home.path());
    // Listed after the session is saved, so that the session's own files don't count as a
    // difference at the end.
    const QStringList before = folder.entryList(QDir::AllEntries | QDir::Hidden);
    const QString path = folder.filePath("qr.png");
    const QByteArray png = "\x89PNG\r\n\x1a\n";
    // No base64 at all, a PNG signature followed by characters outside base64, data without a PNG
    // signature, and a signature with a million bytes after it, which is too large. The second
    // fails only if decoding is strict.
    for (const QByteArray& code : {QByteArray("%%%"), png.toBase64() + "%%%%", QByteArray("/9j/4AAQ"),
                                   (png + QByteArray(1'000'000, 'x')).toBase64()}) {
        Answer = {.Body = R"({"id":"o1","qr_png_base64":")" + code + R"("})"};
        EXPECT_EQ(Run("orders status 67c8770b44f1410aab9af9b5446f13ee --qr-out " + path), 5);
        EXPECT_EQ(Error().Code, "INVALID_PAYMENT_QR");
        EXPECT_EQ(Error().OrderId, "o1");
    }
    // An order without a code is no error: the members are there, but say that there is none.
    Answer = {.Body = R"({"id":"o1"})"};
    EXPECT_EQ(Run("orders status 67c8770b44f1410aab9af9b5446f13ee --qr-out " + path), 0);
    EXPECT_TRUE(Output.contains(R"("qr_available":false,"qr_expires_at":null,"qr_path":null)"));
    // Hidden entries are compared too, so neither an image nor a temporary file may stay behind.
    EXPECT_EQ(folder.entryList(QDir::AllEntries | QDir::Hidden), before);
}

}
