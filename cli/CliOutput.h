#pragma once

#include "base/Json.h"
#include "base/Records.h"

class QIODevice;

namespace Quillmere {

struct CliError
{
    QString Code;
    QString Message;
    int ExitCode = 0;
    QString RequestId; // the service's
    bool Retryable = false;
    std::optional<int> RetryAfterSeconds;
    std::optional<int> HttpStatus;
    std::optional<QUuid> OperationRequestId; // the user's, of a purchase or refund
    QString OrderId;

    RECORD(CliError, Code, Message, ExitCode, RequestId, Retryable, RetryAfterSeconds, HttpStatus, OperationRequestId,
           OrderId)
};

struct CliFailure
{
    std::optional<CliError> Error;

    RECORD(CliFailure, Error)
};

/// Writes each answer as one line of JSON, errors apart from results.
class CliOutput
{
public:
    CliOutput(QIODevice& results, QIODevice& errors) : m_results(results), m_errors(errors) {}

    template <class Record>
    void Write(const Record& record) const
    {
        WriteLine(WriteJson(record, JsonNames::SnakeCase, JsonText::Utf8));
    }
    void WriteLine(const QByteArray& text) const;

    /// Returns the exit code.
    int Error(const CliError& error) const;

    /// Beside the answers, for the person at the terminal.
    void Prompt(const QByteArray& text) const;

private:
    QIODevice& m_results;
    QIODevice& m_errors;
};

}
