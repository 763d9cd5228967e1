/*
 * Reads a workbook of links into drafts, previews them with counts and filters, and submits the
 * valid ones as one batch. The toolbar and submit buttons run their tasks through `Begin`, which
 * holds the busy flag meanwhile. Each import passes through `Take`, which replaces the drafts,
 * gives the batch a new id and redraws everything that depends on them. The table shows pointers
 * into the drafts, so the two must change in a fixed order.
 */
#include "desktop/mainwindow/usershares/UserShareUploadPanel.h"

#include "core/service/UserShareRecords.h"
#include "desktop/panels/LineCell.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

#include <algorithm>

namespace Quillmere {

namespace {

constexpr char FileFilter[] = "Excel 工作簿 (*.xlsx)";
// Has to equal the `State` that validation gives to a good row. It stands before `Counters`, which
// copies it while the file's statics are initialised in order.
const QString Valid = "有效";

struct Counter
{
    const char* Caption;
    QString State; // empty: all rows
    QColor Color;
};
// `m_counts` follows this order, so the label at index 2 counts the rows in the state 错误. The
// state texts also have to match the items of the result filter, which compares them as text.
const Counter Counters[] = {{"本次导入", "", Colors::Text},
                            {"有效记录", Valid, Colors::Success},
                            {"需要修改", "错误", Colors::Error},
                            {"重复记录", "重复", Colors::Warning}};

/// A pointer, so that lists needn't copy the drafts.
using Draft = const UserShareDraft*;

// Relies on `Counters` having an entry for each state that a draft can have, as the search result
// is dereferenced directly.
QColor StateColor(Draft draft)
{
    return std::ranges::find(Counters, draft->State, &Counter::State)->Color;
}

// The message of a valid row is no problem, so it gets no tooltip here, though the 说明 column still
// shows it.
QString Problem(Draft draft)
{
    return draft->State == Valid ? "" : draft->Message;
}

GridView<Draft>::Column TextColumn(const QString& header, const QString& width, QString UserShareDraft::* text)
{
    return {.Header = header, .Width = width, .Cell = LineCell<Draft>(text)};
}

/// Whether the filter, whose first item stands for all, lets the text pass.
bool Passes(const ComboBox& filter, const QString& text)
{
    // A negative index, with nothing selected, passes everything just as the first item does.
    return filter.SelectedIndex() <= 0 || filter.SelectedText() == text;
}

}

UserShareUploadPanel::UserShareUploadPanel(Window* owner, const Deployment& deployment, Actions actions)
    : Border({.Background = Colors::White, .Padding = 16, .Radius = 8}),
      m_owner(owner),
      m_workbook(deployment),
      m_actions(std::move(actions)),
      m_template(new Button("下载模板", [this] { Begin(&UserShareUploadPanel::SaveTemplate); },
                            {.Style = "secondary", .Height = 32})),
      m_import(new Button("导入 Excel", [this] { Begin(&UserShareUploadPanel::Import); },
                          {.Style = "primary", .Height = 32})),
      m_submit(new Button("提交分享", [this] { Begin(&UserShareUploadPanel::Submit); },
                          {.Style = "primary", .Width = 108, .Height = 32})),
      m_provider(new ComboBox({"全部网盘", "百度网盘", "夸克网盘"}, {.Height = 32, .MinWidth = 100})),
      m_result(new ComboBox({"全部结果", "有效", "错误", "重复"}, {.Height = 32, .MinWidth = 100})),
      m_placeholder(new ListPlaceholder),
      m_status(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary, .Wrap = true, .V = Center}))
{
    m_submit->setObjectName("submit");
    m_status->setObjectName("status");
    SetContent(
        new Rows("auto,auto,*,auto", {.RowSpacing = 8}, {MakeToolbar(), MakeCounters(), MakeTable(), MakeFoot()}));
    for (ComboBox* filter : {m_provider, m_result})
        filter->SelectionChanged += [this] { ShowRows(); };
    // Comes last because it fills the count labels and the placeholder, which must exist by then.
    // It gives the panel its empty state: zero counts, the import hint and a disabled submit
    // button.
    Take({});
}

