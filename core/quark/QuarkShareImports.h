#pragma once

#include "core/drives/ShareImports.h"
#include "core/quark/QuarkDownloads.h"

namespace Quillmere {

/// The imports of share links into the Quark drive. `frame` and `downloads` must outlive them.
ShareImports QuarkShareImports(const RequestFrame& frame, const QuarkDownloads& downloads);

}
