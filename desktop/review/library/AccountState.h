#pragma once

#include "base/Records.h"

namespace Quillmere {

class AccountReview;
class LibraryWindow;

struct AccountButtonState
{
    QString Name;
    bool Enabled = false;
    double X = 0; // the middle
    double Y = 0;
    double Left = 0;
    double Right = 0;
    double Bottom = 0;
    bool Focused = false;

    RECORD(AccountButtonState, Name, Enabled, X, Y, Left, Right, Bottom, Focused)
};

/// The account's own window, while there is one. The next two tell what it shows.
struct AccountWindowState
{
    qint64 Handle = 0;
    double Width = 0;
    double Height = 0;
    int Dpi = 0;

    RECORD(AccountWindowState, Handle, Width, Height, Dpi)
};
/// What that window shows when it signs in or authorises.
struct AccountLoginState
{
    QString Kind = "login";
    QString Phase;
    QString Message;
    bool QrVisible = false;
    double QrWidth = 0;
    double QrHeight = 0;

    RECORD(AccountLoginState, Kind, Phase, Message, QrVisible, QrWidth, QrHeight)
};
/// What that window shows when it is the account center.
struct AccountProfileState
{
    double NameX = 0;
    double NameY = 0;
    QString Kind = "profile";
    QString Phase;
    QString Username;  // absent when nobody is signed in
    QString BaiduName; // likewise
    QString Used;
    QString Free;
    QString Total;
    QString Message;
    bool ShowStorage = false;
    bool ProgressVisible = false; // there is no progress any more
    std::optional<double> Percent;

    RECORD(AccountProfileState, NameX, NameY, Kind, Phase, Username, BaiduName, Used, Free, Total, Message, ShowStorage,
           ProgressVisible, OmitNull(Percent))
};

/// What the fixture for accounts has counted. Only where there is one.
struct AccountServiceState
{
    int Requests = 0;
    int Starts = 0;
    int Polls = 0;
    int Cancels = 0;
    int CanceledRequests = 0;
    int MeRequests = 0;
    int SpaceRequests = 0;
    int LogoutRequests = 0;
    int CompletedCallbacks = 0;
    int Blocked = 0;
    int CredentialViolations = 0;

    RECORD(AccountServiceState, Requests, Starts, Polls, Cancels, CanceledRequests, MeRequests, SpaceRequests,
           LogoutRequests, CompletedCallbacks, Blocked, CredentialViolations)
};

/// What the main window's file tells about the account.
struct AccountState
{
    bool Open = false;
    bool LoggedIn = false;
    bool NeedsAuthorization = false;
    QString EntryText;
    double EntryX = 0;
    double EntryY = 0;
    int Version = 0;
    std::optional<AccountWindowState> Window;
    List<AccountButtonState> Buttons;
    std::optional<AccountLoginState> Login;
    std::optional<AccountProfileState> Profile;
    std::optional<AccountServiceState> Fixture;

    RECORD(AccountState, Open, LoggedIn, NeedsAuthorization, EntryText, EntryX, EntryY, Version, Inline(Window),
           Buttons, Inline(Login), Inline(Profile), Inline(Fixture))

    static AccountState Of(LibraryWindow& window, AccountReview& review);
};

}
