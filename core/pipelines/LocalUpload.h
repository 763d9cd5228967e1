#pragma once

#include "core/drives/Drive.h"
#include "core/drives/LocalUploadPlan.h"
#include "core/service/Patience.h"
#include "core/service/ReportPace.h"
#include "platform/InputFile.h"

#include <functional>
#include <map>
#include <memory>

namespace Quillmere {

/// Files and folders of this computer on their way into one of the user's drives, in as many tries as that takes. Each
/// arrives once: a try goes on where the one before has ended, and repeats what may have arrived under its old request
/// id. While a worker runs it, it is the worker's alone.
class LocalUpload
{
public:
    struct Target
    {
        std::shared_ptr<const Quillmere::Drive> Drive;
        QString Folder; // by id

        bool operator==(const Target&) const = default;
    };

    LocalUpload(CurrentSession session, const Target& target, const QStringList& paths, const Patience& patience);

    /// Gets in Chinese how far it is: each item, and in between as often as people can read.
    using Teller = std::function<void(const QString& text)>;
    /// Makes one try, which blocks and outlasts lost connections. Files that have changed since the last one go as they
    /// are now; those that change meanwhile end it.
    void Run(const Teller& tell, std::stop_token stop);

    const Target& Into() const { return m_target; }
    size_t Count() const { return m_items.size(); }
    /// Whether a try has found out what is to be sent, and not all of that is in the drive yet.
    bool IsUnfinished() const { return m_done < Count(); }
    /// The item at which the last try has ended, while the upload is unfinished.
    const QString& Next() const { return m_items[m_done].Relative; }
    /// Names of files that were left out, because they were deleted before their turn.
    const QStringList& Deleted() const { return m_deleted; }

private:
    void GoOn(const Teller& tell, std::stop_token stop);
    void MakePlan(std::stop_token stop);
    void TakeChanges();
    void LeaveOutDeleted();
    void Send(const LocalUploadItem& item, const Teller& tell, std::stop_token stop);
    void MakeFolder(const LocalUploadItem& item, std::stop_token stop);
    void SendFile(const LocalUploadItem& item, const Teller& tell, std::stop_token stop);
    const QString& ParentOf(const LocalUploadItem& item) const;

    const CurrentSession m_session;
    const Target m_target;
    const QStringList m_paths;
    Patience m_patience;
    ReportPace m_pace;

    std::vector<LocalUploadItem> m_items; // folders before what they hold
    /// Whether a disk begins at the path: for the folders in which the items were chosen, and for items that are disks.
    std::map<QString, bool> m_places;
    size_t m_done = 0;  // so many of them are in the drive
    qint64 m_bytes = 0; // of those
    qint64 m_total = 0;
    QStringList m_deleted;
    std::map<QString, QString> m_folders; // their ids in the drive, by `Relative`

    // For the item behind those that are done; empty before it was sent.
    QString m_request;
    InputFile::Version m_version; // of the file that the request is for
};

}
