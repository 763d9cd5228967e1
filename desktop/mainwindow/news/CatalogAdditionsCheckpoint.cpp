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
    return !cursor.isEmpty() && cursor.size() <= LongestCursor && !cursor.contains('\n') && !cursor.contains('\r');
}

/// Two lines, the date and the cursor.
std::optional<CatalogAdditionsCheckpoint> Parse(QString text)
{
    text.replace("\r\n", "\n");
    if (text.endsWith('\n'))
        text.chop(1);
    const QStringList lines = text.split('\n');
    const QDate date = QDate::fromString(lines[0], DateForm);
    if (lines.size() != 2 || date.toString(DateForm) != lines[0] || !date.isValid() || !IsUsable(lines[1]))
        return {};
    return CatalogAdditionsCheckpoint{date, lines[1]};
}

std::optional<CatalogAdditionsCheckpoint> ReadStored(const QString& path)
{
    return QFile::exists(path) ? Parse(ReadFile(path)) : std::nullopt;
}

/// Without a wait for the disk, as this is the UI thread: after a power cut, the notice may come once more.
void Write(const QString& path, const std::optional<CatalogAdditionsCheckpoint>& checkpoint)
{
    QFile file(path);
    const QByteArray text =
        checkpoint ? (checkpoint->Date.toString(DateForm) + "\r\n" + checkpoint->Cursor + "\r\n").toUtf8() : "";
    const auto write = [&] {
        return file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && file.write(text) == text.size();
    };
    if (!(checkpoint ? write() : file.remove()))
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
CatalogAdditionsCheckpoint::Outcome
CatalogAdditionsCheckpoint::TryDispatch(const QString& path, const std::optional<CatalogAdditionsCheckpoint>& expected,
                                        const CatalogAdditionsCheckpoint& next, const std::function<bool()>& dispatch)
{
    if (!IsUsable(next.Cursor))
        return {false, expected};
    std::optional<CatalogAdditionsCheckpoint> stored = expected;
    try {
        MakeFolderOf(path);
        const FileLock lock(path + ".lock");
        stored = ReadStored(path);
        if (stored != expected || (stored && stored->Date == next.Date))
            return {false, stored};
        Write(path, next);
        stored = next;
        if (dispatch())
            return {true, next};
        Write(path, expected);
        return {false, expected};
    } catch (const Exception&) {
        return {false, stored};
    }
}

}
