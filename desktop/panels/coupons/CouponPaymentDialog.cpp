/*
 * Shows one order in a modal window and returns it as last read when the window closes. The
 * payment code is decoded on a worker before the window exists. After that, Run ticks, Query
 * replaces the bill, and Render redraws everything from the bill, the clock and two flags. The
 * code area and the state panel take turns: exactly one of them is visible after a Render.
 */
#include "desktop/panels/coupons/CouponPaymentDialog.h"

#include "base/Png.h"
#include "desktop/panels/AccountVisuals.h"
#include "desktop/panels/DialogFrame.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

constexpr int CodeSide = 184, LongestCodeSide = 2048;
constexpr qsizetype LongestCode = 199'999; // characters

TextBlock* Centered(int size, const QColor& color, int weight = 400)
{
    return new TextBlock(
        {}, {.H = Center, .FontSize = size, .Weight = weight, .Foreground = color, .Wrap = true, .TextAlign = Center});
}

// For 30 days with 5 coupons this gives "会员时长 30 天 · 赠 5 张券"; without days, only the coupons are
// named.
QString Contents(const CouponOrder& order)
{
    const QString coupons = QString::number(order.CouponCount) + " 张";
    if (order.MembershipDays < 1)
        return coupons + "Tarvane券";
    const QString membership = "会员时长 " + QString::number(order.MembershipDays) + " 天";
    return order.CouponCount < 1 ? membership : membership + " · 赠 " + coupons + "券";
}

struct StateLook
{
    QColor Text;
    QColor Background;
};

// Waiting falls under the default too, but the state panel is hidden in that phase.
StateLook LookOf(CouponPaymentPhase phase)
{
    switch (phase) {
    case CouponPaymentPhase::Paid: return {Colors::Success, Colors::SuccessBack};
    case CouponPaymentPhase::Closed: return {Colors::Secondary, Colors::Panel};
    default: return {Colors::Warning, Colors::WarningBack};
    }
}

}

Task<CouponOrder> CouponPaymentDialog::Show(Window* owner, const CouponService& service, CouponOrder order)
{
    // The order is copied into this task, so it outlasts the caller's own while the worker runs.
    const Bill bill = co_await OnWorker(owner, &MakeBill, order);
    auto* cashier = new CouponPaymentDialog(owner, service, bill);
    cashier->Closed += [&] { order = cashier->m_bill.Order; }; // it may be gone before this task goes on
    co_await cashier->ShowModal();
    co_return order;
}

/// Makes a picture of the order's payment code. For a worker: pictures can be large.
CouponPaymentDialog::Bill CouponPaymentDialog::MakeBill(const CouponOrder& order)
{
    const QImage code = ReadPicture(DecodePng(order.QrPngBase64, LongestCode), LongestCodeSide);
    // Four times the shown side, 736 pixels: a code 1000 wide is scaled down to 736, one of 300
    // stays as it is. A null picture has width 0, passes through unscaled, and later counts as
    // having no code.
    constexpr int sharpest = CodeSide * 4;
    return {order, code.width() > sharpest ? code.scaledToWidth(sharpest, Qt::SmoothTransformation) : code};
}

// Members are initialized in the order of their declaration in the class, not of this list. The
// bill must stay declared before the code's image, and the texts, image and icon before the area
// and panel that are built from them.
CouponPaymentDialog::CouponPaymentDialog(Window* owner, const CouponService& service, Bill bill)
    : Window({.Title = "Tarvane收银台", .Size = {420, 520}, .MinSize = {360, 400}, .Owner = owner}),
      m_service(service),
      m_bill(std::move(bill)),
      m_codeTitle(Centered(14, Colors::Text, 700)),
      m_code(new Image(m_bill.Code, {.Size = {CodeSide, CodeSide}, .Name = "付款二维码"})),
      m_codeDetail(Centered(12, Colors::Secondary)),
      m_codeArea(MakeCode()),
      m_icon(new Icon(AppIconKind::History, 36, Colors::Secondary, {.H = Center})),
      m_title(Centered(18, Colors::Text, 700)),
      m_detail(Centered(14, Colors::Secondary)),
      m_state(new Border({.Width = 304, .H = Center, .Padding = 16, .Radius = 8},
                         new VStack(8, {m_icon, m_title, m_detail}))),
      m_close(DialogFrame::Action("关闭", "secondary", [this] { Close(); })),
      m_query(DialogFrame::Action("查询支付状态", "secondary", [this] { Spawn(this, Query()); }))
{
    m_close->Set({.MinWidth = 80});
    m_query->SetSuccessor(m_close);
    SetContent(new Border({.Padding = 14, .Background = Colors::White},
                          new Rows("auto,*,auto", {.RowSpacing = 8},
                                   {MakeSummary(), new ScrollViewer(new VStack(0, {m_codeArea, m_state})),
                                    new HStack({.H = Align::Right, .Spacing = 8}, {m_close, m_query})})));
    DialogFrame::ConfirmationKeys(*this, m_close);
    Render();
    Spawn(this, Run());
}

