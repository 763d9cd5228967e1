#pragma once

namespace Quillmere {

/// Keeps a crash from writing a core file, which would hold the user's password and session. Debug builds write core
/// files.
void ForbidCoreFiles();

/// Restores the limit that this program was started with, for a program that it starts in turn.
void AllowCoreFiles();

}
