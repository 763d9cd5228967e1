#pragma once

#include <QStringList>

namespace Quillmere {

/// Starts a program that lives on without this one. False when it is not installed; one that fails at once throws.
bool StartProgram(const QStringList& command);

}
