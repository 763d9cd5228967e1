#pragma once

#include <stop_token>

namespace Quillmere {

/// To be called first by console programs: writing to an output that is closed then fails, instead of ending the
/// program or reaching another file.
void SecureStandardStreams();

/// To be called once, before the program starts a thread. From then on Ctrl+C and the other signals that ask a program
/// to end request a stop instead.
void RequestStopOnSignals(std::stop_source stop);

}
