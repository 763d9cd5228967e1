#include "desktop/views/local/FileWorkWindow.h"

#include "desktop/panels/DialogFrame.h"
#include "ui/Kit.h"

namespace Quillmere {

FileWorkWindow::FileWorkWindow(Window& owner, std::function<void()> cancel)
    : Window({.Title = "文件操作", .Size = {360, 130}, .Fixed = true, .Owner = &owner}),
      m_text(new TextBlock("正在处理文件…")),
      m_bar(new ProgressBar({.Height = 6})),
      m_cancel(DialogFrame::Action("取消", "secondary", cancel))
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    m_cancel->Set({.H = Align::Right});
    SetContent(new Border({.Background = Colors::White, .Padding = 20}, new VStack(12, {m_text, m_bar, m_cancel})));
    Closed += std::move(cancel);
}

void FileWorkWindow::Tell(double share)
{
    m_bar->SetValue(100 * share);
}

void FileWorkWindow::TellFlushing()
{
    m_text->SetText("正在写入磁盘…");
}

void FileWorkWindow::TellCancelled()
{
    m_text->SetText("正在取消…");
    m_cancel->Enable(false);
}

}