Element* CouponPaymentDialog::MakeSummary() const
{
    const CouponOrder& order = m_bill.Order;
    auto* name = new OverflowText(order.PackageName, {.FontSize = 14, .Weight = 700, .Foreground = Colors::Text});
    // Always two decimals, so 1000 fen read ¥10.00 here, while CouponCenter::Money gives ¥10.
    auto* price = new TextBlock("¥" + QString::number(order.AmountFen / 100.0, 'f', 2),
                                {.V = Center, .FontSize = 28, .Weight = 700, .Foreground = Colors::Text});
    return new Border(
        {.Padding = {12, 8}, .Background = Colors::Panel, .Border = Colors::Border, .Radius = 8},
        new Columns("*,auto", {.Spacing = 8},
                    {new VStack({.V = Center, .Spacing = 3}, {name, WorkspaceVisuals::Note(Contents(order))}), price}));
}

Element* CouponPaymentDialog::MakeCode()
{
    auto* frame = new Border(
        {.H = Center, .Padding = 8, .Background = Colors::White, .Border = Colors::Border, .Radius = 8}, m_code);
    return new VStack(6, {m_codeTitle, frame, m_codeDetail});
}

// Worked out anew at each call. Two calls a moment apart can differ, so Render takes one result
// and uses it throughout.
CouponPaymentPresentation CouponPaymentDialog::Presentation() const
{
    return CouponPaymentPresentation::From(m_bill.Order, m_service.Parts().Pace.Time.Now(), !m_bill.Code.isNull(),
                                           m_hasFailed);
}

void CouponPaymentDialog::Render()
{
    const CouponPaymentPresentation shown = Presentation();
    m_codeArea->Show(shown.ShowQr());
    m_codeTitle->SetText(shown.Title);
    m_codeDetail->SetText(shown.Detail + " · " + shown.Countdown());
    RenderState(shown);

    m_close->SetText(shown.IsPaid() ? "完成" : "关闭");
    m_close->Set({.Style = shown.IsPaid() ? "primary" : "secondary"});
    m_query->SetText(m_isQuerying ? "查询中…" : "查询支付状态");
    // With a code on show, scanning it is what the user should do; otherwise asking becomes the
    // main action. The button is disabled while a query runs, which matches the check in Query.
    m_query->Set({.Style = shown.ShowQr() ? "secondary" : "primary", .Enabled = !m_isQuerying});
    m_query->Show(shown.CanQuery);
    Rendered();
}

void CouponPaymentDialog::RenderState(const CouponPaymentPresentation& shown)
{
    const StateLook look = LookOf(shown.Phase);
    // Has to be compared before the title is set below, or nothing would ever count as news. As
    // Render runs every second, this keeps the same state from being announced again and again.
    const bool isNews = !shown.ShowQr() && m_title->Text() != shown.Title;
    AccountVisuals::Status(*m_icon, shown.IsPaid(), look.Text == Colors::Warning);
    m_title->SetText(shown.Title);
    m_title->Set({.Foreground = look.Text});
    m_detail->SetText(shown.Detail);
    m_state->Set({.Background = look.Background, .Visible = !shown.ShowQr()});
    if (isNews)
        Announce(this, shown.Title + "\n" + shown.Detail);
}

Task<> CouponPaymentDialog::Query()
{
    // Both the button and the timer lead here. No wait lies between this check and setting the
    // flag, so two queries can't overlap.
    if (m_isQuerying || !Presentation().CanQuery)
        co_return;
    m_isQuerying = true;
    m_queryCount++;
    Render();
    try {
        // The id is copied into the call because a worker runs it, while the bill belongs to the
        // window. The new picture is made there as well, and order and code are replaced together.
        m_bill = co_await m_service.Ask(this, [id = m_bill.Order.Id](const CouponCall& call) {
            const CouponOrder order = call.Learn(call.Client.QueryCouponOrder(call.Session, id, call.Stop));
            // Lands in the catch below like any failed query, so the bill on show stays as it was.
            if (order.Id != id)
                throw Exception(ErrorKind::InvalidData, "The answer is about another order");
            return MakeBill(order);
        });
        m_code->SetPicture(m_bill.Code);
        m_hasFailed = false;
    } catch (const std::exception&) {
        // Watch in CouponService has already told the account about a refused session when the
        // error arrives here, so the sign-in can be checked at once.
        m_hasFailed = m_service.User().IsSignedIn(); // else it was no trouble of the network
    }
    // Reached after success and failure alike; otherwise the button would stay disabled and the
    // timer's queries would be turned away.
    m_isQuerying = false;
    Render();
}

/// Counts down, and asks for the payment from time to time.
Task<> CouponPaymentDialog::Run()
{
    // Starting at 1 puts the automatic queries at ticks 5, 10, 15 and so on, not right at the
    // opening.
    for (int second = 1;; second++) {
        co_await Delay(this, m_service.Parts().Pace.Second);
        if (!m_service.User().IsSignedIn())
            co_return Close(); // the coupon center asks for another sign-in, and follows the payment
        // Needed even without an answer from the service, since the countdown and the expiry
        // follow the clock. A late tick therefore doesn't make the countdown drift.
        Render();
        // Not awaited, so that the countdown goes on during a slow query. If one is still running
        // at the next turn, Query returns at once.
        if (second % SecondsBetweenQueries == 0 && Presentation().AutomaticQuery)
            Spawn(this, Query());
    }
}

}
