#include "base/HttpLibrary.h"

#include <QLibrary>

namespace Quillmere {

void (*CurlLibrary::Find(const char* name))()
{
    QLibrary library("curl", 4);
    const QFunctionPointer function = library.resolve(name);
    if (!function) // as without its other libraries, the program can't run
        qFatal("%s", qPrintable(library.errorString()));
    return function;
}

const CurlLibrary& Curl()
{
    static const CurlLibrary library;
    return library;
}

}
