/*
 * Lists shared links page by page, with a keyword, two filters and a switch between everyone's
 * shares and the user's own. Each change goes into `m_query` and ends in `Load`, which waits
 * briefly, asks the service on a worker and shows the page or a message in its place. A load that
 * a newer one has replaced must leave the panel alone, so ownership is checked after every wait.
 * Row actions validate the link again before they use it.
 */
#include "desktop/mainwindow/usershares/UserSharesPanel.h"

#include "base/Text.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/usershares/UserShareItems.h"
#include "desktop/panels/LineCell.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/panels/Pager.h"
#include "desktop/shell/UserMessages.h"
#include "ui/Accessibility.h"
#include "ui/Kit.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

// Only turns a total into a number of pages here, so it has to agree with how many shares the
// service puts on a page.
constexpr int PageSize = 30;
/// How long a choice waits for the next: several in a row end in one request.
constexpr auto BetweenChoices = 200ms;

struct Choice
{
    const char* Text;
    const char* Value; // as the service has it
};
// The position links the filter to its value: the second item, 百度网盘, has index 1 and sends
// "baidu". Both arrays begin with an empty value, which stands for no restriction. Reordering is
// harmless only because `TextsOf` builds the items from the same array.
constexpr Choice Providers[] = {{"全部网盘", ""}, {"百度网盘", "baidu"}, {"夸克网盘", "quark"}};
constexpr Choice Statuses[] = {{"全部状态", ""},
                               {"链接已核验", "accessible"},
                               {"待核验", "unchecked"},
                               {"提取码待修正", "code_required"},
                               {"已失效", "expired"}};

QStringList TextsOf(const auto& choices)
{
    QStringList texts;
    for (const Choice& choice : choices)
        texts += choice.Text;
    return texts;
}

GridView<UserShareItem>::Column TextColumn(const QString& header, const QString& width,
                                           std::function<QString(const UserShareItem&)> text)
{
    return {.Header = header,
            .Width = width,
            .Cell = LineCell<UserShareItem>(std::move(text), {.TextAlign = Center}),
            .HeaderAlign = Center};
}

// The scope doesn't count: a user without shares should read that there are none yet, not that the
// search found nothing.
bool IsNarrowed(const UserShareQuery& query)
{
    return !query.Text.isEmpty() || !query.Provider.isEmpty() || !query.Availability.isEmpty();
}

}

UserSharesPanel::UserSharesPanel(MainWindowState& state)
    : Border({.Background = Colors::White, .Padding = 8, .Radius = 8}),
      m_state(state),
      m_rules(state.AccountClient->Requests().Deployment()),
      m_all(new Button("全部分享", [this] { ShowScope(false); })),
      m_mine(new Button("我的分享", [this] { ShowScope(true); })),
      m_provider(new ComboBox(TextsOf(Providers), {.Height = 32, .MinWidth = 100})),
      m_status(new ComboBox(TextsOf(Statuses), {.Height = 32, .MinWidth = 128})),
      m_table(new GridView(m_shares, {.Row = 40, .Header = 32})),
      m_placeholder(new ListPlaceholder),
      m_summary(new OverflowText({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center})),
      m_pager(new Pager([this](int page) { GoTo(page); }))
{
    // The narrowest window has room for all of them.
    m_table->SetColumns(
        {{.Header = "资料名称", .Width = "*>=220", .Cell = LineCell<UserShareItem>(&UserShareItem::Name)},
         {.Header = "链接状态",
          .Width = "108",
          .Cell = LineCell<UserShareItem>(&StatusText,
                                          {.Color = &StatusColor, .ToolTip = &StatusNote, .TextAlign = Center}),
          .HeaderAlign = Center},
         {.Header = "操作",
          .Width = "140",
          .Cell = [this](Bound<UserShareItem> share) { return MakeActions(share); },
          .HeaderAlign = Center},
         TextColumn("网盘", "84", &ProviderText),
         TextColumn("编号", "140", &UserShareItem::Number),
         TextColumn("分享者", "88", &UserShareItem::Sharer),
         TextColumn("分享日期", "96", &SharedOnText)});
    m_table->SetOverlay(m_placeholder);
    m_placeholder->LeadTo(m_table);
    SetContent(new Rows("auto,*,auto", {.RowSpacing = 8},
                        {MakeToolbar(), WorkspaceVisuals::Frame(m_table),
                         new Columns("*,auto", {.Spacing = 8, .Margin = {0, 4}}, {m_summary, m_pager})}));
    // A new filter makes the old page number meaningless, so the list starts again at page 1.
    // Nothing is loaded by the constructor itself.
    for (ComboBox* filter : {m_provider, m_status})
        filter->SelectionChanged += [this] { GoTo(1); };
}

