#pragma once

#include "core/drives/FolderProgress.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

struct FileDownload;
struct ShareContext;
struct ShareDrive;
struct ShareImport;
struct ShareInspect;
struct ShareItem;
struct ShareJob;

/// Saves what a share link holds into one of the user's drives, and from there onto this computer. There is one for
/// each drive.
class ShareImports
{
public:
    /// Fetches an item as in `ShareSource`, for whoever is signed in at the moment.
    using Fetch = std::function<QString(const CurrentSession& session, const ShareItem& item, const QString& target,
                                        const FileDownload& options, std::stop_token stop)>;
    using PartialSize = std::optional<qint64> (*)(const ShareItem& item, const QByteArray& checkpoint);

    ShareImports(const RequestFrame& frame, const ShareDrive& drive, Fetch fetch, PartialSize partialSize)
        : m_frame(frame), m_drive(drive), m_fetch(std::move(fetch)), m_partialSize(partialSize)
    {
    }

    const ShareDrive& Drive() const { return m_drive; }

    ShareContext Context(const QString& session, std::stop_token stop) const;
    /// Begins a job, or finds the one that the same request has begun before.
    ShareJob Inspect(const QString& session, const ShareInspect& share, std::stop_token stop) const;
    ShareJob Job(const QString& session, const QString& id, std::stop_token stop) const;
    /// Lets the service save the files into the drive.
    ShareJob Start(const QString& session, const QString& id, std::stop_token stop) const;

    /// Fetches the saved files. Until this ends, however it ends, the import belongs to it; it is saved in `folder`.
    void Download(const CurrentSession& session, ShareImport& import, const QString& folder,
                  const FolderProgressReceiver& progress, std::stop_token stop) const;

private:
    template <class Reply>
    Reply Ask(const QByteArray& method, const QString& path, const QString& session, std::stop_token stop) const;

    const RequestFrame& m_frame;
    const ShareDrive& m_drive;
    const Fetch m_fetch;
    const PartialSize m_partialSize;
};

}
