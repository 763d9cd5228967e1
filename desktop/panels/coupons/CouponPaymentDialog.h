#pragma once

#include "desktop/panels/coupons/CouponPayment.h"
#include "desktop/panels/coupons/CouponService.h"
#include "ui/Window.h"

#include <QImage>

namespace Quillmere {

class Border;
class Button;
class Icon;
class Image;
class TextBlock;

/// The cashier: shows an order's payment code, and asks the service whether it is paid.
class CouponPaymentDialog : public Window
{
public:
    /// Returns how the order stands when the user has closed the cashier.
    static Task<CouponOrder> Show(Window* owner, const CouponService& service, CouponOrder order);

    const CouponOrder& Order() const { return m_bill.Order; }
    CouponPaymentPresentation Presentation() const;
    bool IsQuerying() const { return m_isQuerying; }
    /// How often it has asked the service.
    int QueryCount() const { return m_queryCount; }

    /// The cashier has been brought up to date, every second and whenever it has news.
    Event<> Rendered;

private:
    /// An order, and its payment code as a picture if it has one that can be shown.
    struct Bill
    {
        CouponOrder Order;
        QImage Code;
    };
    static Bill MakeBill(const CouponOrder& order);

    CouponPaymentDialog(Window* owner, const CouponService& service, Bill bill);

    Element* MakeSummary() const;
    Element* MakeCode();

    void Render();
    void RenderState(const CouponPaymentPresentation& shown);

    Task<> Query();
    Task<> Run();

    const CouponService& m_service;
    Bill m_bill;
    bool m_isQuerying = false;
    int m_queryCount = 0;
    bool m_hasFailed = false;

    TextBlock* const m_codeTitle;
    Image* const m_code;
    TextBlock* const m_codeDetail;
    Element* const m_codeArea;

    Icon* const m_icon;
    TextBlock* const m_title;
    TextBlock* const m_detail;
    Border* const m_state;

    Button* const m_close;
    Button* const m_query;
};

}
