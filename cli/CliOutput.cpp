#include "cli/CliOutput.h"

#include "base/Errors.h"

#include <QIODevice>

namespace Quillmere {

void CliOutput::WriteLine(const QByteArray& text) const
{
    const QByteArray line = text + '\n';
    if (m_results.write(line) != line.size())
        throw Exception(ErrorKind::Io, "standard output: " + m_results.errorString());
}

int CliOutput::Error(const CliError& error) const
{
    // Where even this can't be written, the exit code tells it alone.
    m_errors.write(WriteJson(CliFailure{error}, JsonNames::SnakeCase, JsonText::Utf8) + '\n');
    return error.ExitCode;
}

void CliOutput::Prompt(const QByteArray& text) const
{
    m_errors.write(text);
}

}
