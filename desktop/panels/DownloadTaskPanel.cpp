/*
 * Shows one download with its ring, texts and buttons, or a line saying that there is none. The
 * constructor builds all elements once, and Render afterwards changes only their texts, looks and
 * visibility. Render expects a presentation that has been through WithCapabilities, because the
 * Can flags decide which buttons appear. RenderActions also notes whether the shared button pauses
 * or retries, which its click handler looks up when pressed.
 */
#include "desktop/panels/DownloadTaskPanel.h"

#include "desktop/panels/DownloadProgressRing.h"
#include "ui/Icon.h"
#include "ui/OverflowText.h"
#include "ui/Theme.h"

namespace Quillmere {

namespace {

constexpr int LongestName = 40;   // two lines: the names of one family differ at their end
constexpr int LongestDetail = 51; // three lines

Button* Action(const QString& text, const char* style, std::function<void()> click)
{
    return new OneClickButton(text, std::move(click),
                              {.Height = 32, .MinWidth = 0, .Padding = {10, 0}, .FontSize = 13, .Style = style});
}

// The ring shows a preparing or running download in the accent colour; the state line stays in the
// secondary one.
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

// Members are initialized in the order of their declaration in the class, and that order matters.
// MakeActions needs the five buttons, and MakeTask needs m_actions, the ring and the text blocks.
// A member moved above one that it uses would read a pointer that isn't set yet.
DownloadTaskPanel::DownloadTaskPanel(const Actions& actions)
    : Border({.Width = 320, .Padding = {12, 10}, .Background = Colors::White, .Border = Rgb(0xCBD5E1), .Radius = 8}),
      m_close(new Button(new Icon(AppIconKind::Close, 15, Colors::Secondary), actions.Close,
                         {.Width = 28, .Height = 28, .Padding = 0, .Style = "flat", .ToolTip = "关闭"})),
      m_cancel(Action("取消", "flat", actions.Cancel)),
      m_pauseOrRetry(Action("", "flat", [=, this] { m_isPausable ? actions.Pause() : actions.Retry(); })),
      m_openFolder(Action("打开文件夹", "flat", actions.OpenFolder)),
      m_openFile(Action("打开文件", "secondary", actions.OpenFile)),
      m_actions(MakeActions()),
      m_ring(new DownloadProgressRing(34)),
      m_name(new OverflowText(
          {}, {.MaxHeight = LongestName, .FontSize = 14, .Weight = 700, .Foreground = Colors::Text, .Wrap = true})),
      m_state(new TextBlock({}, {.FontSize = 12})),
      m_amount(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary})),
      m_detail(new OverflowText({}, {.MaxHeight = LongestDetail, .FontSize = 12, .Wrap = true})),
      m_empty(new TextBlock("暂无下载任务", {.Margin = {0, 1, 0, 6}, .FontSize = 12, .Foreground = Colors::Secondary})),
      m_task(MakeTask())
{
    auto* title = new TextBlock("下载任务", {.V = Center, .FontSize = 16, .Weight = 700, .Foreground = Colors::Text});
    SetContent(new VStack(8, {new Columns("*,28", {title, m_close}), m_empty, m_task}));
    setObjectName("downloadPanel");
    m_close->setObjectName("close");
    m_cancel->setObjectName("cancel");
    m_pauseOrRetry->setObjectName("pauseOrRetry");
    m_openFile->setObjectName("open");
    m_openFolder->setObjectName("folder");
    m_ring->setObjectName("ring");
    m_name->setObjectName("name");
    // Starts in the empty state, so that no button or blank task line shows before the first real
    // download is told.
    Render({});
}

/// "取消" stands alone, so that it never comes to lie where another button was. The keyboard finds it last.
Element* DownloadTaskPanel::MakeActions()
{
    // Listed before m_cancel but placed in the second column: the list sets the order for the
    // keyboard, the columns the order on screen.
    auto* others =
        new HStack({.Column = 1, .H = Align::Right, .Spacing = 6}, {m_pauseOrRetry, m_openFolder, m_openFile});
    m_cancel->Set({.Column = 0});
    // Canceling can hide this button; the keyboard then goes on at the close button, which is
    // always there.
    m_cancel->SetSuccessor(m_close);
    // When a download completes, this button usually gives way to the open buttons, and the focus
    // moves to one of them.
    m_pauseOrRetry->SetSuccessor(m_openFile);
    return new Columns("auto,*", {others, m_cancel});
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
    // Paused and failed downloads tell their percentage, too, if it is known: the amount below is
    // hidden after a failure.
    m_state->SetText(download.StateWithPercent({Downloading, Paused, Failed}));
    m_state->Set({.Foreground = ColorOf(phase)});
    const QString speed = download.Speed();
    // Speed() is empty unless the download is running at 1 byte per second or more, so a paused
    // one shows the amount alone.
    m_amount->SetText(speed.isEmpty() ? download.Amount() : download.Amount() + " · " + speed);
    m_amount->Show(phase == Downloading || phase == Paused);
    m_detail->SetText(download.Detail);
    m_detail->Set({.Foreground = phase == Failed ? Colors::Error : Colors::Secondary});
    m_detail->Show(!download.Detail.isEmpty());
}

void DownloadTaskPanel::RenderActions(const DownloadPresentation& download)
{
    using enum DownloadPhase;
    // The range covers Preparing, Downloading and Paused by their order in the enum. With
    // IsPausing set, for example, a running download has CanCancel false and counts as stopping.
    const bool isStopping = download.Phase >= Preparing && download.Phase <= Paused && !download.CanCancel;
    // The next Render in another state enables the row again.
    m_actions->Enable(!isStopping);
    if (isStopping)
        return; // the buttons wait in their places
    // The click handler chooses between Pause and Retry by this flag, so it must change together
    // with the button's text.
    m_isPausable = download.CanPause;
    m_pauseOrRetry->SetText(m_isPausable ? "暂停" : download.RetryText());
    m_pauseOrRetry->Set({.Style = m_isPausable ? "flat" : "secondary"});
    m_pauseOrRetry->Show(m_isPausable || download.CanRetry);
    m_cancel->Show(download.CanCancel);
    m_openFolder->Show(download.CanOpen);
    m_openFile->Show(download.CanOpen);
    // Asks m_pauseOrRetry whether it is shown, so this has to follow its Show above. A row without
    // buttons would leave a gap in the stack.
    m_actions->Show(m_pauseOrRetry->IsShown() || download.CanCancel || download.CanOpen);
}

}
