#include "cli/CliOutput.h"

#include "base/Errors.h"

namespace Quillmere {

int CliOutput::Error(const CliError& error) const
{
    // Where even this can't be written, the exit code tells it alone.
    Prompt(WriteJson(CliFailure{error}, JsonNames::SnakeCase, JsonText::Utf8) + '\n');
    return error.ExitCode;
}

void CliOutput::Prompt(const QByteArray& text) const
{
    try {
        m_errors(text);
    } catch (const Exception&) {
    }
}

}
