#include "platform/CoreFiles.h"

#include "platform/linux/CoreLimit.h"

#include <algorithm>

namespace Quillmere {

const rlimit& InheritedCoreLimit()
{
    static const rlimit limit = [] {
        rlimit current{};
        ::getrlimit(RLIMIT_CORE, &current);
        return current;
    }();
    return limit;
}

void ForbidCoreFiles()
{
#ifdef NDEBUG
    rlimit limit = InheritedCoreLimit();
    limit.rlim_cur = std::min<rlim_t>(1, limit.rlim_max); // 0 would still let crash handlers have them
    ::setrlimit(RLIMIT_CORE, &limit);
#endif
}

}
