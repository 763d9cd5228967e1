#pragma once

#include "core/service/CloudFiles.h"
#include "desktop/panels/ListPlaceholder.h"
#include "ui/GridView.h"

namespace Quillmere {

class Button;
struct CloudDrive;
class CloudFileTiles;
class CloudNavigationState;
class FolderPath;
class OverflowText;
class Window;

/// The user's cloud drives as the user sees them: a folder of one of them, as a list or as tiles.
class CloudFilesPanel : public Border
{
public:
    static constexpr int RowHeight = 32; // of the list, as its header's

    CloudFilesPanel(Window& frame, ListItems<CloudFile>& files);

    /// The list or the tiles.
    ListView& Shown() const;
    void ShowAsTiles(bool isTiles);
    /// How many files there are up to the last one in sight.
    int CountInSight() const;

    void ShowDrive(const CloudDrive& drive);
    void ShowPlace(const CloudNavigationState& place);
    void ShowCount(int count);
    /// Says why there are no files. Without a title the files are seen.
    void ShowPlaceholder(const ListPlaceholder::State& state);
    void ShowStatus(const QString& text);
    /// Offers more files. An empty text offers nothing.
    void OfferMore(const QString& text, bool isEnabled = true);
    void OfferUpload(bool isOffered);
    void EnableChanges(bool canUpload, bool canMakeFolders);
    /// Fits the content to the width of the whole view.
    void Resize(int width);
    bool IsNarrow() const { return m_isNarrow == true; }

    Event<const CloudDrive&> DriveWanted;
    /// The user wants to see a folder of the path. Carries its id.
    Event<const QString&> FolderWanted;
    Event<> BackWanted;
    Event<> UpWanted;
    Event<> RefreshWanted;
    Event<> MoreWanted;
    Event<> UploadWanted;
    Event<> NewFolderWanted;
    /// The user wants the menu. Carries the place in the window where it should open.
    Event<QPoint> MenuWanted;
    Event<bool> TilesWanted;
    /// The user has double-clicked this row.
    Event<int> OpenWanted;

private:
    Element* Head();
    Element* Tools();
    void SetColumns(bool isNarrow);
    void NameParts();

    Button* const m_baidu;
    Button* const m_quark;
    TextBlock* const m_count;
    FolderPath* const m_path;
    Button* const m_listButton;
    Button* const m_tilesButton;
    Button* const m_upload;
    Button* const m_newFolder;
    Button* const m_menu;
    GridView<CloudFile>* const m_list;
    CloudFileTiles* const m_tiles;
    const std::array<ListPlaceholder*, 2> m_placeholders; // over each
    OverflowText* const m_status;
    Button* const m_more;
    std::optional<bool> m_isNarrow;
};

}
