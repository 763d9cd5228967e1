#include "desktop/shell/ProgramServices.h"

#include <algorithm>

namespace Quillmere {

MainWindowFlags::MainWindowFlags(const QStringList& arguments)
    : IsSmokeTest(arguments.contains("--smoke-test")),
      IsUiTest(arguments.contains("--ui-test") || arguments.contains("--tray-test") ||
               arguments.contains("--ui-test-catalog-additions")),
      IsTrayTest(arguments.contains("--tray-test")),
      IsLocalTest(arguments.contains("--ui-test-local")),
      IsReadOnlyReview(arguments.contains("--ui-readonly-review") && !IsSmokeTest && !IsUiTest)
{
}

bool IsTestRun(const QStringList& arguments)
{
    return std::ranges::any_of(arguments, [](const QString& argument) {
        return argument.startsWith("--ui-") || argument == "--smoke-test" || argument == "--tray-test";
    });
}

}
