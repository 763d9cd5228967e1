/*
 * Shows the history of submissions and the upload queue as two tabs with one status line above
 * them. SubmissionUploads holds the queue and its run; the window listens to it and to both views,
 * and passes wishes such as adding files or opening a document on to its own tasks. History pages
 * that were read also update the queue's items. The status line is shared by several subjects, and
 * Tell decides whose text may replace or clear it.
 */
#include "desktop/mainwindow/submissions/SubmissionsWindow.h"

#include "base/Text.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/submissions/SubmissionDialogs.h"
#include "desktop/mainwindow/submissions/SubmissionHistoryView.h"
#include "desktop/mainwindow/submissions/SubmissionQueueView.h"
#include "desktop/mainwindow/submissions/SubmissionUploads.h"
#include "desktop/panels/TabButton.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

constexpr char Loading[] = "正在加载投稿记录…";

// False for an empty queue as well, since all_of holds for no items. The window then begins with
// the history.
bool HasWork(const std::vector<SubmissionQueueItem>& items)
{
    return !std::ranges::all_of(items, &SubmissionQueueItem::IsFinished);
}

}

SubmissionsWindow::SubmissionsWindow(MainWindowState& state, SubmissionUploads& uploads)
    : Window({.Title = "我的投稿", .Size = {1040, 720}, .MinSize = {880, 560}, .Owner = &state.Frame}),
      m_state(state),
      m_uploads(uploads),
      m_add(new Button("＋ 添加文件", [this] { ChooseFiles(); },
                       {.Style = "secondary", .Height = 32, .FontSize = 13, .Padding = {12, 0}, .V = Center})),
      m_historyTab(new TabButton("投稿记录", [this] { ChooseHistory(); }, {.Height = 36, .Padding = {12, 0}})),
      m_queueTab(new TabButton("上传队列", [this] { Choose(true); }, {.Height = 36, .Padding = {12, 0}})),
      m_status(new OverflowText(Loading, {.FontSize = 12, .Foreground = Colors::Secondary, .Height = 16})),
      m_history(new SubmissionHistoryView(state)),
      m_queue(new SubmissionQueueView(state, uploads))
{
    setObjectName("submissions");
    auto* heading = new TextBlock("我的投稿", {.FontSize = 20, .Weight = 700, .V = Center});
    auto* lists = new Grid("*", "*", {m_history, m_queue});
    SetContent(new Border({.Background = Colors::White, .Padding = 16},
                          new Rows("40,40,16,*", {.RowSpacing = 8},
                                   {new Columns("*,auto", {heading, m_add}), MakeTabs(), m_status, lists})));
    m_history->SetSuccessor(m_queueTab);
    // Comes before the first reading of the history, so that what it tells and reads reaches the
    // handlers.
    Listen();
    ShowUploads();
    Choose(HasWork(uploads.Items()));
    m_history->Refresh();
}

Element* SubmissionsWindow::MakeTabs()
{
    auto* refresh = new Button("刷新", [this] { Refresh(); },
                               {.Column = 4, .Style = "flat", .Height = 30, .FontSize = 12, .V = Center});
    // Column 2 takes the spare width, which pushes the filter and the refresh button to the right
    // edge.
    m_history->Filter()->Set({.Column = 3});
    return new Columns("auto,auto,*,auto,auto", {.Spacing = 8},
                       {m_historyTab, m_queueTab, m_history->Filter(), refresh});
}

void SubmissionsWindow::Listen()
{
    m_uploads.Changed.Add(this, [this] { ShowUploads(); });
    m_uploads.IsRunning.Changed.Add(this, [this] {
        ShowUploads();
        // Clears the text of an earlier action when a run begins or ends. Texts about the service,
        // statuses or saving stay.
        Tell("");
    });
    m_state.User.Changed.Add(this, [this] {
        if (m_state.User.IsSignedIn() && !IsClosed()) // or it's another user
            Refresh();
    });
    m_history->Told += [this](const QString& text) { Tell(Subject::Service, text); };
    // The page already holds fresh statuses, so the queue takes them over without asking the
    // service again.
    m_history->Read += [this](const SubmissionPage& page) {
        std::vector<SubmissionStatusSnapshot> statuses;
        for (const SubmissionRecord& record : page.Items)
            statuses.push_back({record.Id, record.Status, record.UpdatedAt, record.DocumentId});
        m_uploads.Take(std::move(statuses));
    };
    m_history->DetailsWanted += [this](const SubmissionRecord& record) { Spawn(this, ShowDetails(record)); };
    m_queue->DocumentWanted += [this](const QString& id) { Spawn(this, ViewDocument(id)); };
    m_queue->PrecheckWanted += [this](const SubmissionQueueItem& item) { Spawn(this, ShowPdfPrecheck(this, item)); };
    for (Event<>* wish : {&m_history->AddingWanted, &m_queue->AddingWanted})
        *wish += [this] { ChooseFiles(); };
}

