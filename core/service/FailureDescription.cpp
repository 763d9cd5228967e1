/*
 * Turns a failure into a report without its message text, or into nothing when it is an everyday
 * one. DescribeFailure rethrows the failure to learn its type; for handled ones the IsFault
 * overloads then decide, by code for a LibraryException and by kind for any other Exception.
 */
#include "core/service/FailureDescription.h"

#include "core/service/LibraryException.h"

#include <QStringList>

#include <cstdlib>
#include <typeinfo>

#include <cxxabi.h>

namespace Quillmere {

namespace {

// A code missing from this list counts as an everyday refusal and is reported only when unhandled.
bool IsFault(const QString& code)
{
    static const QStringList faults = {"HTTP_500",
                                       "HTTP_502",
                                       "HTTP_503",
                                       "INTERNAL_ERROR",
                                       "CHECKSUM_FAILED",
                                       "INVALID_RESPONSE",
                                       "INVALID_DOWNLOAD_TICKET"};
    return faults.contains(code);
}

// Works the other way round from the codes: a kind that isn't named here is reported.
bool IsFault(const Exception& error)
{
    switch (error.Kind()) {
    case ErrorKind::Network:
    case ErrorKind::TimeOut:
    case ErrorKind::Cancelled:
    case ErrorKind::NotFound:
    case ErrorKind::AccessDenied:
    case ErrorKind::DiskFull:
    case ErrorKind::Argument: return false;
    default: return true;
    }
}

QString TypeName(const std::exception& error)
{
    // The demangled name is allocated with malloc, so it must be released with free. On failure it
    // is null, which gives a null QString.
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, nullptr), std::free);
    return name.get();
}

}

std::optional<ClientError> DescribeFailure(const std::exception_ptr& error, bool isUnhandled)
{
    ClientError report{.ExceptionType = "Exception", .Message = "Operation failed", .Stack = ""};
    try {
        // A null pointer throws nothing and yields the general report set up above.
        if (error)
            std::rethrow_exception(error);
    } catch (const Exception& exception) {
        const auto* refusal = dynamic_cast<const LibraryException*>(&exception);
        // Only an Exception can be left out here; other types are reported even when they were
        // handled.
        if (!isUnhandled && !(refusal ? IsFault(refusal->Code) : IsFault(exception)))
            return {};
        report.ExceptionType = QString("Quillmere::ErrorKind::") + KindName(exception.Kind());
        report.Stack = exception.Place().function_name();
        if (refusal) {
            report.Message = refusal->Code;
            report.RequestId = refusal->RequestId;
        }
    } catch (const std::exception& exception) {
        report.ExceptionType = TypeName(exception);
    } catch (...) { // nothing more is known
    }
    return report;
}

}
