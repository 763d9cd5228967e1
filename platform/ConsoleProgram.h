#pragma once

#include <stop_token>

namespace Quillmere {

/// To be called first by console programs, once. From then on Ctrl+C and the other signals that ask a program to end
/// request a stop instead, and writing to an output that is closed fails.
void PrepareConsoleProgram(std::stop_source stop);

}
