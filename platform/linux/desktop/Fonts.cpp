#include "platform/desktop/Fonts.h"

#include <QLibrary>

namespace Quillmere {

std::jthread ReadFontsAhead()
{
    return std::jthread([] {
        if (const QFunctionPointer read = QLibrary("fontconfig", 1).resolve("FcInit"))
            read();
    });
}

}
