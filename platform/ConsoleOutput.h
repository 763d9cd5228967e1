#pragma once

#include <QByteArray>

#include <stop_token>

namespace Quillmere {

/// Writes to a descriptor: a terminal, pipe or file. A reader that takes nothing holds the program only until a stop is
/// requested; what can be written is written even then.
void WriteToConsole(int file, const QByteArray& text, const std::stop_token& stop);

}
