#pragma once

#include <QString>

namespace Quillmere {

class Arguments;
class Program;

/// Asks the person at the terminal, who sees nothing of it.
QString ReadPasswordFromTerminal(const Program& program, const Arguments& arguments);

/// Takes the first line of what is piped in.
QString ReadPasswordFromPipe(const Program& program);

}
