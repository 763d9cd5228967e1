#pragma once

#include "core/service/AccountRecords.h"
#include "ui/Button.h"

namespace Quillmere {

class AccountAvatarView;
class Grid;
class Icon;
class TextBlock;

/// What the navigation tells about the account.
struct AccountSummary
{
    std::optional<AccountUser> User;
    /// Absent until it is known.
    std::optional<bool> IsMember;
    bool IsSigningOut = false;

    QString Name() const;
    QString State() const;
    /// Role and membership, as far as there are any; a narrow entry also says what it is.
    QString ToolTip(bool isNarrow) const;
};

/// The account's entry at the foot of the navigation.
class AccountEntry : public Button
{
public:
    explicit AccountEntry(std::function<void()> click);

    void Apply(const AccountSummary& account, bool isNarrow);
    void ShowAvatar(const QImage& picture);

private:
    AccountAvatarView* const m_avatar;
    Icon* const m_roleIcon;
    Border* const m_role;
    Border* const m_member;
    TextBlock* const m_name;
    TextBlock* const m_state;
    Border* const m_stateBox;
    Element* const m_texts;
    Grid* const m_cells;
};

}
