#pragma once

#include <QString>

#include <stop_token>

class QWindow;

namespace Quillmere {

// What the desktop's own programs do with a file. These calls wait for them: make them on a worker.

/// Shows the file in its folder.
void RevealFile(const QString& path);

/// Opens a file, or a folder, with the program that the user chose for its kind. A program's description (".desktop")
/// is shown in its folder instead: some desktops start what it describes, and it may come from a stranger.
void OpenFile(const QString& path);

/// Opens a web address with the user's browser. Any other address is `ErrorKind::Argument`: it could start any program.
void OpenAddress(const QString& address);

/// False when the desktop has no window for a file's properties.
bool ShowFileProperties(const QString& path);

/// Lets the user choose a program that opens the file, and returns when that is done or was dismissed. False when the
/// desktop has no such choice.
bool OpenFileWith(const QString& path, const QString& owner, std::stop_token stop);

/// The name of a window, to be passed to `OpenFileWith` as the owner; empty where windows have none. For the UI thread.
QString OwnerName(const QWindow* window);

}
