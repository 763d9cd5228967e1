#pragma once

#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/windows/Places.h"

#include <QCoreApplication>

namespace Quillmere {

class CouponCenterWindow;
class CouponPaymentDialog;

/// What the cashier shows.
struct PaymentState
{
    qint64 Handle = 0;
    std::optional<WindowSize> Size;
    QString Phase;
    QString OrderStatus;
    bool QrVisible = false;
    bool CanQuery = false;
    bool AutomaticQuery = false;
    bool Querying = false;
    int Queries = 0;
    QString Countdown;
    std::optional<UiReviewProbe> Ui;

    RECORD(PaymentState, Handle, Inline(Size), Phase, OrderStatus, QrVisible, CanQuery, AutomaticQuery, Querying,
           Queries, Countdown, Ui)

    static PaymentState Of(const CouponPaymentDialog& cashier);
};

/// The coupon center's entry that leads to a history.
struct HistoryTabState
{
    int Page = 0;
    QString Label;
    std::optional<PlacedButton> Place;

    RECORD(HistoryTabState, Page, Label, Inline(Place))
};

/// Which page the user sees of a history of the coupon center.
struct CouponHistoryState
{
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    std::optional<WindowSize> Size;
    bool Closed = false;
    int Selected = 0;
    int PageNumber = 1;
    int RenderedCount = 0;
    bool Loading = false;
    bool Failed = false;
    bool FooterVisible = false;
    QString Feedback;
    int Scroll = 0;
    List<QString> RowIds;
    List<HistoryTabState> HistoryTabs;
    std::optional<PlacedButton> Previous;
    std::optional<PlacedButton> Next;
    std::optional<PlacedButton> Refresh;
    std::optional<UiReviewProbe> Ui; // of those who are to return to their task

    RECORD(CouponHistoryState, ProcessId, Handle, Inline(Size), Closed, Selected, PageNumber, RenderedCount, Loading,
           Failed, FooterVisible, Feedback, Scroll, RowIds, HistoryTabs, Previous, Next, Refresh, OmitNull(Ui))

    static CouponHistoryState Of(const CouponCenterWindow& center);
};

/// How a task's wait for more coupons has ended.
struct MembershipReturnState
{
    qint64 ProcessId = QCoreApplication::applicationPid();
    bool ReturnedToTask = false;
    int Attempts = 0;
    int PaidOrders = 0;
    int AvailableBalance = 0;

    RECORD(MembershipReturnState, ProcessId, ReturnedToTask, Attempts, PaidOrders, AvailableBalance)
};

}
