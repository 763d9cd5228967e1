/*
 * Writes the JSON files in which reviews tell of their windows, and makes and clears their folders
 * in the temporary folder. `Follow` ties a window's events and a timer to `Tell`, which lays the
 * window out, asks for the content and passes it to `TryPublish`, a wrapper of `Publish` that
 * forgives file errors. As names differ by process number alone, `RemoveLeftovers` has to run
 * before this process makes or writes anything.
 */
#include "desktop/review/ReviewFiles.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "ui/StrayClicks.h"
#include "ui/Window.h"

#include <QCoreApplication>
#include <QDir>
#include <QTimer>

#include <cerrno>
#include <cstdio>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// An area that is given to `MakeFolder` but missing here isn't cleared by `RemoveLeftovers`.
constexpr const char* Areas[] = {"tarvane-settings", "tarvane-ui-v3", "tarvane-ui-v5", "submission-ui-review"};

QString ProcessNumber()
{
    return QString::number(QCoreApplication::applicationPid());
}

// Compares the folder's owner with that of /proc/self, which is this process's user. A link is
// refused even if it leads to a folder of ours, and a missing folder fails `isDir`.
void RequireOwn(const QString& folder)
{
    const QFileInfo found(folder);
    const bool isOwn = found.isDir() && !found.isSymLink() && found.ownerId() == QFileInfo("/proc/self").ownerId();
    if (!isOwn)
        throw Exception::ForUser(ErrorKind::AccessDenied, folder + " 不可用：请用 TMPDIR 指定另一个临时文件夹。");
}

void MakeOwn(const QString& folder)
{
    // This also fails when the folder exists already, so its result decides nothing; the check
    // after it does.
    QDir().mkdir(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    RequireOwn(folder);
}

}

QString ReviewFiles::PathFor(const QString& window)
{
    return QDir::tempPath() + "/quillmere-" + window + "-" + ProcessNumber() + ".json";
}

QString ReviewFiles::MakeFolder(const QString& area)
{
    const QString place = QDir::tempPath() + "/" + area;
    MakeOwn(place);
    const QString folder = place + "/" + ProcessNumber();
    MakeOwn(folder);
    return folder;
}

void ReviewFiles::RemoveLeftovers()
{
    const QDir temporary = QDir::temp();
    for (const char* area : Areas) {
        const QString place = temporary.filePath(area);
        if (!QFileInfo::exists(place))
            continue;
        // Throws before anything is removed, so nothing beneath somebody else's folder or a link
        // is deleted.
        RequireOwn(place);
        QDir(place + "/" + ProcessNumber()).removeRecursively();
    }
    // The last "*" also finds the ".json.tmp" of a run that ended between writing and renaming.
    const QStringList files =
        temporary.entryList({"quillmere-*-" + ProcessNumber() + ".json*"}, QDir::Files | QDir::System | QDir::Hidden);
    for (const QString& file : files)
        QFile::remove(temporary.filePath(file)); // where it is another's, that fails, and `Publish` tells
}

void ReviewFiles::Publish(const QString& path, const QByteArray& json)
{
    const QString next = path + ".tmp";
    QFile::remove(next);
    QFile file(next); // made anew: a link that somebody has laid there leads nowhere
    errno = 0;
    // Unbuffered, so that a full disk shows in the count that `write` returns, not later in
    // `close`.
    const bool isWritten =
        file.open(QIODevice::WriteOnly | QIODevice::NewOnly | QIODevice::Unbuffered) && file.write(json) == json.size();
    file.close();
    if (!isWritten || std::rename(QFile::encodeName(next), QFile::encodeName(path)) != 0)
        ThrowSystemError(errno, path);
    StrayClicks::ExpectClicks();
}

bool ReviewFiles::TryPublish(const QString& path, const QByteArray& json)
{
    try {
        Publish(path, json);
        return true;
    } catch (const Exception& error) {
        if (!IsFileError(error.Kind()))
            throw;
        return false;
    }
}

void ReviewFiles::Tell(const Window& window, const QString& path, const std::function<QByteArray()>& content)
{
    window.Content()->LayoutNow(); // a driver clicks where the file says
    if (const QByteArray json = content(); !json.isEmpty())
        TryPublish(path, json);
}

void ReviewFiles::Follow(Window& window, const QString& path, std::chrono::milliseconds interval,
                         const std::function<QByteArray()>& content)
{
    const auto tell = [=, &window] { Tell(window, path, content); };
    auto* timer = new QTimer(&window);
    timer->callOnTimeout(tell);
    const auto begin = [=, &window] {
        // Both events below lead here. The first to come starts the timer, and later frames find
        // it active; after closing, a late call mustn't start it again.
        if (timer->isActive() || window.IsClosed())
            return;
        tell();
        timer->start(interval);
    };
    // Before the first frame, the desktop may still move the window. Where none comes, the file does all the same.
    window.FrameRendered += begin;
    window.Loaded += [=] { QTimer::singleShot(1s, timer, begin); };
    window.Closed += [=] {
        timer->stop();
        tell();
    };
}

}
