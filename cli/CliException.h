#pragma once

#include "base/Errors.h"

namespace Quillmere {

/// A failure that a command tells its user itself.
class CliException : public Exception
{
public:
    CliException(const QString& code, const QString& message, int exitCode, const QString& orderId = {})
        : Exception(ErrorKind::Argument, message), Code(code), ExitCode(exitCode), OrderId(orderId)
    {
    }

    static CliException Usage(const QString& message) { return {"INVALID_ARGUMENT", message, 2}; }
    static CliException File(const QString& message) { return {"OUTPUT_UNAVAILABLE", message, 6}; }
    static CliException Canceled() { return {"CANCELED", "命令已取消。", 130}; }

    const QString Code;
    const int ExitCode;
    const QString OrderId; // of the order that it is about
};

}