Element* UserSharesPanel::MakeToolbar()
{
    for (Button* scope : {m_all, m_mine})
        scope->Set({.Height = 32, .MinWidth = 0, .Padding = {10, 0}});
    auto* refresh = new Button("刷新", [this] { Refresh(); }, {.Style = "secondary", .Height = 32});
    auto* upload = new Button("上传分享", [this] { UploadWanted(); }, {.Style = "primary", .Height = 32});
    return new Columns(
        "auto,*,auto", {.Spacing = 8},
        {new HStack(4, {m_all, m_mine}), new HStack(8, {m_provider, m_status}), new HStack(8, {refresh, upload})});
}

ListCell UserSharesPanel::MakeActions(Bound<UserShareItem> share)
{
    // The handlers read `share` when clicked, not when the cell is made, so they act on what it is
    // bound to at that moment.
    auto* open = new Button("打开", [=, this] { Spawn(this, Open(*share)); });
    auto* copy = new Button("复制", [=, this] { Copy(*share); });
    auto* report = new Button("举报", [=, this] { ReportWanted(*share); });
    for (Button* button : {open, copy, report})
        button->Set({.Style = "flat", .Height = 32, .MinWidth = 0, .Padding = {8, 0}, .FontSize = 12});
    return {new HStack({.Spacing = 4, .Margin = {6, 0}, .V = Center}, {open, copy, report}), [=, this] {
                // Opening and copying need a link that passes validation. Reporting depends on the
                // status and owner instead, so it is decided separately.
                const bool isLink = Check(*share).has_value();
                open->Enable(isLink);
                copy->Enable(isLink);
                report->Show(CanReport(*share));
            }};
}

// Drops a former keyword and returns to page 1. Without one, the current page is simply read
// again.
void UserSharesPanel::Reopen()
{
    if (m_query.Text.isEmpty())
        Refresh();
    else
        Search({});
}

void UserSharesPanel::Search(const QString& keyword)
{
    m_query.Text = keyword.trimmed();
    GoTo(1);
}

void UserSharesPanel::ShowMine()
{
    ShowScope(true);
}

void UserSharesPanel::ShowScope(bool isMine)
{
    m_query.IsMine = isMine;
    GoTo(1);
}

void UserSharesPanel::GoTo(int page)
{
    m_query.Page = page;
    Refresh();
}

void UserSharesPanel::Refresh(bool isQuiet)
{
    Spawn(this, Load(isQuiet));
}

Task<> UserSharesPanel::Load(bool isQuiet)
{
    // From here on `mine` tells whether this load still counts. Whatever follows a wait has to ask
    // it before touching the panel.
    const StillMine mine(this, {m_loads.Begin().Stop});
    m_isLoading = true;
    // The filters are read when a load begins, so any refresh picks up the current selection. Both
    // indexes must be valid, as they address the arrays directly.
    m_query.Provider = Providers[m_provider->SelectedIndex()].Value;
    m_query.Availability = Statuses[m_status->SelectedIndex()].Value;
    if (!isQuiet)
        ShowLoading();
    try {
        const UserSharePage page = co_await Ask(mine.Stop());
        if (mine)
            ShowPage(page);
    } catch (const std::exception&) {
        // A quiet load that fails leaves the list as it was, without a message.
        if (mine && !isQuiet)
            ShowInstead(
                UserMessages::OwnWords(std::current_exception(), "UserShares", "暂时无法读取分享资料，请稍后刷新。"));
    }
    // Asked again because `ShowPage` may itself have begun another load through `GoTo`. The
    // loading flag then belongs to that one and must stay set.
    if (!mine)
        co_return;
    m_isLoading = false;
    ShowPager();
}

Task<UserSharePage> UserSharesPanel::Ask(std::stop_token stop)
{
    // The wait comes before the request, so a load stopped during it never reaches the service.
    // With choices at 0, 100 and 180 ms, only the last one asks, at about 380 ms.
    co_await Delay(this, BetweenChoices, stop);
    const QString token = m_state.User.Token();
    // Saves a request that can't succeed. `Load` catches this like any refusal from the service
    // and shows it in place of the list.
    if (m_query.IsMine && token.isEmpty())
        throw LibraryException("UNAUTHORIZED", "请先登录后查看我的分享。");
    try {
        co_return co_await OnWorker(this, &LibraryClient::UserShares, m_state.AccountClient, token, m_query, stop);
    } catch (const std::exception&) {
        m_state.User.EndIfRefused(std::current_exception(), token); // then the page is read again
        throw;
    }
}

