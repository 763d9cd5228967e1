#pragma once

namespace Quillmere {

/// Keeps a crash from writing a core file, which would hold the user's password and session. Programs that are started
/// for the user keep their limit. Debug builds write core files.
void ForbidCoreFiles();

}
