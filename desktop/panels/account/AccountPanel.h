#pragma once

#include "ui/Border.h"

namespace Quillmere {

class AccountAvatarView;
struct AccountPresentation;
class Button;
class ConnectionRow;
class Grid;
class ScrollViewer;
class TextBlock;

/// The content of the window "账户中心": who is signed in, what they may do today, and their cloud drives.
class AccountPanel : public Border
{
public:
    /// The sizes of its window.
    static constexpr QSize UsualSize{660, 460}, SmallestSize{600, 400};

    AccountPanel();

    void Render(const AccountPresentation& account);

    AccountAvatarView* const Avatar;
    Button* const Refresh;
    Button* const SignIn;
    /// Sets the address to sign in with, or changes the password.
    Button* const Email;
    Button* const Entitlements;
    Button* const SignOut;
    Button* const Close;
    ConnectionRow* const Baidu;
    ConnectionRow* const Quark;

private:
    Element* MakeHeader();
    Element* MakeUser();
    Element* MakeEntitlements();
    Element* MakeConnections();
    Element* MakeFoot();

    void RenderUser(const AccountPresentation& account);
    void RenderEntitlements(const AccountPresentation& account);
    void Toggle(ConnectionRow* row, ConnectionRow* other);

    QString m_user; // whose details may be open

    TextBlock* const m_name;
    TextBlock* const m_role;
    TextBlock* const m_subtitle;
    TextBlock* const m_walletStatus;
    TextBlock* const m_membership;
    TextBlock* const m_membershipEnd;
    TextBlock* const m_coupons;
    TextBlock* const m_downloads;
    TextBlock* const m_shares;
    TextBlock* const m_transfers;
    Element* m_sharesMetric = nullptr;
    Element* m_transfersMetric = nullptr;
    Grid* const m_quotas;
    Element* m_walletDetails = nullptr;
    TextBlock* const m_status;
    Element* m_entitlements = nullptr;
    Element* m_connections = nullptr;
    ScrollViewer* const m_viewer;
};

}
