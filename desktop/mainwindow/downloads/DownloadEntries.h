#pragma once

#include "desktop/panels/DownloadTaskPanel.h"

namespace Quillmere {

class DownloadProgressRing;
class NavigationItem;
class Window;

/// Where the main window shows its download: an entry of the navigation and one of the status bar. Both open and close
/// the panel with the task, which stands above the window's content and leaves the rest of the window usable.
class DownloadEntries : public QObject
{
public:
    /// `actions` needs no `Close`.
    DownloadEntries(Window& frame, DownloadTaskPanel::Actions actions);

    NavigationItem* Navigation() const { return m_navigation; }
    /// The status bar's content, and whether there is anything in it to see.
    Element* Status() const { return m_status; }
    Observable<bool> IsStatusShown = false;
    /// Keeps the panel within this area; else it may stand anywhere in the window.
    void KeepPanelWithin(Element* area) { m_panel->setParent(area); }

    void Render(const DownloadPresentation& download);
    void OpenPanel();
    void ClosePanel();
    bool IsPanelOpen() const { return m_anchor; }
    /// Whether the panel has shown the download as it is now.
    bool IsSeen() const { return m_isSeen; }

private:
    void Toggle(Element* anchor);
    void PlacePanel();
    void UpdateStatus();

    NavigationItem* const m_navigation;
    DownloadProgressRing* const m_ring;
    Button* const m_status;
    DownloadTaskPanel* const m_panel;
    DownloadPhase m_phase = DownloadPhase::Empty;
    QPointer<Element> m_anchor; // while the panel is open
    bool m_isSeen = false;
};

}