void UserSharesPanel::ShowLoading()
{
    m_all->Set({.Style = m_query.IsMine ? "ghost" : "settings-selected", .IsOpen = !m_query.IsMine});
    m_mine->Set({.Style = m_query.IsMine ? "settings-selected" : "ghost", .IsOpen = m_query.IsMine});
    ShowInstead("正在读取分享资料…");
    ShowPager();
}

void UserSharesPanel::ShowInstead(const QString& text)
{
    // Forgetting the page keeps `ShowPage` from taking an identical result for one that is already
    // visible. It also leaves the pager without a page count.
    m_shown.reset();
    m_shares.Set({});
    m_placeholder->Tell({text});
    m_placeholder->Show(true);
    Tell(text);
}

void UserSharesPanel::ShowPage(const UserSharePage& page)
{
    const int pages = Pager::CountPages(page.Total, PageSize);
    // If page 3 was open and the shares now fill just two, page 2 is loaded instead. This result
    // is dropped before `m_shown` could record it.
    if (m_query.Page > pages) // there were more
        return GoTo(pages);
    // Spares the table when a quiet load brings nothing new. Other loads have emptied `m_shown`
    // beforehand, so they get past this.
    if (m_shown && m_shown->Total == page.Total && m_shown->Items == page.Items)
        return;
    m_shown = page;
    m_shares.Renew({page.Items.begin(), page.Items.end()}, &UserShareItem::Id);
    m_placeholder->Show(page.Items.IsEmpty());
    const auto upload = [this] { UploadWanted(); };
    if (IsNarrowed(m_query))
        m_placeholder->Tell({"没有找到符合条件的分享", "试试其他关键词，或调整筛选条件。", "上传分享", upload});
    else
        m_placeholder->Tell({m_query.IsMine ? "你还没有分享资料" : "暂无公开的分享资料",
                             "通过自动核验的百度、夸克资料链接将在这里展示。", "上传分享", upload});
    m_summary->SetText("共 " + QString::number(page.Total) + " 条分享资料");
}

void UserSharesPanel::ShowPager()
{
    // Without a page on show the count is unknown, which is passed as `nullopt` and not as zero.
    m_pager->Tell(m_query.Page, m_shown ? std::optional(Pager::CountPages(m_shown->Total, PageSize)) : std::nullopt,
                  m_isLoading);
}

void UserSharesPanel::Tell(const QString& text)
{
    m_summary->SetText(text);
    Announce(this, text);
}

// Applies the rules of the workbook import to what the service delivered. Callers use the link and
// code of the returned draft, not those of the share.
std::optional<UserShareDraft> UserSharesPanel::Check(const UserShareItem& share) const
{
    const UserShareDraft draft = m_rules.Validate(0, share.Name, share.Number, share.Link, share.Code);
    return draft.State == "有效" ? std::optional(draft) : std::nullopt;
}

// Takes the share by value: the list may be renewed while this task is suspended.
Task<> UserSharesPanel::Open(UserShareItem share)
{
    const std::optional<UserShareDraft> link = Check(share);
    if (!link)
        co_return;
    // A code such as a1b2 is appended as ?pwd=a1b2. Without a code the link stays as it is.
    const QString code = link->Code.isEmpty() ? "" : "?pwd=" + EscapeData(link->Code);
    try {
        co_await LocalShell::OpenAddress(&m_state.Frame, link->Link + code);
    } catch (const std::exception&) {
        Tell(UserMessages::For(std::current_exception(), "OpenUserShare"));
    }
}

void UserSharesPanel::Copy(const UserShareItem& share)
{
    const std::optional<UserShareDraft> link = Check(share);
    if (!link)
        return;
    try {
        // The code follows as readable text, for example 提取码：a1b2, and not as a parameter as in
        // `Open`.
        const QString text = link->Link + (link->Code.isEmpty() ? "" : " 提取码：" + link->Code);
        share.IsMine ? m_state.Shell.CopyOwnLink(text) : m_state.Shell.CopyText(text);
        Tell("分享链接已复制");
    } catch (const Exception&) {
        Tell("复制失败，请稍后重试。");
    }
}

}