Element* UserShareUploadPanel::MakeToolbar()
{
    return new Columns("*,auto", {.Spacing = 8},
                       {new HStack(8, {m_template, m_import}), new HStack(8, {m_provider, m_result})});
}

Element* UserShareUploadPanel::MakeCounters()
{
    auto* counters = new HStack(16);
    for (const Counter& counter : Counters) {
        auto* caption = new TextBlock(counter.Caption, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center});
        m_counts.push_back(
            new TextBlock({}, {.FontSize = 14, .Weight = 700, .Foreground = counter.Color, .V = Center}));
        counters->Add(new HStack({.Spacing = 4, .V = Center}, {caption, m_counts.back()}));
    }
    return new Border({.Background = Colors::Panel, .Radius = 8, .Padding = {8, 4}}, counters);
}

Element* UserShareUploadPanel::MakeTable()
{
    // The table is tied to `m_shown`, so later changes to that list are enough to change the rows.
    auto* table = new GridView(m_shown, {.Row = 40, .Header = 32});
    // The narrowest window has room for all of them.
    table->SetColumns({TextColumn("资料名称", "3*>=150", &UserShareDraft::Name),
                       {.Header = "校验结果",
                        .Width = "80",
                        .Cell = LineCell<Draft>(&UserShareDraft::State, {.Color = &StateColor, .ToolTip = &Problem})},
                       TextColumn("编号", "2*>=90", &UserShareDraft::Number),
                       TextColumn("网盘", "80", &UserShareDraft::Provider),
                       TextColumn("提取码", "72", &UserShareDraft::Code),
                       TextColumn("分享链接", "2*>=90", &UserShareDraft::Link),
                       TextColumn("说明", "4*>=160", &UserShareDraft::Message)});
    table->SetOverlay(m_placeholder);
    return WorkspaceVisuals::Frame(table);
}

Element* UserShareUploadPanel::MakeFoot()
{
    auto* cancel = new Button("取消", m_actions.Cancel, {.Style = "secondary", .Width = 80, .Height = 32});
    return new Columns("*,auto", {.Spacing = 12}, {m_status, new HStack(8, {cancel, m_submit})});
}

void UserShareUploadPanel::Begin(Task<> (UserShareUploadPanel::*task)())
{
    Spawn(this, [=, this]() -> Task<> {
        m_isBusy = true;
        ShowButtons();
        co_await (this->*task)();
        // Reached after failures too, because each of the tasks turns its standard exceptions into
        // a status text instead of letting them out.
        m_isBusy = false;
        ShowButtons();
    });
}

Task<> UserShareUploadPanel::SaveTemplate()
{
    try {
        const QString path =
            co_await SaveAs(m_owner, {"下载模板", "用户分享导入模板.xlsx", FileFilter, m_actions.PickNewWorkbook},
                            &UserShareWorkbook::Template);
        // An empty path means that no place was chosen. The status line then keeps what it said.
        if (!path.isEmpty())
            Tell("模板已保存：" + path);
    } catch (const std::exception&) {
        const QString reason = UserMessages::For(std::current_exception(), "user-shares.template", "");
        Tell(reason.isEmpty() ? "模板保存失败，请重新选择保存位置后重试。" : "模板保存失败：" + reason);
    }
}

Task<> UserShareUploadPanel::Import()
{
    try {
        const QString path = co_await m_actions.PickWorkbook(m_owner, "导入用户分享 Excel", FileFilter);
        if (path.isEmpty())
            co_return;
        Tell("正在读取…");
        Take(co_await OnWorker(this, &UserShareWorkbook::Read, m_workbook, path));
    } catch (const std::exception&) {
        // A failed import also drops the previous drafts, so that they can't be submitted beneath
        // the error. The order matters: `Take` writes a status text of its own, which the reason
        // then replaces.
        Take({});
        Tell(UserMessages::For(std::current_exception(), "user-shares.import",
                               "导入失败，请重新选择 Excel 文件后重试。"));
    }
}

