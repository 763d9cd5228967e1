/*
 * Finds the installed programs that can open a file and starts the chosen one. ProgramsFor works
 * out the file's kinds once, reads the program descriptions in the application folders and keeps
 * those that fit, with the command already filled in for that file. So a Program belongs to the
 * path it was made for. The list follows the order in which descriptions are found, not how well a
 * program fits.
 */
#include "platform/desktop/Programs.h"

#include "base/Errors.h"
#include "platform/linux/desktop/StartProgram.h"

#include <QDir>
#include <QDirIterator>
#include <QLocale>
#include <QMap>
#include <QMimeDatabase>
#include <QProcess>
#include <QSet>
#include <QStandardPaths>
#include <QUrl>

namespace Quillmere {

namespace {

using Entry = QMap<QString, QString>;

/// The main group of a program's description, as the desktops define it.
Entry ReadEntry(const QString& path)
{
    QFile file(path);
    // A file that can't be read gives an empty entry, which Opens turns down for want of a Type.
    file.open(QFile::ReadOnly | QFile::Text);
    Entry entry;
    bool isMain = false;
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        const qsizetype equals = line.indexOf('=');
        // Other groups, such as those for extra actions, can have a Name and Exec of their own,
        // which would overwrite the main ones.
        if (line.startsWith('['))
            isMain = line == "[Desktop Entry]";
        else if (isMain && equals > 0)
            entry[line.first(equals).trimmed()] = line.sliced(equals + 1).trimmed();
    }
    return entry;
}

QString LocalName(const Entry& entry)
{
    // With the locale zh_CN the order is Name[zh_CN], Name[zh], Name.
    const QString locale = QLocale().name();
    for (const QString& key : {"Name[" + locale + ']', "Name[" + locale.section('_', 0, 0) + ']'})
        if (entry.contains(key))
            return entry[key];
    return entry["Name"];
}

QStringList CommandFor(const Entry& entry, const QString& path)
{
    QStringList command;
    bool isNamed = false;
    // Split before the path goes in, so a path with spaces stays one argument: "viewer %f" with
    // "/tmp/a b.pdf" gives two words. A command without a place for the file gets the path at its
    // end.
    for (const QString& word : QProcess::splitCommand(entry["Exec"])) {
        const bool isFile = word == "%f" || word == "%F";
        const bool isAddress = word == "%u" || word == "%U";
        isNamed |= isFile || isAddress;
        if (isFile)
            command += path;
        else if (isAddress)
            command += QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded);
        else if (word.size() != 2 || !word.startsWith('%')) // the others tell icon and place
            command += QString(word).replace("%%", "%");
    }
    return isNamed ? command : command << path;
}

bool Opens(const Entry& entry, const QSet<QString>& kinds)
{
    const QStringList own = entry["MimeType"].split(';', Qt::SkipEmptyParts);
    return entry["Type"] == "Application" && entry["Terminal"] != "true" && entry["NoDisplay"] != "true" &&
           entry["Hidden"] != "true" && !entry["Exec"].isEmpty() && kinds.intersects({own.begin(), own.end()});
}

QSet<QString> KindsOf(const QString& path)
{
    const QMimeType kind = QMimeDatabase().mimeTypeForFile(path);
    // With its ancestors, a C source also finds programs that name just text/plain.
    const QStringList all = QStringList(kind.name()) + kind.aliases() + kind.allAncestors();
    return {all.begin(), all.end()};
}

}

std::vector<Program> ProgramsFor(const QString& path)
{
    const QSet<QString> kinds = KindsOf(path);
    std::vector<Program> programs;
    QSet<QString> seen; // a user's own description hides the system's of the same name
    for (const QString& folder : QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation))
        for (QDirIterator file(folder, {"*.desktop"}, QDir::Files, QDirIterator::Subdirectories); file.hasNext();) {
            const QString name = QDir(folder).relativeFilePath(file.next());
            if (seen.contains(name))
                continue;
            // Marked before Opens decides, so a user's description with Hidden=true also removes
            // the system's.
            seen += name;
            const Entry entry = ReadEntry(file.filePath());
            if (Opens(entry, kinds))
                programs.push_back({LocalName(entry), CommandFor(entry, path)});
        }
    return programs;
}

void Start(const Program& program)
{
    if (!StartProgram(program.Command))
        throw Exception(ErrorKind::NotFound, program.Name + " is not installed");
}

}
