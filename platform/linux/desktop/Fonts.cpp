#include "platform/desktop/Fonts.h"

#include "base/Threads.h"

#include <dlfcn.h>

namespace Quillmere {

std::jthread ReadFontsAhead()
{
    // Without Qt's own loader: Qt takes the first thread that uses its objects for the main one.
    return StartThread([] {
        void* const library = dlopen("libfontconfig.so.1", RTLD_LAZY);
        if (void* const read = library ? dlsym(library, "FcInit") : nullptr)
            reinterpret_cast<int (*)()>(read)();
    });
}

}
