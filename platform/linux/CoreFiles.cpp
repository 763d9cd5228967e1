/*
 * Lowers only the soft limit for core files, which is why the first one can be restored.
 */
#include "platform/CoreFiles.h"

#include <algorithm>

#include <sys/resource.h>

namespace Quillmere {

namespace {

const rlimit& InheritedLimit()
{
    // Read once, at the first call, so `ForbidCoreFiles` gets it before changing it.
    static const rlimit limit = [] {
        rlimit current{};
        ::getrlimit(RLIMIT_CORE, &current);
        return current;
    }();
    return limit;
}

}

void ForbidCoreFiles()
{
#ifdef NDEBUG
    rlimit limit = InheritedLimit();
    limit.rlim_cur = std::min<rlim_t>(1, limit.rlim_max); // 0 would still let crash handlers have them
    ::setrlimit(RLIMIT_CORE, &limit);
#endif
}

void AllowCoreFiles()
{
    ::setrlimit(RLIMIT_CORE, &InheritedLimit());
}

}
