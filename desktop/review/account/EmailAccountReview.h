#pragma once

#include "base/Clock.h"
#include "ui/Window.h"

namespace Quillmere {

/// The dialog for accounts by e-mail, alone on a fixture or, with `--account-preview`, the account center with sample
/// data. Further switches choose what is to be seen.
std::unique_ptr<Window> CreateEmailAccountReview(const QStringList& arguments, const Clock& clock);

}
