/*
 * Recognises special runs: a preview by an environment variable of exactly "1", a test run by a
 * single matching argument.
 */
#include "desktop/shell/ProgramServices.h"

#include <algorithm>

namespace Quillmere {

bool IsPreview()
{
    return qgetenv("TARVANE_DEV_PREVIEW") == "1";
}

bool IsTestRun(const QStringList& arguments)
{
    return std::ranges::any_of(arguments, [](const QString& argument) {
        return argument.startsWith("--ui-") || argument == "--smoke-test" || argument == "--tray-test";
    });
}

}
