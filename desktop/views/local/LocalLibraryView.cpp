/*
 * Ties the browser of local files, the record about them and the actions on them to the workspace
 * that the program shows. Clicks, keys and the menu end in m_actions, while places and searches go
 * to m_browser. Titles double as entry names, so Title and Open must use the same texts. Changes
 * of the record pass through Track, which renews the list afterwards.
 */
#include "desktop/views/local/LocalLibraryView.h"

#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalFilesPanel.h"

namespace Quillmere {

// The callback for adding folders uses m_actions, which is constructed after m_browser, so the
// browser mustn't call it from its own constructor.
LocalLibraryView::LocalLibraryView(const ViewContext& context, const LocalFilesSetup& setup)
    : FileWorkspace(context),
      m_status(setup.Status),
      m_library(setup.Folder.isEmpty() ? context.DataFolder + "/LocalLibrary" : setup.Folder),
      m_browser(m_context, m_library, [this] { m_actions.ForFolders().Add(); }, setup.Delay)
{
    // Moving to another place clears the search text before the change is announced.
    m_browser.Moved += [this] {
        SetSearchText("");
        Changed();
    };
    m_browser.Panel()->MenuWanted += [this](QPoint at) { OpenMenu(at); };
    m_browser.Panel()->Grid()->DoubleClick += [this](int row) { m_actions.OpenEntry(m_browser.Entries()[row]); };
}

Element* LocalLibraryView::Root()
{
    return m_browser.Panel();
}

QString LocalLibraryView::Title() const
{
    switch (m_browser.Place().Scope) {
    case LocalScope::Recent: return "最近打开";
    case LocalScope::Downloaded: return "已下载文件";
    default: return "本地文件";
    }
}

void LocalLibraryView::Open(const QString& entry, bool)
{
    // The plain entry for local files does nothing if that is already the title, so an open folder
    // stays open. Coming from the files opened last, the titles differ and the view goes to all
    // files, as it does for an unknown entry.
    if (entry == "最近打开")
        m_browser.Navigate({LocalScope::Recent});
    else if (entry == "已下载文件")
        m_browser.Navigate({LocalScope::Downloaded});
    else if (entry != Title())
        m_browser.Navigate({});
}

QString LocalLibraryView::SearchHint() const
{
    return m_browser.Place().Scope == LocalScope::Downloaded ? "搜索已下载文件名称、路径或标签"
                                                             : "搜索本地文件名称、路径或标签";
}

void LocalLibraryView::Search()
{
    m_browser.Search(m_context.SearchText);
}

ListView& LocalLibraryView::List() const
{
    return *m_browser.Panel()->Grid();
}

void LocalLibraryView::SetWidth(int width)
{
    m_browser.Panel()->Resize(width);
}

void LocalLibraryView::TrackDownload(const QString& path, const QUuid& documentId, const QUuid& versionId,
                                     const QString& sha256)
{
    m_actions.Do(Track(m_library.TrackDownload(path, documentId, versionId, sha256)), "TrackDownload");
}

void LocalLibraryView::TrackOpened(const QString& path)
{
    m_actions.Do(Track(m_library.TrackOpened(path)), "TrackOpened");
}

Task<> LocalLibraryView::Track(Task<> change)
{
    // A failed change throws here, so the list is renewed only after a success; the error goes on
    // to the caller.
    co_await change;
    m_browser.Renew();
}

FileChoice LocalLibraryView::Choice(const QString& folder)
{
    return {m_browser.Selected(), folder};
}

bool LocalLibraryView::ActByKey(const KeyPress& key)
{
    // End counts whatever modifiers are held, A only with Ctrl.
    if (key.Is(Qt::ControlModifier, Qt::Key_A) || key.Key == Qt::Key_End) // then the list takes the key
        m_browser.ShowRest();
    const FileCommand command = CommandFor(key);
    if (command == FileCommand::None)
        return false;
    m_actions.Run(command, Choice(m_browser.Place().Folder));
    return true;
}

Task<> LocalLibraryView::ShowFileMenu(std::optional<QPoint> at)
{
    FileChoice choice = Choice(m_browser.Place().Folder);
    // With a single chosen folder, new files go into that folder instead of the open one. A mere
    // suggestion doesn't redirect them.
    if (m_browser.Entries().AreChosen() && choice.IsOne() && choice.Entries[0].File.IsDirectory)
        choice.Folder = choice.Entries[0].File.Path;
    const FileMenuState state{.CanPaste = m_context.Shell.HasFiles(),
                              .HasFolders = !m_library.Folders.Get().isEmpty(),
                              .CanUpload = m_actions.UploadRequested.IsHeard(),
                              .CanSubmit = m_actions.SubmitSelectedRequested.IsHeard(),
                              .IsSuggested = !m_browser.Entries().AreChosen()};
    // The command gets the choice taken before the menu opened, not a fresh reading of the
    // selection.
    const int command = co_await For(this, ShowMenu(&m_context.Frame, MenuFor(choice, state), at));
    m_actions.Run(FileCommand(command), choice);
}

}
