/*
 * Shows a transfer between two drives: the source to browse, the target to choose, and a queue
 * with the state of each item. BindPlan fills the queue and the parent indices, and an item's
 * index in the plan is also its row in the queue, so progress and journal can name rows directly.
 * While the transfer runs, Progress touches only the item it leaves and the one it enters; Finish
 * then sets all rows from the journal. Many of the controls are made by the caller and only laid
 * out here.
 */
#include "desktop/views/transfers/CloudTransferWorkspace.h"

#include "core/pipelines/CloudTransferJournal.h"
#include "core/service/Display.h"
#include "ui/Button.h"
#include "ui/Panels.h"
#include "ui/ProgressBar.h"
#include "ui/WorkspaceVisuals.h"

#include <QKeyEvent>

namespace Quillmere {

namespace {

constexpr GridViewBase::Heights TableHeights{.Row = 30, .Header = 30};
// Progress compares reported phases with FileDone, so this text must match the one that the
// transfer reports, or finished files won't be marked.
const QString FileDone = "文件互传完成", ItemDone = "已完成";

TextBlock* Line(const QString& text = {})
{
    return new TextBlock(text, {.V = Center, .FontSize = 12, .Foreground = Colors::Secondary});
}

Element* Title(const QString& text)
{
    return new TextBlock(text, {.V = Center, .FontSize = 14, .Weight = 700});
}

Element* Pane(const char* name, Element* content)
{
    auto* pane =
        new Border({.Background = Colors::White, .Border = Colors::Border, .BorderThickness = 1, .Radius = 8}, content);
    pane->setObjectName(name);
    return pane;
}

QString SizeOf(const CloudFile& file, const char* ofFolder)
{
    // A folder has no size to show, so each list passes its own text for it.
    return file.IsDirectory ? ofFolder : Display::Size(file.SizeBytes);
}

/// The columns of a list of files. `file` finds the file of a row.
template <class Row>
std::vector<typename GridView<Row>::Column> FileColumns(const CloudFile& (*file)(const Row& row))
{
    // The cells keep a copy of the function pointer, so one set of columns serves rows that are
    // files and rows that contain one.
    return {{.Header = "名称", .Width = "*>=160", .Cell = TextCell<Row>([=](const Row& row) {
                                                      // Files get blanks where folders have the arrow,
                                                      // which keeps the names roughly in line.
                                                      return (file(row).IsDirectory ? "▸  " : "    ") + file(row).Name;
                                                  })},
            {.Header = "类型", .Width = "78", .Cell = TextCell<Row>([=](const Row& row) {
                                                  return file(row).IsDirectory ? "文件夹" : "文件";
                                              })},
            {.Header = "文件大小", .Width = "88", .Cell = TextCell<Row>([=](const Row& row) {
                                                      return SizeOf(file(row), "—");
                                                  })}};
}

/// Each item's path from the root on. Folders stand before what they hold.
std::vector<QString> PathsOf(const CloudTransferPlan& plan)
{
    std::vector<QString> paths;
    // Looks up the parent's finished path, which works only because parents come first. A root "A"
    // with parent -1 gives "A", and its child "b" with parent 0 gives "A/b".
    for (const CloudTransferItem& item : plan.Items)
        paths.push_back(item.Parent < 0 ? item.File->Name : paths[size_t(item.Parent)] + "/" + item.File->Name);
    return paths;
}

}

CloudTransferWorkspace::CloudTransferWorkspace(const Controls& controls)
    : Border({.Background = Colors::Surface}),
      m_sourceTable(new GridView<SourceRow>(m_source, TableHeights)),
      m_targetTable(new GridView<CloudFile>(m_targets, TableHeights)),
      m_queueTable(new GridView<QueueRow>(m_queue, TableHeights)),
      m_place(Line("正在统计来源…")),
      m_scope(Line("等待统计文件")),
      m_status(Line("就绪")),
      m_summary(Line()),
      m_sourceCount(Line()),
      m_targetCount(Line()),
      m_up(new Button("上一级", [this] { ShowFolder(m_parents[size_t(m_folder)]); }, {.Height = 28, .MinHeight = 0})),
      m_progress(new ProgressBar({.Height = 5, .V = Center}))
{
    // The button reads m_parents at m_folder, which is no valid index while no folder is open.
    // ShowFolder enables it once there is one.
    m_up->Enable(false);
    m_sourceTable->SetColumns(
        FileColumns<SourceRow>([](const SourceRow& row) -> const CloudFile& { return row.File; }));
    m_targetTable->SetColumns(FileColumns<CloudFile>([](const CloudFile& file) -> const CloudFile& { return file; }));
    MakeQueue();
    m_sourceTable->DoubleClick += [this](int row) { OpenSource(row); };
    m_targetTable->DoubleClick += [this](int row) { OpenTarget(row); };
    m_status->setObjectName("completion");
    SetContent(MakeContent(controls));
}

void CloudTransferWorkspace::MakeQueue()
{
    const auto state = [](Bound<QueueRow> row) {
        auto* text = new TextBlock({}, {.Margin = {8, 0}, .FontSize = 12});
        return ListCell{text, [=] {
                            // Completion wins over a phase that the row may still carry; a row
                            // with neither is waiting to start.
                            text->SetText(row->IsCompleted ? ItemDone : row->Phase.isEmpty() ? "等待开始" : row->Phase);
                            text->Set({.Foreground = row->IsCompleted ? Colors::Success : Colors::Secondary});
                        }};
    };
    m_queueTable->SetColumns(
        {{.Header = "传输文件 / 相对路径", .Width = "*>=260", .Cell = TextCell<QueueRow>([](const QueueRow& row) {
                                                                  return row.Path;
                                                              })},
         {.Header = "文件大小", .Width = "100", .Cell = TextCell<QueueRow>([](const QueueRow& row) {
                                                    return SizeOf(row.File, "目录");
                                                })},
         {.Header = "状态", .Width = "170", .Cell = state}});
}

Element* CloudTransferWorkspace::MakeContent(const Controls& controls)
{
    auto* header =
        new Columns("*,auto", {WorkspaceVisuals::Header("网盘互传", "核对来源和目标位置，再确认要传输的文件。"),
                               Line("文件经本机中转 · 同名文件自动重命名")});
    auto* arrow = new TextBlock("→", {.H = Center, .V = Center, .FontSize = 24, .Foreground = Colors::Accent});
    auto* foot = new Columns("*,auto,auto,auto,auto", {.Spacing = 8},
                             {new HStack(8, {controls.Cache, controls.CacheAction, controls.Abandon}), controls.Cancel,
                              controls.Confirm, controls.Hide, controls.Close});
    // The sizes belong to the children in order. The source and target share the row of 2* and the
    // queue has the one of *, so spare height is split two to one, but the upper row never falls
    // below 208.
    return new Rows("auto,2*>=208,28,*,30,auto,auto", {.Margin = 16, .RowSpacing = 8},
                    {header, new Columns("*,36,*", {MakeSource(controls), arrow, MakeTarget(controls)}),
                     new Columns("*,auto", {m_scope, m_summary}), Pane("queue", m_queueTable),
                     new Columns("*,160", {.Spacing = 12}, {m_status, m_progress}),
                     new Border({.Background = Colors::Panel, .Padding = 8, .Radius = 8}, controls.Detail), foot});
}

Element* CloudTransferWorkspace::MakeSource(const Controls& controls)
{
    Element* title = Title("来源  ·  " + controls.Source);
    title->Set({.Margin = {12, 0}});
    m_sourceCount->Set({.Margin = {12, 0}});
    return Pane("source",
                new Rows("34,32,*,26", {title, new Columns("*,72", {.Spacing = 8, .Margin = {10, 0}}, {m_place, m_up}),
                                        m_sourceTable, m_sourceCount}));
}

Element* CloudTransferWorkspace::MakeTarget(const Controls& controls)
{
    // The path, the buttons and the name field come from the caller; only the table and its count
    // belong to this class.
    return Pane(
        "target",
        new Rows(
            "34,32,34,*,28",
            {new Columns("*,auto", {.Margin = {12, 0}}, {Title("目标  ·  " + controls.Target), controls.UploadRoot}),
             new Columns("*,72", {.Spacing = 8, .Margin = {10, 0}}, {controls.TargetPlace, controls.TargetUp}),
             new Columns("*,96", {.Spacing = 8, .Margin = {10, 2}}, {controls.FolderName, controls.NewFolder}),
             m_targetTable, new Columns("*,116", {.Margin = {10, 0}}, {m_targetCount, controls.LoadMore})}));
}

void CloudTransferWorkspace::BindPlan(const CloudTransferPlan& plan, const std::set<int>& completed)
{
    const std::vector<QString> paths = PathsOf(plan);
    std::vector<QueueRow> rows;
    m_parents.clear();
    for (const CloudTransferItem& item : plan.Items) {
        // Taken before the row is added, so it is the item's index in the plan, by which
        // `completed` and the parents count too.
        const int index = int(rows.size());
        rows.push_back({.Path = paths[size_t(index)], .File = *item.File, .IsCompleted = completed.contains(index)});
        m_parents.push_back(item.Parent);
    }
    m_queue.Set(std::move(rows));
    // Indices from an earlier plan mean nothing in this one, so no item is current until progress
    // names one.
    m_current = -1;
    m_files = plan.Files();
    m_bytes = plan.TotalBytes;
    // The plan must have at least one item, and the first is the root that gives the scope its
    // name.
    const CloudFile& root = m_queue[0].File;
    m_scope->SetText("传输范围：" + root.Name + " · " + QString::number(m_files) + " 个文件 · " +
                     Display::Size(m_bytes));
    // A root folder opens at once and shows what it holds. A single file can't be opened, so -1
    // lists the items without a parent, which is the file itself.
    ShowFolder(root.IsDirectory ? 0 : -1);
}

void CloudTransferWorkspace::ShowFolder(int index)
{
    // The index is a row of the queue, or -1 for the level above the root.
    m_folder = index;
    std::vector<SourceRow> rows;
    for (int item = 0; item < m_queue.Count(); item++) {
        // Only direct children are listed, each with its index in the queue, so that OpenSource
        // can get from a row here back to the item.
        if (m_parents[size_t(item)] == index)
            rows.push_back({item, m_queue[item].File});
    }
    m_source.Set(std::move(rows));
    m_place->SetText(index < 0 ? "右键选中的项目" : m_queue[index].Path);
    // Up from the root folder leads to its parent -1, where the selected item itself is listed and
    // the button goes off.
    m_up->Enable(index >= 0);
    m_sourceCount->SetText(QString("%1 项 · 双击文件夹浏览，传输范围保持不变").arg(m_source.Count()));
}

void CloudTransferWorkspace::OpenSource(int row)
{
    // Browsing changes only what the source table shows; the queue, and with it the scope of the
    // transfer, stays as it is.
    if (m_source[row].File.IsDirectory)
        ShowFolder(m_source[row].Index);
}

void CloudTransferWorkspace::OpenTarget(int row)
{
    const CloudFile folder = m_targets[row]; // whoever goes there replaces the rows
    if (folder.IsDirectory)
        TargetOpened(folder);
}

/// Enter does what a double-click does.
void CloudTransferWorkspace::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // A table without the focus counts as -1, so Enter goes to the one that the user is in. On a
    // file it is taken but does nothing; without a row it goes on to the base class.
    const int source = m_sourceTable->HasFocus() ? m_sourceTable->KeyboardRow() : -1;
    const int target = m_targetTable->HasFocus() ? m_targetTable->KeyboardRow() : -1;
    if (isEnter && source >= 0)
        OpenSource(source);
    else if (isEnter && target >= 0)
        OpenTarget(target);
    else
        Border::keyPressEvent(event);
}

