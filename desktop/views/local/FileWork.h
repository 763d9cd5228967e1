#pragma once

#include "desktop/shell/LocalShell.h"
#include "platform/FileTransfers.h"

namespace Quillmere {

class FileWorkWindow;
class LocalBrowser;
class LocalLibrary;
struct LocalTransferPlan;
struct ViewContext;

/// Work on many of the user's files, one at a time. When it takes longer than a moment, a small window tells how far it
/// is and lets the user cancel it. Nothing is ever replaced or deleted for good.
class FileWork : public QObject
{
public:
    FileWork(const ViewContext& context, LocalLibrary& library, LocalBrowser& browser);

    /// Whether other work is going on. The user is told so, and sees it.
    bool Refuses();

    /// Pastes what the clipboard holds.
    Task<> Paste(QString folder);
    Task<> Recycle(QStringList paths);

private:
    struct End
    {
        int Done = 0; // items
        int Arrived = 0;
        QSet<QString> Pasted = {}; // paths
        /// A cancellation, if the user wished it.
        std::exception_ptr Failure = {};
    };
    struct EndTexts;

    /// Plans the transfer, and asks what to do when names are taken. None if the user thinks better of it.
    Task<std::optional<LocalTransferPlan>> Plan(LocalClipboardFiles files, QString folder);
    Task<End> Transfer(LocalClipboardFiles files, LocalTransferPlan plan);
    Task<> KeepRest(quint32 clipboard, LocalTransferPlan plan, int arrived);
    void TellEnd(const End& end, const EndTexts& texts);

    /// Runs the work on a worker. If it hangs on a dead disk, it is left behind soon after it was cancelled.
    Task<End> Run(std::function<void(FileProgress& progress, const std::stop_token& stop)> work);
    Task<> ShowWhenLong(std::shared_ptr<FileProgress> progress, std::stop_token end);
    void ShowWindow();
    void Cancel();

    const ViewContext& m_context;
    LocalLibrary& m_library;
    LocalBrowser& m_browser;
    bool m_isRunning = false;
    std::stop_source m_stop;
    QPointer<FileWorkWindow> m_window;
};

}
