#pragma once

#include "desktop/review/fixtures/AccountFixture.h"
#include "desktop/review/library/AreaReview.h"

namespace Quillmere {

class AccountCenter;

/// The main window's account. On its fixture, function keys change what happens to a user who signs in, and in the
/// account center how the service answers there.
class AccountReview : public AreaReview
{
public:
    AccountReview(const QStringList& arguments, bool isUiTest, const Clock& clock);

    void Adapt(LibraryWindow::Setup& setup) override;
    void Follow(LibraryWindow& window) override;
    bool TakeKey(LibraryWindow& window, const KeyPress& key) override;

    /// Null when the account isn't on a fixture.
    const std::shared_ptr<AccountFixture> Service;

    /// Grows with each sign-in and sign-out.
    int Version() const { return m_version; }
    /// Whether the user has to authorise their Baidu drive, as the account center has found out. `center` is null while
    /// that is closed.
    bool NeedsBaidu(const AccountCenter* center);

private:
    void TakeSession(LibraryWindow& window);
    /// Shows a role's badges in the navigation.
    void Preview(const QString& role, Account& user);
    void Play(LibraryWindow& window, const QString& login);
    bool TakeCenterKey(const KeyPress& key, Account& user);

    const QStringList m_arguments;
    const bool m_measures;
    int m_version = 0;
    bool m_needsBaidu = false;
};

}
