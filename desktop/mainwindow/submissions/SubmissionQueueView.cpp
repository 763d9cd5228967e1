/*
 * Shows the upload queue with buttons for each file and a footer for the whole batch. Clicks don't
 * alter the view's data: they call the uploads or raise an event for the owner. When the queue,
 * the running state or the service's readiness changes, Render takes a fresh copy of the items and
 * brings list, summary and footer into line with it. Cells are built once with a closure beside
 * them, which writes the bound item's present values into the widgets.
 */
#include "desktop/mainwindow/submissions/SubmissionQueueView.h"

#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionFormats.h"
#include "core/service/Display.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/submissions/SubmissionColor.h"
#include "desktop/mainwindow/submissions/SubmissionUploads.h"
#include "desktop/panels/ListPlaceholder.h"
#include "ui/Kit.h"

#include <algorithm>

namespace Quillmere {

namespace {

using Item = SubmissionQueueItem;

/// Where the file comes from, or what it belongs to.
QString OriginOf(const Item& item)
{
    // The source in a drive takes precedence over the document the file belongs to. Any provider
    // other than "quark" is shown as Baidu.
    if (item.CloudSource)
        return item.CloudSource->Provider == "quark" ? "夸克网盘投稿" : "百度网盘投稿";
    return item.Title.isEmpty() ? "" : "补充资料 · " + (IsBlank(item.DocumentNo) ? item.Title : item.DocumentNo);
}

/// How much is uploaded, in percent.
double ProgressOf(const Item& item)
{
    // A size of zero gives 0 instead of a division by zero. 30 of 120 bytes give 25, and an
    // uploaded count above the size stays at 100.
    return item.Size > 0 ? std::clamp(100.0 * double(item.Uploaded) / double(item.Size), 0.0, 100.0) : 0;
}

QString StatusOf(const Item& item)
{
    const bool isMoving = item.State == "running" && item.Uploaded > 0 && item.Size > 0;
    // The cast cuts off the fraction, so 999 of 1000 bytes read 99% and 100% appears only when all
    // bytes are counted as uploaded.
    return isMoving ? item.Message + " · " + QString::number(int(ProgressOf(item))) + "%" : item.Message;
}

ListCell NameCell(Bound<Item> item)
{
    auto* name = new OverflowText({}, {.FontSize = 13, .Foreground = Colors::Text});
    auto* origin = new OverflowText({}, {.FontSize = 12, .Foreground = Colors::Secondary});
    return {new VStack({.Spacing = 2, .Margin = {8, 0}, .V = Center}, {name, origin}), [=] {
                // simplified() turns line breaks and runs of spaces into single spaces, which
                // keeps the name on one line of the fixed row height.
                name->SetText(item->DisplayName().simplified());
                const QString from = OriginOf(*item);
                origin->SetText(from.simplified());
                origin->Show(!from.isEmpty());
            }};
}

ListCell StatusCell(Bound<Item> item)
{
    auto* status = new OverflowText({}, {.FontSize = 12});
    auto* progress = new ProgressBar({.Height = 4});
    return {new VStack({.Spacing = 4, .Margin = {8, 0}, .V = Center}, {status, progress}), [=] {
                status->SetText(StatusOf(*item));
                // The service's verdict outweighs the local state: an item that is "done" here but
                // "rejected" there gets the error colour.
                status->Set(
                    {.Foreground = SubmissionColor(item->ServerStatus.isEmpty() ? item->State : item->ServerStatus)});
                progress->SetValue(ProgressOf(*item));
                // Without a known size the bar would stand at 0 throughout, so it is left out and
                // the message alone tells the state.
                progress->Show(item->State == "running" && item->Size > 0);
            }};
}

Button* FooterButton(Button* button)
{
    button->Set({.Height = 30, .FontSize = 12, .Style = "flat"});
    return button;
}

QString Summary(const std::vector<Item>& items)
{
    qint64 size = 0;
    qsizetype processed = 0;
    for (const Item& item : items) {
        size += item.Size;
        // The comparison adds 0 or 1. Items that are "done", "indexed" and "failed" therefore
        // count as 2 processed, while all three add to the size.
        processed += item.State == "done" || item.State == "indexed";
    }
    const QString all = QString::number(items.size()) + " 个文件 · " + Display::Size(size);
    return processed == 0 ? all : all + " · 已处理 " + QString::number(processed);
}

}

SubmissionQueueView::SubmissionQueueView(MainWindowState& state, SubmissionUploads& uploads)
    : Rows("*,auto", {.RowSpacing = 8}),
      m_state(state),
      m_uploads(uploads),
      m_list(new GridView(m_items, {.Row = 44, .Header = 30})),
      m_placeholder(MakePlaceholder()),
      m_requirements(WorkspaceVisuals::Note(
          "支持 PDF、Office、TXT/CSV、DWG/DXF、图片及 ZIP/RAR/7Z。文档和图片每份不超过 100 MiB，图纸和压缩包不超过 "
          "500 MiB；每批最多 100 个文件。",
          {.Visible = false})),
      m_summary(new OverflowText({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_clear(FooterButton(new OneClickButton("清理已完成", [this] { m_uploads.RemoveFinished(); }))),
      m_pause(FooterButton(new OneClickButton("暂停上传", [this] { m_uploads.Pause(); }))),
      m_submit(new OneClickButton("提交文件", [this] { m_uploads.Start(); },
                                  {.Style = "primary", .Height = 32, .FontSize = 13, .Padding = {14, 0}}))
{
    Add(MakeList());
    Add(MakeFooter());
    // Submitting shows the pause button and disables this one, and the end of the run reverses
    // that, so each names the other as its successor. The clear button can vanish with the last
    // finished item and names the list.
    m_submit->SetSuccessor(m_pause);
    m_pause->SetSuccessor(m_submit);
    m_clear->SetSuccessor(m_list);
    // The uploads and the state exist apart from this view, so the handlers are registered under
    // `this`.
    for (Event<>* change : {&uploads.Changed, &uploads.IsRunning.Changed, &state.SubmissionsEnabled.Changed})
        change->Add(this, [this] { Render(); });
    // The events tell of later changes only, so the present state has to be drawn once here.
    Render();
}

Element* SubmissionQueueView::MakeList()
{
    m_list->SetColumns({
        {.Header = "文件名称", .Width = "*>=200", .Cell = NameCell},
        {.Header = "大小", .Width = "88", .Cell = TextCell<Item>([](const Item& item) {
                                              return Display::Size(item.Size);
                                          })},
        {.Header = "状态 / 进度", .Width = "226", .Cell = StatusCell},
        {.Header = "操作", .Width = "160", .Cell = [this](Bound<Item> item) { return MakeActions(item); }},
    });
    m_list->SetOverlay(m_placeholder);
    return WorkspaceVisuals::Frame(m_list);
}

// Runs within the constructor's initializers, when later members aren't set yet. The handlers
// reach members through `this` only on a click, which is why this works.
Element* SubmissionQueueView::MakePlaceholder()
{
    auto* invitation = new ListPlaceholder("secondary");
    invitation->Tell(
        {"选择要分享的资料", "上传并通过审核后，资料会进入公共资料库。", "添加文件", [this] { AddingWanted(); }});
    auto* requirements = new OneClickButton("支持格式与大小限制 ›", [this] { ShowRequirements(); },
                                            {.Style = "flat", .Height = 28, .FontSize = 12, .H = Center});
    return new Border({.Background = Colors::White},
                      new VStack({.Spacing = 12, .V = Center}, {invitation, requirements}));
}

Element* SubmissionQueueView::MakeFooter()
{
    auto* requirements = FooterButton(new OneClickButton("投稿要求", [this] { ShowRequirements(); }));
    auto* rights = WorkspaceVisuals::Note(
        "提交即确认有权供平台审核和公开分发；网盘文件逐个校验后上传，已收录内容自动跳过。", {.FontSize = 11});
    return new VStack(8, {m_requirements, rights,
                          new Columns("*,auto,auto,auto,auto", {.Spacing = 8, .Height = 32},
                                      {m_summary, requirements, m_clear, m_pause, m_submit})});
}

/// Makes the buttons of a row. A click can bring another button below the pointer, so a double-click counts as one.
ListCell SubmissionQueueView::MakeActions(Bound<Item> item)
{
    // A copy goes out, since the row may be bound to changed data while the owner still shows the
    // check. The other handlers read the item at the time of the click.
    auto* precheck = new OneClickButton("本机预检", [=, this] { PrecheckWanted(Item(*item)); });
    auto* retry = new OneClickButton("重试", [=, this] { m_uploads.Start(item->Id); });
    auto* cancel = new OneClickButton("移除", [=, this] { m_uploads.Cancel(item->Id); });
    auto* view = new OneClickButton("查看资料", [=, this] { DocumentWanted(QString(item->DocumentId)); });
    for (Button* button : {precheck, retry, cancel, view}) {
        button->Set({.Style = "flat", .Height = 28, .MinWidth = 0, .Padding = {6, 0}, .FontSize = 12});
        button->SetSuccessor(m_list);
    }
    return {new HStack({.Spacing = 4, .Margin = {2, 0}, .V = Center}, {precheck, retry, cancel, view}), [=, this] {
                precheck->Show(SubmissionFormats::Extension(item->DisplayName()) == "pdf");
                retry->Show(item->State == "failed" || item->State == "paused");
                // Retrying starts the uploads for this one item, so it is barred during a run and
                // while the service takes no submissions, as the submit button is.
                retry->Enable(!m_uploads.IsRunning && m_state.SubmissionsEnabled);
                cancel->Show(!item->IsFinished());
                // Both labels belong to the same call. The word merely tells whether an upload is
                // being broken off or a waiting item taken out.
                cancel->SetText(item->State == "running" ? "取消" : "移除");
                view->Show(!item->DocumentId.isEmpty());
            }};
}

// Works from one copy of the items, so that list, summary and buttons agree with each other. It
// may be called at any time and as often as needed, because each part is set anew from that copy
// and the two flags.
void SubmissionQueueView::Render()
{
    const std::vector<Item> items = m_uploads.Items();
    const bool isRunning = m_uploads.IsRunning;
    const auto pending = std::ranges::count_if(items, &Item::IsPending);
    // Must be read before Renew, which replaces the items and with them the count.
    const int before = m_items.Count();
    m_items.Renew(items, &Item::Id);
    // Going from 5 to 8 files first shows row 7, then row 5, so the first new one is sure to be
    // visible, with those after it as far as there is room. The first filling of an empty list
    // doesn't scroll.
    if (before > 0 && m_items.Count() > before) { // others were added: as many of them as fit
        m_list->BringIntoView(m_items.Count() - 1);
        m_list->BringIntoView(before);
    }
    m_placeholder->Show(items.empty());
    m_summary->SetText(Summary(items));
    m_clear->Show(std::ranges::any_of(items, &Item::IsFinished));
    // Finished items stay visible during a run, but they can't be cleared until it ends.
    m_clear->Enable(!isRunning);
    m_pause->Show(isRunning);
    m_submit->Show(pending > 0);
    m_submit->SetText("提交 " + QString::number(pending) + " 个文件");
    // With pending files the button stays visible though disabled, so the number waiting can be
    // read during a run or while the service is closed.
    m_submit->Enable(!isRunning && m_state.SubmissionsEnabled);
}

}
