/*
 * Translates the system's error numbers into kinds of failure, and throws and examines the
 * exceptions that carry them. `ThrowSystemError` maps the number through `KindOf`, so that callers
 * can decide by kind with `IsOfKind` or `IsFileError` and needn't know the number.
 */
#include "base/Errors.h"

#include <cerrno>
#include <system_error>

namespace Quillmere {

namespace {

ErrorKind KindOf(int error)
{
    switch (error) {
    case ENOENT:
    case ENOTDIR: return ErrorKind::NotFound;
    case ENAMETOOLONG: return ErrorKind::PathTooLong;
    case EACCES:
    case EPERM:
    case EROFS: return ErrorKind::AccessDenied;
    case EEXIST:
    case ENOTEMPTY: return ErrorKind::AlreadyExists;
    case ENOSPC:
    case EDQUOT: return ErrorKind::DiskFull;
    // This also covers 0, which arrives when a call failed without setting `errno`.
    default: return ErrorKind::Io;
    }
}

}

const char* KindName(ErrorKind kind)
{
    switch (kind) {
    case ErrorKind::Service: return "Service";
    case ErrorKind::Network: return "Network";
    case ErrorKind::TimeOut: return "TimeOut";
    case ErrorKind::Cancelled: return "Cancelled";
    case ErrorKind::Json: return "Json";
    case ErrorKind::Io: return "Io";
    case ErrorKind::NotFound: return "NotFound";
    case ErrorKind::PathTooLong: return "PathTooLong";
    case ErrorKind::AccessDenied: return "AccessDenied";
    case ErrorKind::AlreadyExists: return "AlreadyExists";
    case ErrorKind::DiskFull: return "DiskFull";
    case ErrorKind::InUse: return "InUse";
    case ErrorKind::Argument: return "Argument";
    case ErrorKind::InvalidData: return "InvalidData";
    case ErrorKind::Crypto: return "Crypto";
    case ErrorKind::System: return "System";
    }
    return "";
}

Exception Exception::ForUser(ErrorKind kind, const QString& message, std::source_location place)
{
    Exception result(kind, message, place);
    result.m_isForUser = true;
    return result;
}

bool IsFileError(ErrorKind kind)
{
    // Depends on the order in `ErrorKind`: the kinds of file errors must stand together, with `Io`
    // first and `InUse` last.
    return kind >= ErrorKind::Io && kind <= ErrorKind::InUse;
}

bool IsOfKind(const std::exception_ptr& error, ErrorKind kind)
{
    // What an `exception_ptr` holds can be examined only by throwing it again. Null is tested
    // first, because throwing that is undefined.
    try {
        if (error)
            std::rethrow_exception(error);
        return false;
    } catch (const Exception& failure) {
        return failure.Kind() == kind;
    } catch (...) {
        return false;
    }
}

void ThrowSystemError(int error, const QString& subject, std::source_location place)
{
    // For ENOENT and the subject `a.txt`, the kind is `NotFound` and the text is `a.txt: No such
    // file or directory`.
    const std::string reason = std::generic_category().message(error);
    throw Exception(KindOf(error), subject + ": " + QString::fromStdString(reason), place);
}

void ThrowIfCancelled(const std::stop_token& stop)
{
    if (stop.stop_requested())
        throw Exception(ErrorKind::Cancelled, "Cancelled");
}

}
