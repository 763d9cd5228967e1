/*
 * Shows a batch of share items in a table, with a summary above it and a message and buttons
 * below. The dialog keeps only a reference to the items and doesn't change them. Its buttons call
 * the actions that the constructor received, and `Render` has to be called after a change to bring
 * the counts and the buttons up to date.
 */
#include "desktop/panels/BatchShareDialog.h"

#include "base/Text.h"
#include "desktop/shell/TimeText.h"
#include "ui/Accessibility.h"
#include "ui/Button.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

const Properties& CellLook()
{
    // Built on first use and then shared by the cells of this table.
    static const Properties look{.Margin = {8, 0}, .V = Center, .FontSize = 13, .Foreground = Colors::Text};
    return look;
}

std::function<ListCell(Bound<BatchShareItem>)> Text(std::function<QString(const BatchShareItem&)> text)
{
    return TextCell<BatchShareItem>(std::move(text), CellLook());
}

ListCell StatusCell(Bound<BatchShareItem> item)
{
    auto* text = new TextBlock({}, CellLook());
    // The cell is an element together with the function that fills it. The function reads the item
    // anew at each call, and the tooltip appears only when the message says more than the status
    // does.
    return {text, [=] {
                const QString status = item->Status();
                text->SetText(status);
                text->Set({.ToolTip = IsBlank(item->Message) || item->Message == status ? "" : item->Message});
            }};
}

Button* Action(const char* text, const QString& style, const std::function<void()>& click, int column)
{
    return new Button(text, click, {.Column = column, .Height = 34, .Padding = {12, 0}, .Style = style});
}

bool IsRetried(const BatchShareItem& item)
{
    // A cancelled item can be retried but isn't settled, a completed one is settled but not
    // retried, and a failed one is both.
    return item.State == BatchShareState::Failed || item.State == BatchShareState::Cancelled;
}

bool IsSettled(const BatchShareItem& item)
{
    // Settled items give the start button nothing to do. Cancelled and unconfirmed ones aren't
    // among them, so they keep it enabled.
    return item.State == BatchShareState::Failed || item.State == BatchShareState::Completed;
}

}

QString ExpiryOf(const BatchShareItem& item)
{
    return item.Share ? TimeText::Minute(item.Share->ExpiresAt) : "";
}

// `items` is kept by reference and must outlive the dialog.
BatchShareDialog::BatchShareDialog(Window* owner, ListItems<BatchShareItem>& items, const Actions& actions)
    : Window({.Title = "百度网盘批量分享", .Size = {860, 560}, .MinSize = {760, 460}, .Owner = owner}),
      m_items(items),
      m_summary(new TextBlock({}, {.FontSize = 13, .Wrap = true})),
      m_message(
          new TextBlock("可用 Ctrl / Shift 多选网盘文件；文件夹按一个项目分享。", {.FontSize = 13, .Wrap = true})),
      m_start(Action("开始分享", "primary", actions.Start, 0)),
      m_retry(Action("重试失败项", "", actions.RetryFailed, 1)),
      m_cancel(Action("取消队列", "", actions.Cancel, 2)),
      m_renew(Action("新建批次", "", actions.Renew, 3)),
      m_export(Action("导出 Excel", "secondary", actions.Export, 5))
{
    auto* header = WorkspaceVisuals::Header("百度网盘批量分享",
                                            "最多 30 次 / 分钟，可重试错误最多尝试 3 次；不确定结果只核验原任务。");
    // No button stands in column 4, whose star width takes the spare room and pushes the export
    // and close buttons to the right.
    auto* buttons =
        new Grid("auto,auto,auto,auto,*,auto,auto", "*", {.Spacing = 8},
                 {m_start, m_retry, m_cancel, m_renew, m_export, Action("关闭", "", [this] { Close(); }, 6)});
    SetContent(new Border(
        {.Background = Colors::White, .Padding = 20},
        new Rows("auto,auto,*,auto,34", {.RowSpacing = 12}, {header, m_summary, MakeTable(), m_message, buttons})));
    // `Render` disables the start button while the batch is busy and the cancel button while it
    // isn't, so each names the other as the one that takes over from it.
    m_start->SetSuccessor(m_cancel);
    m_cancel->SetSuccessor(m_start);
}

Element* BatchShareDialog::MakeTable()
{
    auto* table = new GridView<BatchShareItem>(m_items, {.Row = 42});
    table->SetColumns({
        {.Header = "文件名称", .Width = "*>=230", .Cell = Text([](const BatchShareItem& item) { return item.Name; })},
        {.Header = "状态", .Width = "140", .Cell = StatusCell},
        {.Header = "尝试次数", .Width = "80", .Cell = Text([](const BatchShareItem& item) {
                                                  return QString::number(item.Attempts);
                                              })},
        {.Header = "有效期至", .Width = "160", .Cell = Text([](const BatchShareItem& item) {
                                                   return item.Share ? ExpiryOf(item) : "—";
                                               })},
    });
    return table;
}

void BatchShareDialog::Render(bool isBusy)
{
    // Each match adds 1, and each count is a pass of its own over the list.
    const auto count = [this](const auto& matches) {
        int found = 0;
        for (int row = 0; row < m_items.Count(); row++)
            found += matches(m_items[row]);
        return found;
    };
    const auto in = [](BatchShareState state) {
        return [=](const BatchShareItem& item) { return item.State == state; };
    };
    const int open = count(in(BatchShareState::Unconfirmed));
    // The counts needn't add up to the total: with 5 items, 2 completed, 1 failed and 1
    // unconfirmed, the fifth is in some other state and appears only in the total.
    m_summary->SetText(QString("共 %1 项 · 完成 %2 · 失败 %3 · 待核验 %4")
                           .arg(m_items.Count())
                           .arg(count(in(BatchShareState::Completed)))
                           .arg(count(in(BatchShareState::Failed)))
                           .arg(open));
    m_start->SetText(open > 0 ? "继续 / 核验结果" : "开始分享");
    // With 2 completed and 1 failed out of 3, all are settled: starting is off and retrying is on.
    // An empty batch allows neither, as 0 is not less than 0.
    m_start->Enable(!isBusy && count(IsSettled) < m_items.Count());
    m_retry->Enable(!isBusy && count(IsRetried) > 0);
    m_cancel->Enable(isBusy);
    m_renew->Enable(!isBusy);
    m_export->Enable(!isBusy);
}

void BatchShareDialog::ShowMessage(const QString& text)
{
    m_message->SetText(text);
    Announce(this, text);
}

}
