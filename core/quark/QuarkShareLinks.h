#pragma once

#include "base/Deployment.h"
#include "core/drives/ShareLinks.h"

namespace Quillmere {

const ShareDrive& QuarkShareDrive();

/// Finds "https://host/s/…".
ShareLinks QuarkShareLinks(const Deployment& deployment);

}
