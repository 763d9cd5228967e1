/*
 * Tries again for a lock that another holder keeps.
 */
#include "platform/FileLock.h"

#include "base/Errors.h"

using namespace std::chrono_literals;

namespace Quillmere {

FileLock LockSoon(const QString& path, const Clock& clock)
{
    for (int attempt = 1;; attempt++) {
        try {
            return FileLock(path);
        } catch (const Exception& error) {
            // With 10 ms between attempts, the 200th fails after 199 waits, about two seconds.
            if (error.Kind() != ErrorKind::InUse || attempt == 200)
                throw;
        }
        clock.Wait(10ms, {});
    }
}

}
