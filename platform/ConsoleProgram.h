#pragma once

#include <stop_token>

namespace Quillmere {

/// Makes writing to a closed output fail, instead of ending the program or reaching another file. To be called first by
/// programs that write to the standard streams.
void SecureStandardStreams();

/// Turns Ctrl+C, and the other signals that ask a program to end, into a request to stop. A program that still runs
/// twelve seconds later is ended all the same. To be called once, before the program starts a thread.
void RequestStopOnSignals(std::stop_source stop);

/// Ends the program by its Ctrl+C, if there was one and a terminal waits for it: only then does a shell end the loop
/// around it, too. Elsewhere callers read the exit code. To be called last.
void EndByInterrupt();

}
