#pragma once

#include "base/DateTime.h"

#include <QString>

#include <map>

namespace Quillmere {

struct Announcement;

/// Remembers which announcements the user is done with, and until when, in "announcement-read.txt". A new revision is
/// to be read again.
class ReadAnnouncements
{
public:
    /// Reads the file in the program's data folder. A missing or unreadable one counts as empty.
    explicit ReadAnnouncements(const QString& dataFolder);

    /// Whether the announcement is valid now, and the user isn't done with it.
    bool IsUnread(const Announcement& announcement, const DateTime& now) const;
    /// Notes until when the user is done with the announcement. Where this can't be saved, it holds for this run.
    void Remember(const Announcement& announcement, const DateTime& until, const DateTime& now);

private:
    void Load();
    void Save(qint64 now) const;

    const QString m_file;
    std::map<QString, qint64> m_until; // Unix time in seconds
};

}
