#pragma once

#include "ui/Window.h"

namespace Quillmere {

/// The account center with sample data, without any service. `--bound` and `--account-attention` choose how the drives
/// are connected; `--account-probe` writes a file that tells what is shown.
std::unique_ptr<Window> CreateAccountPreview(const QStringList& arguments);

}
