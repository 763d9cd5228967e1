#pragma once

#include <QString>

namespace Quillmere {

class Arguments;
class Program;

/// Asks the person at the terminal for the password, without showing what they type.
QString ReadPasswordFromTerminal(const Program& program, const Arguments& arguments);

/// Takes the first line of what is piped in.
QString ReadPasswordFromPipe(const Program& program);

}
