#pragma once

#include "base/Records.h"

namespace Quillmere {

struct ClientHeartbeat
{
    QUuid ClientId; // of the installation
    QString Version;

    RECORD(ClientHeartbeat, ClientId, Version)
};

/// A failure of the program, without any text that could tell of its user.
struct ClientError
{
    QUuid ClientId;
    QString Version;
    QUuid EventId;
    DateTime OccurredAt;
    QString Module;
    QString ExceptionType;
    QString Message; // the service's error code, or "Operation failed"
    QString Stack;
    QString RequestId; // the service's

    RECORD(ClientError, ClientId, Version, EventId, OccurredAt, Module, ExceptionType, Message, Stack, RequestId)
};

/// What is kept on disk until the service has taken it.
struct PendingClientError
{
    std::optional<ClientError> Report;
    int Attempts = 0; // that failed
    DateTime NextAttemptAt;

    RECORD(PendingClientError, Report, Attempts, NextAttemptAt)
};

}
