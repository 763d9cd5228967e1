#pragma once

#include "desktop/panels/ListPlaceholder.h"
#include "desktop/views/local/LocalListing.h"
#include "ui/ListItems.h"

namespace Quillmere {

class Button;
class ComboBox;
class FolderPath;
class FolderTabs;
class LocalFileGrid;
class OverflowText;
class TextBlock;
class Window;

/// The user's own files as the user sees them: folders and path above the list, and what there is to say below it.
class LocalFilesPanel : public Border
{
public:
    LocalFilesPanel(Window& frame, ListItems<LocalEntry>& entries, const Observable<QStringList>& added);

    LocalFileGrid* Grid() const { return m_grid; }
    FileFormat Format() const;

    void ShowPlace(const LocalPlace& place, bool canGoBack);
    /// Says why there are no files. Without a title the files are seen.
    void ShowPlaceholder(const ListPlaceholder::State& state);
    /// Says why the files can't be shown, in place of all that is here.
    void TellUnreadable(const QString& reason);
    void ShowStatus(const QString& text);
    void ShowCount(const QString& text);
    void OfferMore(bool isMore);
    /// Fits the content to the width of the whole view.
    void Resize(int width);

    /// The user wants to see this folder; an empty path stands for all files.
    Event<const QString&> FolderWanted;
    Event<> BackWanted;
    Event<> UpWanted;
    Event<> RefreshWanted;
    /// The user wants the menu. Carries the place in the window where it should open.
    Event<QPoint> MenuWanted;
    Event<> FormatChanged;
    Event<> MoreWanted;

private:
    Element* Tools();
    Element* Foot();

    const Observable<QStringList>& m_added;
    FolderTabs* const m_folders;
    FolderPath* const m_path;
    ComboBox* const m_format;
    Button* const m_menu;
    LocalFileGrid* const m_grid;
    ListPlaceholder* const m_placeholder = new ListPlaceholder;
    OverflowText* const m_status;
    TextBlock* const m_count;
    Button* const m_more;
    Element* const m_rows;
};

}