Task<> UserShareUploadPanel::Submit()
{
    // Collected from all drafts, not from the rows shown: filtering the table doesn't change what
    // is submitted.
    std::vector<UserShareInput> rows;
    for (const UserShareDraft& draft : m_drafts) {
        if (draft.State == Valid)
            rows.push_back({draft.Name, draft.Number, draft.Link, draft.Code});
    }
    m_submit->SetText("提交中…");
    Tell("正在提交，请稍候…");
    try {
        // The id changes only in `Take`, so trying again after a lost connection sends the same
        // batch under the same id. The drafts stay after success as well.
        const UserShareImportResult result = co_await For(this, m_actions.Send({m_requestId, rows}));
        Tell(QString("提交完成：新增 %1 条待核验，修正 %2 条，重复 %3 条，错误 %4 条。")
                 .arg(result.Inserted)
                 .arg(result.Updated)
                 .arg(result.Duplicate)
                 .arg(result.Invalid));
        m_actions.Sent();
    } catch (const std::exception&) {
        Tell(UserMessages::OwnWords(std::current_exception(), "user-shares.submit", "连接失败，可使用同一批次重试。"));
    }
    m_submit->SetText("提交分享");
}

void UserShareUploadPanel::Take(Drafts drafts)
{
    // The shown rows point into `m_drafts`. They have to go before the assignment destroys the
    // drafts they point to.
    m_shown.Set({});
    m_drafts = std::move(drafts);
    m_requestId = QUuid::createUuid();
    for (size_t i = 0; i < m_counts.size(); i++) {
        const QString& state = Counters[i].State;
        // An empty state counts every row. With three valid, one faulty and one duplicate row, the
        // labels read 5, 3, 1 and 1.
        m_counts[i]->SetText(QString::number(std::ranges::count_if(
            m_drafts, [&](const UserShareDraft& draft) { return state.isEmpty() || draft.State == state; })));
    }
    ShowRows();
    Tell(m_drafts.empty() ? "支持 .xlsx · 最多 5000 行 / 10 MB · 百度、夸克官方链接"
                          : "仅提交有效记录，错误和重复行自动跳过；核验结果见“我的分享”。");
    ShowButtons();
}

void UserShareUploadPanel::ShowRows()
{
    std::vector<Draft> shown;
    for (const UserShareDraft& draft : m_drafts) {
        // A row has to pass both filters: with 夸克网盘 and 错误 selected, a faulty Baidu row stays
        // hidden.
        if (Passes(*m_provider, draft.Provider) && Passes(*m_result, draft.State))
            shown.push_back(&draft);
    }
    m_placeholder->Show(shown.empty());
    // An empty table has two causes that need different advice: nothing has been imported, or the
    // filters hide every row.
    if (m_drafts.empty())
        m_placeholder->Tell(
            {"选择 Excel，预览上传内容", "下载模板，填写名称、编号与分享链接，再导入 Excel 检查。提取码可选填。"});
    else
        m_placeholder->Tell({"没有符合筛选条件的记录", "调整网盘或校验结果筛选后，再查看导入明细。"});
    m_shown.Set(std::move(shown));
}

void UserShareUploadPanel::ShowButtons()
{
    m_template->Enable(!m_isBusy);
    m_import->Enable(!m_isBusy);
    // Needs at least one valid draft, so the button can't send an empty batch. Filters play no
    // part here either.
    m_submit->Enable(!m_isBusy && std::ranges::find(m_drafts, Valid, &UserShareDraft::State) != m_drafts.end());
}

void UserShareUploadPanel::Tell(const QString& text)
{
    m_status->SetText(text);
    Announce(this, text);
}

}
