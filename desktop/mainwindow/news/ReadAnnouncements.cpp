/*
 * Keeps, in a map and a text file, the second until which each announcement revision counts as
 * read. The constructor fills the map from the file and IsUnread asks the map alone. Remember
 * reads the file again, sets one entry and writes the whole list back.
 */
#include "desktop/mainwindow/news/ReadAnnouncements.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "core/service/News.h"

#include <algorithm>

namespace Quillmere {

namespace {

// With Id "a7", revision 2 gives "a7:2". Revision 3 then finds no entry in the map and counts as
// unread.
QString KeyOf(const Announcement& announcement)
{
    return announcement.Id + ":" + QString::number(announcement.Revision);
}

bool IsSpace(QChar character)
{
    return character.isSpace();
}

qint64 Seconds(const DateTime& time)
{
    return time.ToUnixTime() / std::chrono::seconds(1);
}

}

ReadAnnouncements::ReadAnnouncements(const QString& dataFolder) : m_file(dataFolder + "/announcement-read.txt")
{
    Load();
}

bool ReadAnnouncements::IsUnread(const Announcement& announcement, const DateTime& now) const
{
    const auto until = m_until.find(KeyOf(announcement));
    // The end is exclusive: an entry until second 100 still hides the announcement at 99, but no
    // longer at 100.
    return announcement.StartsAt <= now && now < announcement.EndsAt &&
           (until == m_until.end() || until->second <= Seconds(now));
}

void ReadAnnouncements::Remember(const Announcement& announcement, const DateTime& until, const DateTime& now)
{
    Load(); // another copy of the program may have written it
    m_until[KeyOf(announcement)] = Seconds(until);
    Save(Seconds(now));
}

// Merges the file into the map: its entries replace those with the same key, and the rest stay. So
// an entry that couldn't be saved survives the reload in Remember.
void ReadAnnouncements::Load()
{
    try {
        const QString text = ReadFile(m_file);
        for (const QString& line : text.split('\n', Qt::SkipEmptyParts)) {
            const QStringList parts = line.trimmed().split(' ');
            bool isNumber = false;
            // A line without a space has no second part, so an empty string is parsed here,
            // isNumber stays false and the line is skipped.
            const qint64 until = parts.value(1).toLongLong(&isNumber);
            if (parts.size() == 2 && isNumber)
                m_until[parts[0]] = until;
        }
    } catch (const Exception&) { // nothing was read yet
    }
}

/// Saves the list, without what has run out.
void ReadAnnouncements::Save(qint64 now) const
{
    QString text;
    for (const auto& [key, until] : m_until) {
        // Load accepts exactly two parts to a line. A key with a space in it would give three, so
        // it is left out of the file.
        if (until > now && std::ranges::none_of(key, &IsSpace))
            text += key + " " + QString::number(until) + "\r\n";
    }
    try {
        MakeFolderOf(m_file);
        ReplaceFile(m_file, text.toUtf8());
    } catch (const Exception&) { // it holds for this run
    }
}

}