void CloudTransferWorkspace::Targets(const std::vector<CloudFile>& folders, bool append)
{
    // A further page is added below the rows already there; a newly opened folder replaces them.
    // The count is read afterwards and so covers all pages.
    if (append)
        m_targets.Append(folders);
    else
        m_targets.Set(folders);
    m_targetCount->SetText(QString("%1 项 · 双击文件夹进入").arg(m_targets.Count()));
}

void CloudTransferWorkspace::Progress(const CloudTransferProgress& progress)
{
    const qint64 total = progress.PhaseTotal;
    // The bar tells the share of the current phase, not of the whole transfer: 30 of 120 bytes
    // give 25. A phase without a total stays at 0 instead of dividing by zero.
    ShowState(progress.Phase + " · " + progress.Filename + "  " + Display::Size(progress.PhaseBytes) + " / " +
                  Display::Size(total),
              Colors::Secondary, total > 0 ? double(progress.PhaseBytes) * 100 / double(total) : 0);
    ShowSummary(progress.Completed, progress.Files, progress.Bytes, progress.Total);
    const int index = progress.ItemIndex;
    // Reports that only move the byte count end here, after the status and summary are updated, so
    // the queue isn't touched for each of them.
    if (index >= m_queue.Count() || (index == m_current && m_queue[index].Phase == progress.Phase))
        return;
    if (m_current >= 0 && m_current != index) {
        const QueueRow& last = m_queue[m_current];
        // A folder counts as made once a later item begins: folder 3 is completed when item 4
        // starts, but not when progress goes back to item 1. A file that is left keeps the state
        // it had.
        const bool isMade = last.File.IsDirectory && m_current < index; // only of files the end is told
        ShowItem(m_current, last.IsCompleted || isMade);
    }
    m_current = index;
    // A completed item stays completed when a new phase is reported for it; otherwise only
    // FileDone completes it.
    ShowItem(index, m_queue[index].IsCompleted || progress.Phase == FileDone, progress.Phase);
}

