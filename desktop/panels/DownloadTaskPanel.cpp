#include "desktop/panels/DownloadTaskPanel.h"

#include "desktop/panels/DownloadProgressRing.h"
#include "ui/Icon.h"
#include "ui/OverflowText.h"
#include "ui/Theme.h"

namespace Quillmere {

namespace {

constexpr int LongestDetail = 44; // three lines

Button* Action(const QString& text, const char* style, std::function<void()> click)
{
    return new Button(text, std::move(click),
                      {.Height = 32, .MinWidth = 0, .Padding = {10, 0}, .FontSize = 13, .Style = style});
}

QColor ColorOf(DownloadPhase phase)
{
    switch (phase) {
    case DownloadPhase::Paused: return Colors::Warning;
    case DownloadPhase::Failed: return Colors::Error;
    case DownloadPhase::Completed: return Colors::Success;
    default: return Colors::Secondary;
    }
}

}

DownloadTaskPanel::DownloadTaskPanel(const Actions& actions)
    : Border({.Width = 320, .Padding = {12, 10}}),
      m_close(new Button(new Icon(AppIconKind::Close, 15, Colors::Secondary), actions.Close,
                         {.Width = 28, .Height = 28, .Padding = 0, .Style = "flat", .ToolTip = "关闭"})),
      m_pause(Action("暂停", "flat", actions.Pause)),
      m_cancel(Action("取消", "flat", actions.Cancel)),
      m_retry(Action("重试下载", "secondary", actions.Retry)),
      m_openFolder(Action("打开文件夹", "flat", actions.OpenFolder)),
      m_openFile(Action("打开文件", "secondary", actions.OpenFile)),
      m_actions(new HStack({.H = Align::Right, .Spacing = 6}, {m_pause, m_cancel, m_retry, m_openFolder, m_openFile})),
      m_ring(new DownloadProgressRing(34)),
      m_name(new OverflowText({}, {.FontSize = 14, .Weight = 700, .Foreground = Colors::Text})),
      m_state(new TextBlock({}, {.FontSize = 12})),
      m_amount(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary})),
      m_detail(new OverflowText({}, {.MaxHeight = LongestDetail, .FontSize = 12, .Wrap = true})),
      m_empty(new TextBlock("暂无下载任务", {.Margin = {0, 1, 0, 6}, .FontSize = 12, .Foreground = Colors::Secondary})),
      m_task(MakeTask())
{
    auto* title = new TextBlock("下载任务", {.V = Center, .FontSize = 16, .Weight = 700, .Foreground = Colors::Text});
    SetContent(new VStack(8, {new Columns("*,28", {title, m_close}), m_empty, m_task}));
    Render({});
}

Element* DownloadTaskPanel::MakeTask()
{
    auto* lines = new VStack(2, {m_name, m_state, m_amount});
    return new VStack(8, {new Columns("36,*", {.Spacing = 8}, {m_ring, lines}), m_detail, m_actions});
}

void DownloadTaskPanel::Render(const DownloadPresentation& download)
{
    using enum DownloadPhase;
    const DownloadPhase phase = download.Phase;
    m_empty->Show(phase == Empty);
    m_task->Show(phase != Empty);
    RenderActions(download);
    m_ring->Render(download);
    m_name->SetText(download.Name);
    m_state->SetText(download.StateWithPercent({Downloading, Paused, Failed}));
    m_state->Set({.Foreground = ColorOf(phase)});
    const QString speed = download.Speed();
    m_amount->SetText(speed.isEmpty() ? download.Amount() : download.Amount() + " · " + speed);
    m_amount->Show(phase == Downloading || phase == Paused);
    m_detail->SetText(download.Detail);
    m_detail->Set({.Foreground = phase == Failed ? Colors::Error : Colors::Secondary});
    m_detail->Show(!download.Detail.isEmpty());
}

void DownloadTaskPanel::RenderActions(const DownloadPresentation& download)
{
    m_retry->SetText(download.RetryText());
    m_pause->Show(download.CanPause && !download.Cloud);
    m_cancel->Show(download.CanCancel);
    m_retry->Show(download.CanRetry);
    m_openFolder->Show(download.CanOpen);
    m_openFile->Show(download.CanOpen);
    m_actions->Show(m_pause->IsShown() || download.CanCancel || download.CanRetry || download.CanOpen);
}

}
