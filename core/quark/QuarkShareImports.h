#pragma once

#include "core/drives/ShareImports.h"
#include "core/quark/QuarkDownloads.h"

namespace Quillmere {

/// `downloads` must outlive it.
ShareImports QuarkShareImports(const RequestFrame& frame, const QuarkDownloads& downloads);

}
