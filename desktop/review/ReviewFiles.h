#pragma once

#include "base/Json.h"

#include <chrono>
#include <functional>

namespace Quillmere {

class Window;

/// Where reviews leave what they tell test drivers, and what they work with. Names hold the process's number, and the
/// temporary folder belongs to all users: nothing of another's is followed or touched.
namespace ReviewFiles {

/// A window's file: "quillmere-<window>-4242.json" in the temporary folder.
QString PathFor(const QString& window);

/// The folder of this process in the temporary folder's `area`, which nobody else can read. Throws with a message for
/// the user when somebody else has taken the place.
QString MakeFolder(const QString& area);
/// Removes what an earlier process with the same number has left. Else this run would begin with that.
void RemoveLeftovers();

/// Replaces the file as a whole, so that a driver never reads half of it. Doesn't wait for the disk.
void Publish(const QString& path, const QByteArray& json);
/// The same for a file that can be left to the next time.
bool TryPublish(const QString& path, const QByteArray& json);

/// Tells of a window as it is drawn next, if its file can be written. Empty content leaves that as it is.
void Tell(const Window& window, const QString& path, const std::function<QByteArray()>& content);
/// The same from the window's appearance on at this interval, and once more when it has closed.
void Follow(Window& window, const QString& path, std::chrono::milliseconds interval,
            const std::function<QByteArray()>& content);

template <class Record>
QByteArray ToJson(const Record& record)
{
    return WriteJson(record, JsonNames::CamelCase);
}

}
}
