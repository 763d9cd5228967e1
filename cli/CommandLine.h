#pragma once

#include <QStringList>

namespace Quillmere {

/// Runs the whole program: `words` are those behind its name. Returns the exit code.
int RunCommandLine(const QStringList& words);

}
