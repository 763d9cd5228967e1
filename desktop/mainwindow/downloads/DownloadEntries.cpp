#include "desktop/mainwindow/downloads/DownloadEntries.h"

#include "desktop/panels/DownloadProgressRing.h"
#include "desktop/panels/NavigationPane.h"
#include "ui/Icon.h"
#include "ui/Popup.h"
#include "ui/Theme.h"
#include "ui/Window.h"

namespace Quillmere {

using enum DownloadPhase;

DownloadEntries::DownloadEntries(Window& frame, DownloadTaskPanel::Actions actions)
    : m_navigation(new NavigationItem("下载任务", [this] { Toggle(m_navigation); })),
      m_ring(m_navigation->Cells()->Add(new DownloadProgressRing(22, {.Column = 0, .Visible = false}))),
      m_status(new Button(
          "", [this] { Toggle(m_status); },
          {.Height = 24, .MinHeight = 0, .Padding = {4, 0}, .H = Align::Right, .FontSize = 12, .Style = "flat"})),
      m_panel(new DownloadTaskPanel([&] {
          actions.Close = [this] { m_popup->Close(); };
          return actions;
      }())),
      m_popup(new Popup(&frame, m_panel, {.Border = Colors::Border}))
{
    m_popup->Closed.Add(this, [this] { ReturnFocus(); });
}

void DownloadEntries::Render(const DownloadPresentation& download)
{
    m_phase = download.Phase;
    m_panel->Render(download);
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

bool DownloadEntries::IsPanelOpen() const
{
    return m_popup->IsOpen();
}

void DownloadEntries::Toggle(Element* anchor)
{
    if (IsPanelOpen())
        return m_popup->Close();
    m_anchor = anchor;
    m_popup->Open(anchor, anchor == m_status ? Popup::Side::Above : Popup::Side::Beside);
    m_panel->FocusClose();
}

void DownloadEntries::ReturnFocus()
{
    Element* const anchor = std::exchange(m_anchor, nullptr);
    UpdateStatus();
    (anchor == m_status && !IsStatusShown ? m_navigation : anchor)->Focus();
}

void DownloadEntries::UpdateStatus()
{
    IsStatusShown = (m_phase >= Preparing && m_phase <= Failed) || m_anchor == m_status;
}

}
