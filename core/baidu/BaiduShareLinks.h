/*
 * Declares the Baidu drive's constants for share links and the finder that uses them.
 */
#pragma once

#include "base/Deployment.h"
#include "core/drives/ShareLinks.h"

namespace Quillmere {

const ShareDrive& BaiduShareDrive();

/// Finds "https://host/s/1…".
ShareLinks BaiduShareLinks(const Deployment& deployment);

}
