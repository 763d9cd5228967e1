#include "base/Text.h"
#include "desktop/DesktopProgram.h"
#include "platform/desktop/Fonts.h"

namespace {

/// Takes what the launcher says out of the environment, before other threads read that. Programs that are opened for
/// the user would inherit it, and an installed version that is started from there would take itself for launched.
QString Take(const char* variable)
{
    const QString value = qEnvironmentVariable(variable);
    qunsetenv(variable);
    return value;
}

}

int main(int count, char** arguments)
{
    const QString token = Take("TARVANE_LAUNCH_TOKEN"), recovered = Take("TARVANE_UPDATE_RECOVERED");
    const auto fonts = Quillmere::ReadFontsAhead();
    return Quillmere::DesktopProgram(
               count, arguments,
               {.Token = Quillmere::IsPlainGuid(token) ? token : QString(), .HasRecovered = recovered == "1"})
        .Run();
}
