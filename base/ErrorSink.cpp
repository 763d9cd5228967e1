/*
 * Passes failures to one replaceable function that the whole process shares, and which is
 * `PrintError` at first.
 */
#include "base/ErrorSink.h"

#include <cstdio>

namespace Quillmere {

void PrintError(std::exception_ptr error, const char* module, bool)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "%s: %s\n", module, exception.what());
    } catch (...) {
        std::fprintf(stderr, "%s: unknown error\n", module);
    }
}

namespace {

ErrorSink& Sink()
{
    static ErrorSink sink = PrintError;
    return sink;
}

}

void SetErrorSink(ErrorSink sink)
{
    // Calling an empty function would throw, so an empty sink brings back the default.
    Sink() = sink ? std::move(sink) : PrintError;
}

void ReportError(std::exception_ptr error, const char* module, bool isUnhandled) noexcept
{
    // The sink may throw itself, and an exception that left this `noexcept` function would end the
    // program.
    try {
        Sink()(error, module, isUnhandled);
    } catch (...) {
        std::fprintf(stderr, "%s: a failure could not be reported\n", module);
    }
}

}
