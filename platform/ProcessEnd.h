#pragma once

namespace Quillmere {

/// Ends the program although one of its threads hangs in the system, for example on a dead network drive. Not even a
/// kill ends such a thread, and as long as it is there, the system would keep the program's windows, connections and
/// locks. Here they go at once.
[[noreturn]] void LeaveHangingThreads(int exitCode);

}
