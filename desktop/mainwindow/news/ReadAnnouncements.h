#pragma once

#include "base/DateTime.h"

#include <QString>

#include <map>

namespace Quillmere {

struct Announcement;

/// Until when the user has done with which announcement, kept in "announcement-read.txt". A new revision is to be read
/// again.
class ReadAnnouncements
{
public:
    /// In the program's data folder. A missing or unreadable file counts as empty.
    explicit ReadAnnouncements(const QString& dataFolder);

    /// Only while the announcement holds.
    bool IsUnread(const Announcement& announcement, const DateTime& now) const;
    /// Where this can't be saved, it holds for this run.
    void Remember(const Announcement& announcement, const DateTime& until, const DateTime& now);

private:
    void Load();
    void Save(qint64 now) const;

    const QString m_file;
    std::map<QString, qint64> m_until; // Unix time in seconds
};

}
