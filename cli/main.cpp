#include "cli/CommandLine.h"
#include "platform/ConsoleProgram.h"

int main(int count, char** words)
{
    QStringList arguments;
    for (int i = 1; i < count; i++)
        arguments += QString::fromLocal8Bit(words[i]);
    const int exitCode = Quillmere::RunCommandLine(arguments);
    Quillmere::EndByInterrupt();
    return exitCode;
}
