/*
 * Keeps the day of the last notice and the service's cursor in a small text file that several
 * copies of the program share. TryDispatch takes a lock, reads the file again, writes the new day
 * and then shows the notice; if that isn't shown, it puts the old state back. The work on the file
 * runs on a worker.
 */
#include "desktop/mainwindow/news/CatalogAdditionsCheckpoint.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/FileLock.h"

#include <QFile>

namespace Quillmere {

namespace {

constexpr char DateForm[] = "yyyy-MM-dd";
constexpr qsizetype LongestCursor = 256;

bool IsUsable(const QString& cursor)
{
    // A line break inside the cursor would spoil the form of two lines, so such a cursor is
    // refused both on reading and before writing.
    return !cursor.isEmpty() && cursor.size() <= LongestCursor && !cursor.contains('\n') && !cursor.contains('\r');
}

/// Reads the file's two lines, the date and the cursor.
std::optional<CatalogAdditionsCheckpoint> Parse(QString text)
{
    text.replace("\r\n", "\n");
    if (text.endsWith('\n'))
        text.chop(1);
    const QStringList lines = text.split('\n');
    const QDate date = QDate::fromString(lines[0], DateForm);
    // Writing the date out again and comparing accepts exactly the form that Write produces.
    if (lines.size() != 2 || date.toString(DateForm) != lines[0] || !date.isValid() || !IsUsable(lines[1]))
        return {};
    return CatalogAdditionsCheckpoint{date, lines[1]};
}

FileLock Lock(const QString& path)
{
    // The lock file lies beside the checkpoint, so the folder must be there first.
    MakeFolderOf(path);
    return FileLock(path + ".lock");
}

std::optional<CatalogAdditionsCheckpoint> ReadStored(const QString& path)
{
    return QFile::exists(path) ? Parse(ReadFile(path)) : std::nullopt;
}

void Write(const QString& path, const std::optional<CatalogAdditionsCheckpoint>& checkpoint)
{
    // Without a checkpoint the file is removed, which brings back the state before the first
    // notice.
    if (checkpoint)
        ReplaceFile(path, (checkpoint->Date.toString(DateForm) + "\r\n" + checkpoint->Cursor + "\r\n").toUtf8());
    else if (!QFile::remove(path))
        throw Exception(ErrorKind::Io, path);
}

}

std::optional<CatalogAdditionsCheckpoint> CatalogAdditionsCheckpoint::Read(const QString& path)
{
    try {
        return ReadStored(path);
    } catch (const Exception&) {
        return {};
    }
}

/// The day is claimed on the disk before the notice is shown: after a crash it is missing, not there twice.
Task<CatalogAdditionsCheckpoint::Outcome>
CatalogAdditionsCheckpoint::TryDispatch(QObject* owner, QString path,
                                        std::optional<CatalogAdditionsCheckpoint> expected,
                                        CatalogAdditionsCheckpoint next, std::function<bool()> dispatch)
{
    if (!IsUsable(next.Cursor))
        co_return {false, expected};
    // Follows what the file holds at each step, so that the handler below can report it. If
    // undoing the claim fails, the answer is the claimed day.
    std::optional<CatalogAdditionsCheckpoint> stored = expected;
    try {
        const FileLock lock = co_await OnWorker(owner, &Lock, path);
        stored = co_await OnWorker(owner, &ReadStored, path);
        // The caller's knowledge may be old: if it expects 4 March and another copy has written 5
        // March, nothing is shown and the caller learns of 5 March.
        if (stored != expected || (stored && stored->Date == next.Date))
            co_return {false, stored};
        co_await OnWorker(owner, &Write, path, next);
        stored = next;
        if (dispatch())
            co_return {true, next};
        // Undoes the claim, so that a later check can still show the notice today. The lock is
        // held until then, and no other copy takes the claim for a notice that was shown.
        co_await OnWorker(owner, &Write, path, expected);
        co_return {false, expected};
    } catch (const Exception&) {
        co_return {false, stored};
    }
}

}
