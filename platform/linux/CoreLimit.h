#pragma once

#include <sys/resource.h>

namespace Quillmere {

/// What the program was given at its start, for those that it starts in turn.
const rlimit& InheritedCoreLimit();

}
