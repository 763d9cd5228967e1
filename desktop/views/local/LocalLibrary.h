#pragma once

#include "core/local/LocalLibraryStore.h"
#include "ui/Tasks.h"

#include <QStringList>

namespace Quillmere {

/// The record of the user's own files, for the UI thread, which must never wait for a disk: it answers from a copy, and
/// changes the record on workers. Failures carry messages for the user.
class LocalLibrary : public QObject
{
public:
    using Store = std::shared_ptr<LocalLibraryStore>;

    explicit LocalLibrary(const QString& folder) : m_folder(folder) {}

    /// The record for calls on workers. It is opened at the first call; when that fails, every call does.
    Task<Store> Open();

    bool IsOpen() const { return m_store != nullptr; }
    /// Whether the record couldn't be opened, for example as it is damaged or of a newer program.
    bool IsUnreadable() const { return bool(m_failure); }

    /// The added folders, as they were last seen.
    Observable<QStringList> Folders = {};

    /// Adds a folder. Returns where it really lies.
    Task<QString> AddFolder(QString folder);
    Task<> RemoveFolder(QString folder);
    Task<> TrackDownload(QString path, QUuid documentId, QUuid versionId, QString sha256);
    Task<> TrackOpened(QString path);

private:
    Task<> Read();
    /// Changes the record, and then looks at the folders again.
    Task<> Change(std::function<void(LocalLibraryStore&)> change);

    const QString m_folder;
    bool m_isOpening = false;
    Store m_store;
    std::exception_ptr m_failure;
    Event<> m_opened;
};

}
