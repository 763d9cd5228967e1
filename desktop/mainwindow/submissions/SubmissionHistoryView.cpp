/*
 * Lists the user's submissions as the service keeps them, filtered by status and read one page at
 * a time. A new filter or page number leads through GoTo to Load, which asks the service on
 * workers and then either fills the list or reports the failure. Each load checks after waiting
 * whether it is still the current one, so a late answer doesn't replace a newer one. The view
 * opens no windows itself: details, adding files and trouble with the service go out as events.
 */
#include "desktop/mainwindow/submissions/SubmissionHistoryView.h"

#include "base/ErrorSink.h"
#include "core/service/Display.h"
#include "core/service/PublicConfig.h"
#include "core/service/SubmissionDisplay.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/submissions/SubmissionColor.h"
#include "desktop/panels/LineCell.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/panels/Pager.h"
#include "desktop/shell/TimeText.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Kit.h"

#include <QKeyEvent>

namespace Quillmere {

namespace {

// It isn't sent with the request, so it must agree with what the service returns, or the page
// count is wrong: 61 records make 3 pages of 30.
constexpr int PageSize = 30; // the service's

struct Choice
{
    const char* Text;
    const char* Status; // as the service has it
};
// The filter's selected index is used as an index into this array, so texts and statuses must stay
// paired and in this order. The empty status of the first entry asks for all submissions.
constexpr Choice Choices[] = {{"全部投稿", ""},       {"待处理", "pending_review"},     {"已发布", "published"},
                              {"已退回", "rejected"}, {"待内容核对", "content_review"}, {"上传中", "uploading"},
                              {"等待上传", "created"}};

QStringList ChoiceTexts()
{
    QStringList texts;
    for (const Choice& choice : Choices)
        texts += choice.Text;
    return texts;
}

SubmissionManifest FileOf(const SubmissionRecord& record)
{
    return record.Manifest.value_or(SubmissionManifest());
}

QString RewardOf(const SubmissionRecord& record)
{
    if (record.RewardStatus == "credited")
        return "＋" + QString::number(record.RewardCount) + " 张券";
    return record.RewardStatus == "none" ? "—" : "处理中";
}

GridView<SubmissionRecord>::Column Column(const QString& header, const QString& width,
                                          std::function<QString(const SubmissionRecord&)> text)
{
    return {.Header = header, .Width = width, .Cell = TextCell<SubmissionRecord>(std::move(text))};
}

}

SubmissionHistoryView::SubmissionHistoryView(MainWindowState& state)
    : Rows("*,32", {.RowSpacing = 8}),
      m_state(state),
      m_filter(new ComboBox(ChoiceTexts(), {.MinWidth = 112, .Height = 30, .FontSize = 13, .V = Center})),
      m_list(new GridView(m_records, {.Row = 40, .Header = 30})),
      m_placeholder(new ListPlaceholder("secondary")),
      m_summary(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_pager(new Pager([this](int page) { GoTo(page); }))
{
    // Hidden until a page has been read, so that the list isn't called empty before the service
    // has answered.
    m_placeholder->Show(false);
    Add(MakeList());
    Add(new Columns("*,auto", {.Spacing = 12}, {m_summary, m_pager}));
    // The present page may not exist under another status, so each new filter starts at the first.
    m_filter->SelectionChanged += [this] { GoTo(1); };
    m_list->DoubleClick += [this](int row) { OpenDetails(row); };
}

/// Enter does what a double-click does.
void SubmissionHistoryView::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Stays -1 for other keys and when the list lacks the focus. Those events go to the base
    // class, so Enter still works elsewhere in the view.
    const int row = isEnter && m_list->hasFocus() ? m_list->KeyboardRow() : -1;
    if (row >= 0)
        OpenDetails(row);
    else
        Rows::keyPressEvent(event);
}

Element* SubmissionHistoryView::Filter() const
{
    return m_filter;
}

Element* SubmissionHistoryView::MakeList()
{
    const auto details = [this](Bound<SubmissionRecord> record) {
        // Passes a copy, so the record stays intact if a reload renews the list while the event is
        // being handled.
        auto* button = new OneClickButton("详情", [=, this] { DetailsWanted(SubmissionRecord(*record)); },
                                          {.Style = "flat", .Height = 28, .MinWidth = 0, .Padding = {6, 0}});
        button->Set({.FontSize = 12, .H = Align::Left});
        // Nothing to update per row: the label is the same for all, and the click reads the record
        // bound at that time.
        return ListCell{button, [] {}};
    };
    m_list->SetColumns({
        {.Header = "资料名称",
         .Width = "*>=200",
         .Cell = LineCell<SubmissionRecord>([](const SubmissionRecord& record) { return FileOf(record).Filename; })},
        Column("大小", "80", [](const SubmissionRecord& record) { return Display::Size(FileOf(record).SizeBytes); }),
        Column("提交时间", "136", [](const SubmissionRecord& record) { return TimeText::Minute(record.CreatedAt); }),
        {.Header = "投稿状态",
         .Width = "140",
         .Cell = LineCell<SubmissionRecord>(
             [](const SubmissionRecord& record) { return SubmissionDisplay::Status(record.Status); },
             {.Color = [](const SubmissionRecord& record) { return SubmissionColor(record.Status); }})},
        Column("奖励", "100", &RewardOf),
        {.Header = "操作", .Width = "72", .Cell = details},
    });
    m_list->SetOverlay(m_placeholder);
    return WorkspaceVisuals::Frame(m_list);
}

void SubmissionHistoryView::GoTo(int page)
{
    m_page = page;
    m_list->ScrollTo(0);
    Refresh();
}

Task<> SubmissionHistoryView::Load()
{
    const StillMine mine(this, {m_loads.Begin().Stop, m_state.User.Stop()});
    // Kept from before the waiting, so that Fail judges a refusal by the token that was sent and
    // not by one from a later sign-in.
    const QString token = m_state.User.Token();
    ShowPager(true);
    try {
        const SubmissionPage page = co_await Ask(token, mine.Stop());
        if (mine)
            ShowPage(page);
    } catch (const std::exception&) {
        if (mine)
            Fail(std::current_exception(), token);
    }
    // A load that has been replaced leaves the pager alone, as the newer one is still showing its
    // own loading state.
    if (mine)
        ShowPager(false);
}

// The configuration is read first because it sets SubmissionsEnabled, on which the queue's buttons
// and the upload for a document depend. When submissions are closed only the message changes; the
// records are still fetched.
Task<SubmissionPage> SubmissionHistoryView::Ask(QString token, std::stop_token stop)
{
    const QString status = Choices[m_filter->SelectedIndex()].Status;
    const PublicConfig config = co_await OnWorker(this, &LibraryClient::Config, m_state.AccountClient, stop);
    // Missing features fall back to the defaults of PublicFeatures.
    const bool isOpen = config.Features.value_or(PublicFeatures()).Submissions;
    m_state.SubmissionsEnabled = isOpen;
    Told(isOpen ? "" : "服务器暂未开放新投稿，仍可查看已有记录。");
    co_return co_await OnWorker(this, &LibraryClient::Submissions, m_state.AccountClient, token, m_page, status, stop);
}

void SubmissionHistoryView::ShowPage(const SubmissionPage& page)
{
    const int pages = Pager::CountPages(page.Total, PageSize);
    // On page 3, a total that has shrunk to 60 leaves 2 pages, so page 2 is loaded instead of
    // showing an empty one. Returning here keeps the old rows until that answer comes.
    if (m_page > pages) // there were more
        return GoTo(pages);
    m_total = page.Total;
    m_records.Renew({page.Items.begin(), page.Items.end()}, &SubmissionRecord::Id);
    m_summary->SetText("共 " + QString::number(page.Total) + " 条");
    m_placeholder->Show(page.Items.IsEmpty());
    m_placeholder->Tell(
        {"暂无投稿记录", "分享你的资料，审核进度和发布结果会显示在这里。", "添加文件", [this] { AddingWanted(); }});
    Read(page);
}

// A refused token is handled by the account, and the user is asked to sign in only if that left
// them signed out. Other failures are reported and told. The rows read earlier stay in the list
// either way.
void SubmissionHistoryView::Fail(const std::exception_ptr& failure, const QString& token)
{
    Account& user = m_state.User;
    if (user.EndIfRefused(failure, token)) {
        Told(UserMessages::For(failure, "Submissions"));
        if (!user.IsSignedIn())
            user.SignInWanted();
        return;
    }
    ReportError(failure, "Submissions", false);
    Told("暂时无法刷新投稿服务，请检查网络后重试；本机队列已保留。");
}

void SubmissionHistoryView::ShowPager(bool isLoading)
{
    // Until a first page has been read the total is unknown, and the pager is given no count
    // rather than zero pages.
    m_pager->Tell(m_page, m_total ? std::optional(Pager::CountPages(*m_total, PageSize)) : std::nullopt, isLoading);
}

}
