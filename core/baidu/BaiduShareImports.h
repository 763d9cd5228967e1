#pragma once

#include "core/baidu/BaiduDownloads.h"
#include "core/drives/ShareImports.h"

namespace Quillmere {

/// `downloads` must outlive it.
ShareImports BaiduShareImports(const RequestFrame& frame, const BaiduDownloads& downloads);

}
