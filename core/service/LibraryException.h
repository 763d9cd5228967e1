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

    /// The same with an `AnswerStatus`.
    LibraryException Answered(int status = 200) const
    {
        LibraryException refusal = *this;
        refusal.AnswerStatus = status;
        return refusal;
    }

    QString Code;
    std::optional<int> ResponseStatus; // absent when there was no reply
    std::optional<int> AnswerStatus;   // the same of a file server, and of replies that refuse nothing, but are no use
    QString RequestId;                 // the service's, for support
    bool Retryable = false;            // the same request may succeed later
    std::optional<int> RetryAfterSeconds;
    std::optional<QUuid> DocumentId; // with "SUBMISSION_ALREADY_INDEXED"
};

}