void SubmissionsWindow::Tell(Subject subject, const QString& text)
{
    // ShowUploads tells an empty Saving text at each change of the queue. If the line shows a
    // Statuses text at that time, the subjects differ and it stays; if it shows a Saving text, it
    // is cleared. A text that isn't empty replaces any other.
    const bool isOthers = text.isEmpty() && subject != m_subject;
    // The same text again is neither set nor announced, which spares screen readers repetitions
    // while the queue changes often. The subject then stays the former one, too.
    if (isOthers || text == m_status->Text())
        return;
    m_subject = subject;
    m_status->SetText(text);
    Announce(this, text);
}

void SubmissionsWindow::Choose(bool isQueue)
{
    m_queue->Show(isQueue);
    m_queueTab->Select(isQueue);
    m_history->Show(!isQueue);
    m_history->Filter()->Show(!isQueue);
    m_historyTab->Select(!isQueue);
    // The history brings statuses with its pages, but the queue has to ask for them.
    if (isQueue)
        Spawn(this, ReadStatuses());
}

/// Shows the history, and reads it again: reviews may have ended since.
void SubmissionsWindow::ChooseHistory()
{
    Choose(false);
    m_history->Refresh();
}

void SubmissionsWindow::ShowUploads()
{
    const size_t count = m_uploads.Items().size();
    m_queueTab->SetLabel(count == 0 ? "上传队列" : "上传队列 · " + QString::number(count));
    // Files must not be added during a run. ChooseFiles checks this again, because the views' own
    // wishes to add files don't pass through this button.
    m_add->Enable(!m_uploads.IsRunning);
    Tell(Subject::Saving, m_uploads.HasSavingFailed() ? "本机队列保存失败，请检查目录权限和磁盘空间后重试。" : "");
}

void SubmissionsWindow::Refresh()
{
    m_history->Refresh();
    if (m_queue->IsShown())
        Spawn(this, ReadStatuses());
}

Task<> SubmissionsWindow::ReadStatuses()
{
    try {
        co_await For(this, m_uploads.ReadStatuses());
        Tell(Subject::Statuses, "");
    } catch (const std::exception&) {
        // A failed reading of statuses matters less than the other texts, so it is told only if
        // the line is empty and the queue is in view.
        const bool isFree = m_queue->IsShown() && m_status->Text().isEmpty();
        if (isFree && RefusalCode(std::current_exception()) != "HTTP_404") // it doesn't tell yet
            Tell(Subject::Statuses, "暂时无法同步上传队列的投稿状态，请刷新重试。");
    }
}

void SubmissionsWindow::ChooseFiles()
{
    if (!m_uploads.IsRunning)
        Spawn(this, AddFiles());
}

Task<> SubmissionsWindow::AddFiles()
{
    const QStringList paths = co_await PickFilesToSubmit(this, "添加投稿文件（可多选）");
    if (paths.isEmpty())
        co_return;
    // Shows the queue before the files are read, so that the user sees them arrive. The result is
    // told afterwards in the same line.
    Choose(true);
    Tell(co_await For(this, m_uploads.Add({.Paths = paths})));
}

Task<> SubmissionsWindow::ShowDetails(SubmissionRecord record)
{
    // Copied first, as the record is moved into the dialog and can't be relied on afterwards.
    const QString document = record.DocumentId;
    if (co_await ShowSubmission(this, std::move(record)))
        co_await ViewDocument(document);
}

Task<> SubmissionsWindow::ViewDocument(QString id)
{
    // An id that can't be parsed, such as an empty one for a submission without a document, ends
    // this silently.
    const std::optional<QUuid> document = ParseGuid(id);
    if (!document)
        co_return;
    Tell("正在打开资料…");
    try {
        const DocumentDetail found = co_await OnWorker(this, &LibraryClient::Detail, m_state.AccountClient, *document);
        // Only closes once the document was found; after a failure the window is still there to
        // show the reason. The library is then asked for the document's number, or for its title
        // if the number is blank.
        Close();
        m_state.DocumentsWanted(IsBlank(found.DocumentNo) ? found.Title : found.DocumentNo);
    } catch (const std::exception&) {
        Tell(UserMessages::For(std::current_exception(), "ViewSubmission"));
    }
}

}
