#include "desktop/views/local/LocalLibraryView.h"

#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalFilesPanel.h"

namespace Quillmere {

LocalLibraryView::LocalLibraryView(const ViewContext& context)
    : m_context(context),
      m_library(context.DataFolder + "/LocalLibrary"),
      m_browser(m_context, m_library, [this] { m_actions.ForFolders().Add(); })
{
    m_browser.Moved += [this] {
        m_isTextStale = !m_isActive;
        if (m_isActive)
            m_context.SearchText = QString();
        Changed();
    };
    m_browser.Panel()->MenuWanted += [this](QPoint at) { OpenMenu(at); };
    m_browser.Panel()->Grid()->DoubleClick += [this](int row) { m_actions.OpenEntry(m_browser.Entries()[row]); };
    context.Frame.PreviewRightButton.Add(this, [this](RightButton& press) { TakeRightButton(press); });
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

void LocalLibraryView::Activate()
{
    m_isActive = true;
    if (std::exchange(m_isTextStale, false))
        m_context.SearchText = QString();
    Search();
}

void LocalLibraryView::FocusResults()
{
    m_browser.Panel()->Grid()->Focus();
}

void LocalLibraryView::SetWidth(int width)
{
    m_browser.Panel()->Resize(width);
}

void LocalLibraryView::TrackDownload(const QString& path, const QUuid& documentId, const QUuid& versionId,
                                     const QString& sha256)
{
    m_actions.Do(Track(path, documentId, versionId, sha256), "TrackDownload");
}

Task<> LocalLibraryView::Track(QString path, QUuid documentId, QUuid versionId, QString sha256)
{
    co_await m_library.TrackDownload(path, documentId, versionId, sha256);
    m_browser.Renew();
}

FileChoice LocalLibraryView::Choice(const QString& folder)
{
    return {m_browser.Entries().SelectedItems(), folder};
}

void LocalLibraryView::HandleKey(KeyPress& key)
{
    if (!m_browser.Panel()->Grid()->hasFocus()) // and none of its buttons
        return;
    const FileCommand command = CommandFor(key);
    if (command != FileCommand::None)
        m_actions.Run(command, Choice(m_browser.Place().Folder));
    key.Handled = command != FileCommand::None || MoveByKey(key);
}

/// Where the user goes, and what is selected there.
bool LocalLibraryView::MoveByKey(const KeyPress& key)
{
    if (key.Is({}, Qt::Key_Backspace) || key.Is(Qt::AltModifier, Qt::Key_Left))
        m_browser.Back();
    else if (key.Is(Qt::AltModifier, Qt::Key_Up))
        m_browser.Up();
    else if (key.Is({}, Qt::Key_Escape))
        m_browser.Entries().Select({});
    else if (key.Is(Qt::ShiftModifier, Qt::Key_F10) || key.Is({}, Qt::Key_Menu))
        OpenMenu(PlaceOfMenu());
    else
        return false;
    return true;
}

void LocalLibraryView::TakeRightButton(RightButton& press)
{
    LocalFileGrid* const grid = m_browser.Panel()->Grid();
    const QWidget* const target = m_context.Frame.childAt(press.Point);
    press.Handled = target && m_browser.Panel()->isAncestorOf(target);
    if (!press.Handled)
        return;
    if (press.IsUp)
        return OpenMenu({});
    grid->Focus();
    const int row = grid->IndexAt(grid->mapFrom(&m_context.Frame, press.Point));
    if (!m_browser.Entries().IsSelected(row))
        m_browser.Entries().Select({row});
}

Task<> LocalLibraryView::ShowFileMenu(std::optional<QPoint> at)
{
    FileChoice choice = Choice(m_browser.Place().Folder);
    if (choice.IsOne() && choice.Entries[0].File.IsDirectory)
        choice.Folder = choice.Entries[0].File.Path;
    const FileMenuState state{.CanPaste = m_context.Shell.HasFiles(),
                              .HasFolders = !m_library.Folders.Get().isEmpty(),
                              .CanUpload = m_actions.UploadRequested.IsHeard(),
                              .CanSubmit = m_actions.SubmitSelectedRequested.IsHeard()};
    const int command = co_await For(this, ShowMenu(&m_context.Frame, MenuFor(choice, state), at));
    m_actions.Run(FileCommand(command), choice);
}

/// Beside the row that the keyboard is on.
QPoint LocalLibraryView::PlaceOfMenu() const
{
    const LocalFileGrid* const grid = m_browser.Panel()->Grid();
    const QRect list = grid->BoxInWindow(), row = grid->BoxOf(grid->KeyboardRow());
    return list.topLeft() + QPoint(20, row.isEmpty() ? 32 : row.center().y());
}

}
