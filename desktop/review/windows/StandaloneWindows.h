#pragma once

#include "base/Clock.h"
#include "ui/Window.h"

#include <memory>

namespace Quillmere {

// Reviews that need no main window; each gives its own. What they are to show comes from the command line. One that
// asks for what there isn't ends the program with a message.

/// Combo boxes of every kind.
std::unique_ptr<Window> MakeComboBoxReview(const QStringList& arguments, const Clock& clock);
/// All icons, in four sizes.
std::unique_ptr<Window> MakeIconReview(const QStringList& arguments, const Clock& clock);
/// The cashier, the coupon center or the question before coupons are spent.
std::unique_ptr<Window> MakeSecondaryUiReview(const QStringList& arguments, const Clock& clock);
/// The dialog in which a phone authorises a drive.
std::unique_ptr<Window> MakeAccountQrReview(const QStringList& arguments, const Clock& clock);
/// The dialog for accounts by e-mail or, with "--account-preview", the account center with sample data.
std::unique_ptr<Window> MakeEmailAccountReview(const QStringList& arguments, const Clock& clock);
/// The upload of share links, with workbooks good and bad.
std::unique_ptr<Window> MakeUserShareUploadReview(const QStringList& arguments, const Clock& clock);

}
