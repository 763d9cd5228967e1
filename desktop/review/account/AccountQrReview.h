#pragma once

#include "base/Clock.h"
#include "ui/Window.h"

namespace Quillmere {

/// The dialog in which a phone authorises a drive, alone on a fixture. `--qr-provider`, `--qr-scenario` and
/// `--qr-probe` choose drive, scenario and the file that tells what it shows.
std::unique_ptr<Window> CreateAccountQrReview(const QStringList& arguments, const Clock& clock);

}