/// Shows what happens to the current item. No other row has something new to tell: a transfer can have 10,000 items.
void CloudTransferWorkspace::SetPhase(const QString& phase)
{
    // Without a current item, there is no row to which the phase could belong.
    if (m_current >= 0)
        ShowItem(m_current, m_queue[m_current].IsCompleted, phase);
}

void CloudTransferWorkspace::ShowItem(int index, bool isCompleted, const QString& phase)
{
    // Changes a copy and hands it to Update. A row that already says the same is left alone, so
    // even a pass over the whole queue updates only what differs.
    QueueRow row = m_queue[index];
    if (row.IsCompleted == isCompleted && row.Phase == phase)
        return;
    row.IsCompleted = isCompleted;
    row.Phase = phase;
    m_queue.Update(index, row);
}

void CloudTransferWorkspace::WaitingForVerification()
{
    const QString text = "等待确认 · 自动核验";
    ShowState(text, Colors::Warning, 0);
    // The current item keeps its completion and only gets the new phase, so a completed one still
    // reads as such.
    SetPhase(text);
}

void CloudTransferWorkspace::Finish(bool isConfirmed, const CloudTransferJournal& journal)
{
    // Without a bound plan there are no rows and no totals to show.
    if (m_queue.Count() == 0)
        return;
    const QString open = "未确认完成 · 待核验";
    ShowState(isConfirmed ? "互传完成" : open, isConfirmed ? Colors::Success : Colors::Warning, isConfirmed ? 100 : 0);
    // After an unconfirmed end, the journal's item becomes the current one, so that it can be
    // marked and brought into view below, and SetPhase can still reach it.
    m_current = isConfirmed ? -1 : journal.CurrentIndex;
    int files = 0;
    qint64 bytes = 0;
    for (int index = 0; index < m_queue.Count(); index++) {
        const QString missing = journal.Missing.contains(index) ? "源文件已删除或替换" : "";
        // The journal has the last word, also over rows that progress had marked as completed. For
        // the current item the open state is shown rather than a missing source.
        ShowItem(index, journal.Completed.contains(index), index == m_current ? open : missing);
        const QueueRow& row = m_queue[index];
        // Folders are left out of the count, as the total in m_files counts files. A completed
        // folder with two completed files adds 2, not 3.
        const bool counts = row.IsCompleted && !row.File.IsDirectory;
        files += counts;
        bytes += counts ? row.File.SizeBytes : 0;
    }
    ShowSummary(files, m_files, bytes, m_bytes);
    if (m_current >= 0)
        m_queueTable->BringIntoView(m_current);
}

int CloudTransferWorkspace::CompletedItems() const
{
    // Counts folders as well, unlike the summary, which tells only of files.
    int completed = 0;
    for (int index = 0; index < m_queue.Count(); index++)
        completed += m_queue[index].IsCompleted;
    return completed;
}

void CloudTransferWorkspace::ShowState(const QString& text, const QColor& colour, double progress)
{
    m_status->SetText(text);
    m_status->Set({.Foreground = colour});
    // Keeps the bar in its range when more bytes are reported than the total: 130 of 120 would be
    // about 108 and is shown as 100.
    m_progress->SetValue(std::clamp(progress, 0.0, 100.0));
}

void CloudTransferWorkspace::ShowSummary(int files, int allFiles, qint64 bytes, qint64 allBytes)
{
    m_summary->SetText(QString("已完成 %1/%2 · ").arg(files).arg(allFiles) + Display::Size(bytes) + " / " +
                       Display::Size(allBytes));
}

}
