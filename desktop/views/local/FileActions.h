#pragma once

#include "desktop/views/local/FileCommands.h"
#include "desktop/views/local/FileWork.h"
#include "desktop/views/local/FolderManagement.h"

namespace Quillmere {

/// What users do with their own files and folders. An action is about those for which its menu or question was opened,
/// whatever is selected meanwhile.
class FileActions : public QObject
{
public:
    FileActions(const ViewContext& context, LocalLibrary& library, LocalBrowser& browser);

    void Run(FileCommand command, const FileChoice& choice);
    void OpenEntry(const LocalEntry& entry);
    /// Runs an action, and tells the user when it fails.
    void Do(Task<> action, const char* operation = "Guard");

    FolderActions ForFolders();

    Event<const QStringList&> UploadRequested;
    Event<const QStringList&> SubmitSelectedRequested;

private:
    void RunAnywhere(FileCommand command, const FileChoice& choice);

    /// Throws unless the user may work with all of them.
    Task<> Validate(QStringList paths);

    Task<> Open(QString path);
    Task<> OpenWith(LocalFile file);
    Task<> Reveal(LocalFile file);
    Task<> ShowProperties(LocalFile file);
    Task<> EditNotes(LocalFile file);
    Task<> Rename(LocalFile file);

    Task<> Cut(QStringList paths) { return CopyFiles(paths, true); }
    Task<> Copy(QStringList paths) { return CopyFiles(paths, false); }
    Task<> CopyFiles(QStringList paths, bool move);
    Task<> CopyPaths(QStringList paths);
    Task<> Recycle(QStringList paths) { return m_work.Recycle(paths); }
    Task<> Upload(QStringList paths);
    Task<> Submit(QStringList paths);

    Task<> Paste(QString folder) { return m_work.Paste(folder); }
    Task<> NewFolder(QString parent);
    Task<> AddFolder();

    /// Makes a change that takes no time. `change` returns the path of what the user goes on with.
    Task<> Change(std::function<QString(LocalLibraryStore&)> change, const char* message);

    const ViewContext& m_context;
    LocalLibrary& m_library;
    LocalBrowser& m_browser;
    FileWork m_work{m_context, m_library, m_browser};
};

}
