#pragma once

#include "base/Json.h"
#include "base/Records.h"

#include <functional>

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
    /// Writes a text or throws.
    using Stream = std::function<void(const QByteArray& text)>;

    CliOutput(Stream results, Stream errors) : m_results(std::move(results)), m_errors(std::move(errors)) {}

    template <class Record>
    void Write(const Record& record) const
    {
        WriteLine(WriteJson(record, JsonNames::SnakeCase, JsonText::Utf8));
    }
    void WriteLine(const QByteArray& text) const { m_results(text + '\n'); }

    /// Returns the exit code.
    int Error(const CliError& error) const;

    /// Writes something beside the answers, for the person at the terminal. Never throws.
    void Prompt(const QByteArray& text) const;

private:
    const Stream m_results;
    const Stream m_errors;
};

}
