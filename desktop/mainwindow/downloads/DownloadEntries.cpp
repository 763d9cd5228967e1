#include "desktop/mainwindow/downloads/DownloadEntries.h"

#include "desktop/panels/DownloadProgressRing.h"
#include "desktop/panels/NavigationPane.h"
#include "ui/Icon.h"
#include "ui/Window.h"

#include <algorithm>

namespace Quillmere {

using enum DownloadPhase;

namespace {

constexpr int Gap = 4;

}

DownloadEntries::DownloadEntries(Window& frame, DownloadTaskPanel::Actions actions)
    : m_navigation(new NavigationItem("下载任务", [this] { Toggle(m_navigation); })),
      m_ring(m_navigation->Cells()->Add(new DownloadProgressRing(22, {.Column = 0, .Visible = false}))),
      m_status(new Button(
          "", [this] { Toggle(m_status); },
          {.Height = 24, .MinHeight = 0, .Padding = {4, 0}, .H = Align::Right, .FontSize = 12, .Style = "flat"})),
      m_panel(new DownloadTaskPanel([&] {
          actions.Close = [this] { ClosePanel(); };
          return actions;
      }()))
{
    m_navigation->setObjectName("downloadEntry");
    m_status->setObjectName("downloadStatus");
    m_panel->KeepLayoutInside();
    m_panel->Show(false);
    m_panel->setParent(&frame);
    frame.FrameRendered.Add(this, [this] { PlacePanel(); }); // what it stands beside may have moved
    frame.PreviewKeyDown.Add(this, [this](KeyPress& key) {
        if (!IsPanelOpen() || !key.Is({}, Qt::Key_Escape))
            return;
        ClosePanel();
        key.Handled = true;
    });
}

void DownloadEntries::Render(const DownloadPresentation& download)
{
    m_phase = download.Phase;
    m_isSeen = IsPanelOpen();
    m_panel->Render(download);
    PlacePanel();
    const bool isOnItsWay = m_phase >= Preparing && m_phase <= Paused;
    m_ring->Render(download);
    m_ring->Show(isOnItsWay);
    m_navigation->Picture()->Show(!isOnItsWay);
    m_status->SetText(download.Summary());
    UpdateStatus();
}

void DownloadEntries::OpenPanel()
{
    if (!IsPanelOpen())
        Toggle(m_navigation);
}

void DownloadEntries::Toggle(Element* anchor)
{
    if (IsPanelOpen())
        return ClosePanel();
    m_anchor = anchor;
    m_isSeen = true;
    m_panel->raise();
    m_panel->Show(true);
    PlacePanel();
    m_panel->FocusClose();
}

void DownloadEntries::ClosePanel()
{
    Element* const anchor = std::exchange(m_anchor, nullptr);
    UpdateStatus();
    if (m_panel->HasFocus())
        (anchor == m_status && !IsStatusShown ? m_navigation : anchor)->Focus();
    m_panel->Show(false);
}

/// Puts the panel beside the navigation's entry or above the status bar's, as far as there is room.
void DownloadEntries::PlacePanel()
{
    if (!IsPanelOpen())
        return;
    const QWidget& area = *m_panel->parentWidget();
    const QSize size = m_panel->Measure(area.size()).boundedTo(area.size());
    const QRect anchor(area.mapFromGlobal(m_anchor->mapToGlobal(QPoint())), m_anchor->size());
    const QPoint corner = m_anchor == m_status ? anchor.topRight() - QPoint(size.width() - 1, size.height() + Gap)
                                               : anchor.topRight() + QPoint(1 + Gap, 0);
    m_panel->setGeometry(QRect(QPoint(std::clamp(corner.x(), 0, area.width() - size.width()),
                                      std::clamp(corner.y(), 0, area.height() - size.height())),
                               size));
}

void DownloadEntries::UpdateStatus()
{
    IsStatusShown = (m_phase >= Preparing && m_phase <= Failed) || m_anchor == m_status;
}

}
