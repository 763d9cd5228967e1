/*
 * Reads the test signing key from the file RELEASE_KEY names.
 */
#include "tests/updates/ReleaseKey.h"
#include "base/Files.h"

namespace Quillmere {

QByteArray ReleaseKey()
{
    return ReadFile(RELEASE_KEY);
}

}
