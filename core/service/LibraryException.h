#pragma once

#include "base/Errors.h"

#include <QUuid>

#include <optional>

namespace Quillmere {

/// An unsuccessful reply of the library's service, or a refusal of the client before it sends anything. What to do is
/// decided by `Code`; the message is Chinese and can be shown unchanged.
class LibraryException : public Exception
{
public:
    LibraryException(const QString& code, const QString& message,
                     std::source_location place = std::source_location::current())
        : Exception(ErrorKind::Service, message, place), Code(code)
    {
    }

    /// Whether a refusal with this code says that the user has to sign in again.
    static bool IsUnauthorized(const QString& code)
    {
        return code == "UNAUTHORIZED" || code == "SESSION_EXPIRED" || code == "HTTP_401";
    }

    QString Code;
    std::optional<int> ResponseStatus; // absent when there was no reply
    QString RequestId;                 // the service's, for support
    bool Retryable = false;            // the same request may succeed later
    std::optional<int> RetryAfterSeconds;
    std::optional<QUuid> DocumentId; // with "SUBMISSION_ALREADY_INDEXED"
};

}
