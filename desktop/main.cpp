#include "base/Text.h"
#include "desktop/DesktopProgram.h"
#include "platform/desktop/Fonts.h"

#include <cstdio>
#include <cstdlib>

namespace {

/// Takes what the launcher says out of the environment, before other threads read that. Programs that are opened for
/// the user would inherit it, and an installed version that is started from there would take itself for launched.
QString Take(const char* variable)
{
    const QString value = qEnvironmentVariable(variable);
    qunsetenv(variable);
    return value;
}

/// Takes Qt's messages while the `DesktopProgram` is constructed. When no display can be reached, it ends the program,
/// which Qt would do with a core file and a text for developers.
void EndWithoutDisplay(QtMsgType type, const QMessageLogContext&, const QString& text)
{
    if (qEnvironmentVariableIsSet("DISPLAY") || qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        std::fprintf(stderr, "%s\n", qUtf8Printable(text)); // why that one can't be used
    if (type != QtFatalMsg)
        return;
    std::fputs("没有可用的图形桌面，无法打开Tarvane。在终端中可以使用 tarvane-cli。\n", stderr);
    std::_Exit(EXIT_FAILURE);
}

}

int main(int count, char** arguments)
{
    const QString token = Take("TARVANE_LAUNCH_TOKEN"), recovered = Take("TARVANE_UPDATE_RECOVERED");
    const auto fonts = Quillmere::ReadFontsAhead();
    qInstallMessageHandler(EndWithoutDisplay);
    Quillmere::DesktopProgram program(
        count, arguments,
        {.Token = Quillmere::IsPlainGuid(token) ? token : QString(), .HasRecovered = recovered == "1"});
    qInstallMessageHandler(nullptr);
    return program.Run();
}
