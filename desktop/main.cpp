#include "desktop/DesktopProgram.h"
#include "platform/desktop/Fonts.h"

int main(int count, char** arguments)
{
    const auto fonts = Quillmere::ReadFontsAhead();
    return Quillmere::DesktopProgram(count, arguments).Run();
}
