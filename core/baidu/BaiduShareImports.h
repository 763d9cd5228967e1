#pragma once

#include "core/baidu/BaiduDownloads.h"
#include "core/drives/ShareImports.h"

namespace Quillmere {

/// The imports of share links into the Baidu drive. `frame` and `downloads` must outlive them.
ShareImports BaiduShareImports(const RequestFrame& frame, const BaiduDownloads& downloads);

}
