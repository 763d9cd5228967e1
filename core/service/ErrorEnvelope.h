#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What the service says about a request that it refuses.
struct ApiError
{
    QString Code;
    QString Message;
    QString RequestId;
    bool Retryable = false;

    RECORD(ApiError, Code, Message, RequestId, Retryable)
};

struct ErrorEnvelope
{
    std::optional<ApiError> Error;

    RECORD(ErrorEnvelope, Error)
};

}
