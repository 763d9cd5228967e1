#pragma once

#include "desktop/panels/DownloadTaskPanel.h"

namespace Quillmere {

class DownloadProgressRing;
class NavigationItem;
class Popup;
class Window;

/// Where the main window shows its download: an entry of the navigation and one of the status bar. Both open the panel
/// with the task.
class DownloadEntries : public QObject
{
public:
    /// `actions` needs no `Close`.
    DownloadEntries(Window& frame, DownloadTaskPanel::Actions actions);

    NavigationItem* Navigation() const { return m_navigation; }
    /// The status bar's content, and whether there is anything in it to see.
    Element* Status() const { return m_status; }
    Observable<bool> IsStatusShown = false;

    void Render(const DownloadPresentation& download);
    void OpenPanel();
    bool IsPanelOpen() const;

private:
    void Toggle(Element* anchor);
    void ReturnFocus();
    void UpdateStatus();

    NavigationItem* const m_navigation;
    DownloadProgressRing* const m_ring;
    Button* const m_status;
    DownloadTaskPanel* const m_panel;
    Popup* const m_popup;
    DownloadPhase m_phase = DownloadPhase::Empty;
    Element* m_anchor = nullptr; // while the panel is open
};

}
