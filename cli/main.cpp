#include "cli/CommandLine.h"

int main(int count, char** words)
{
    QStringList arguments;
    for (int i = 1; i < count; i++)
        arguments += QString::fromLocal8Bit(words[i]);
    return Quillmere::RunCommandLine(arguments);
}
