#pragma once

#include <stop_token>

namespace Quillmere {

/// To be called first by programs that write to them: writing to an output that is closed then fails, instead of ending
/// the program or reaching another file.
void SecureStandardStreams();

/// To be called once, before the program starts a thread. From then on Ctrl+C and the other signals that ask a program
/// to end request a stop instead.
void RequestStopOnSignals(std::stop_source stop);

/// To be called last. Ends a program that a terminal waits for by its Ctrl+C, if there was one: only then does a shell
/// end the loop around it, too. Elsewhere callers read the exit code.
void EndByInterrupt();

}
