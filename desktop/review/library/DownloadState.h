/*
 * Declares the records in which the UI review tells about the window's download. DownloadState
 * holds the texts, numbers and paths, with further records for places, buttons and the fixture;
 * the fixture's record in turn may hold one for coupons. Optional parts without a value mean that
 * the thing doesn't exist in this run, which differs from a count of 0.
 */
#pragma once

#include "desktop/review/UiReviewProbe.h"

namespace Quillmere {

class DownloadReview;
class LibraryWindow;

// The middle is for clicking, the four edges for checking the layout.
struct DownloadButtonState
{
    QString Name;
    // For "pause" and "retry", which share one button, true for at most one of them.
    bool Visible = false;
    bool Enabled = false;
    double X = 0; // the middle
    double Y = 0;
    double Left = 0;
    double Top = 0;
    double Right = 0;
    double Bottom = 0;

    RECORD(DownloadButtonState, Name, Visible, Enabled, X, Y, Left, Top, Right, Bottom)
};
/// Tickets that ask for coupons, and the question to the user. Only where tickets can ask for some.
struct CouponTicketState
{
    int CouponRequiredTickets = 0;
    int CouponApprovedTickets = 0;
    int CouponBalanceRequests = 0;
    // 0 while no question is visible.
    qint64 CouponDialogHandle = 0;
    std::optional<UiReviewProbe> CouponDialog;

    RECORD(CouponTicketState, CouponRequiredTickets, CouponApprovedTickets, CouponBalanceRequests, CouponDialogHandle,
           OmitNull(CouponDialog))
};
/// What the fixture for downloads has counted. Only where there is one.
struct DownloadServiceState
{
    QString Scenario;
    int Tickets = 0;
    int Transfers = 0;
    qint64 Range = 0;
    int CredentialViolations = 0;
    int Blocked = 0;
    int ReauthorizationPrompts = 0;
    int OpenRequests = 0;
    // Without a value unless the fixture was set up with coupons.
    std::optional<CouponTicketState> Paid;

    RECORD(DownloadServiceState, Scenario, Tickets, Transfers, Range, CredentialViolations, Blocked,
           ReauthorizationPrompts, OpenRequests, Inline(Paid))
};

struct DownloadPlaces
{
    double PanelX = 0;
    double PanelY = 0;
    double PanelWidth = 0;
    double PanelHeight = 0;
    double PanelRootX = 0;
    double PanelRootY = 0;
    double RingX = 0;
    double RingY = 0;
    double RingWidth = 0;
    double RingHeight = 0;
    // The middle of the footer's status.
    double FooterEntryX = 0;
    double FooterEntryY = 0;
    // A point near the name's top left corner, not the corner itself.
    double NameX = 0;
    double NameY = 0;

    RECORD(DownloadPlaces, PanelX, PanelY, PanelWidth, PanelHeight, PanelRootX, PanelRootY, RingX, RingY, RingWidth,
           RingHeight, FooterEntryX, FooterEntryY, NameX, NameY)
};

/// What the main window's file tells about its download.
struct DownloadState
{
    QString Phase;
    QString Name;
    bool StatusVisible = false;
    // 0 when the footer is hidden.
    double StatusHeight = 0;
    QString Summary;
    QString Footer;
    QString Amount;
    QString Speed;
    QString Detail;
    qint64 Bytes = 0;
    std::optional<qint64> Total;
    std::optional<double> Percent;
    bool UpdateBlocked = false;
    // Whether the task is waiting, as opposed to Active, which tells that it runs.
    bool RetryRetained = false;
    bool Cloud = false;
    bool Active = false;
    QString Destination;   // absent before the first
    QString CompletedPath; // likewise
    // -1 while the download runs; otherwise the size of the partial file, or 0 without one.
    qint64 PartialBytes = 0;
    std::optional<DownloadPlaces> Where;
    List<DownloadButtonState> Buttons;
    std::optional<DownloadServiceState> Fixture;

    RECORD(DownloadState, Phase, Name, StatusVisible, StatusHeight, Summary, Footer, Amount, Speed, Detail, Bytes,
           OmitNull(Total), OmitNull(Percent), UpdateBlocked, RetryRetained, Cloud, Active, Destination, CompletedPath,
           PartialBytes, Inline(Where), Buttons, Inline(Fixture))

    /// `review` is null when downloads come from elsewhere.
    static DownloadState Of(LibraryWindow& window, const DownloadReview* review);
};

}
