/*
 * Opens the record of the user's files once, on a worker, and shares the result or the failure
 * with all callers of Open. Changes wait for that opening, run on a worker and bring back the list
 * of added folders, which is assigned to Folders only after the worker is done. Noting that a file
 * was opened bypasses Change, so the folders aren't read again for it.
 */
#include "desktop/views/local/LocalLibrary.h"

#include "base/Clock.h"
#include "platform/Folders.h"

namespace Quillmere {

namespace {

QStringList FoldersOf(const LocalLibraryStore& store)
{
    const List<QString> roots = store.Roots();
    return {roots.begin(), roots.end()};
}

}

Task<LocalLibrary::Store> LocalLibrary::Open()
{
    // Only the first caller starts the reading; one that comes while it runs finds the flag set
    // and just waits.
    if (!std::exchange(m_isOpening, true))
        Spawn(this, Read());
    while (!m_store && !m_failure)
        co_await Happened(this, this, m_opened);
    if (m_failure)
        std::rethrow_exception(m_failure);
    co_return Store(m_store);
}

Task<> LocalLibrary::Read()
{
    try {
        const auto [store, folders] = co_await OnWorker(this, [folder = m_folder] {
            const auto opened = std::make_shared<LocalLibraryStore>(folder);
            return std::pair(opened, FoldersOf(*opened));
        });
        m_store = store;
        Folders = folders;
    } catch (const std::exception&) {
        m_failure = std::current_exception();
    }
    // Raised after a failure too, since callers of Open wait for either outcome and would
    // otherwise never wake.
    m_opened();
}

Task<> LocalLibrary::Change(std::function<void(LocalLibraryStore&)> change)
{
    const Store store = co_await Open();
    Folders = co_await OnWorker(this, [=] {
        change(*store);
        return FoldersOf(*store);
    });
}

Task<QString> LocalLibrary::AddFolder(QString folder)
{
    co_await Change([=](LocalLibraryStore& store) { store.AddRoot(folder); });
    co_return co_await OnWorker(this, &WithCanonicalParent, folder);
}

Task<> LocalLibrary::RemoveFolder(QString folder)
{
    return Change([=](LocalLibraryStore& store) { store.RemoveRoot(folder); });
}

Task<> LocalLibrary::TrackDownload(QString path, QUuid documentId, QUuid versionId, QString sha256)
{
    return Change([=](LocalLibraryStore& store) { store.TrackDownload(path, documentId, versionId, sha256); });
}

Task<> LocalLibrary::TrackOpened(QString path)
{
    const Store store = co_await Open();
    co_await OnWorker(
        this, [=] { store->Update(path, [](LocalFileMetadata& about) { about.LastOpenedUtc = SystemClock.Now(); }); });
}

}
