#pragma once

#include <QString>

namespace Quillmere::NativeMessage {

/// Writes a message to the standard error output and shows it in a window, without waiting for the user. Only a part
/// of the program that can be missed needs the display: Qt ends whoever doesn't reach it.
void Show(const QString& text, const QString& caption);

}
