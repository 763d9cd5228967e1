/*
 * Shows the user's imports into one drive as pages of cards, the newest first, with buttons to
 * switch the queue, hide the window and jump to work under way. Changes of the queue or of the
 * recognised links lead to `Render`, which reads everything afresh: first the foot, which settles
 * the page, then the cards of that page. What the user does on a card comes back through its
 * callbacks to `Continue` and `OpenFolder`.
 */
#include "desktop/mainwindow/imports/ImportTasksWindow.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportCard.h"
#include "desktop/mainwindow/imports/ImportQueue.h"
#include "desktop/mainwindow/imports/LinkRecognition.h"
#include "desktop/mainwindow/settings/SettingsAction.h"
#include "desktop/panels/Pager.h"
#include "ui/OneClickButton.h"
#include "ui/ScrollViewer.h"
#include "ui/WorkspaceVisuals.h"

#include <ranges>

namespace Quillmere {

namespace {

QString TitleFor(const ImportQueue& queue)
{
    return queue.Drive().Name + QString("分享任务");
}

Button* MakeFootButton(const QString& text, std::function<void()> click)
{
    return new OneClickButton(text, std::move(click), {.Style = "flat", .FontSize = 12, .Height = 32});
}

/// The page on which an import stands, from 1. The newest ones stand on the first.
int PageOf(size_t index, size_t count)
{
    // `index` counts from the oldest and must be less than `count`. With 45 imports and 20 to a
    // page, index 44 gives 0 / 20 + 1 = 1, and index 4 gives 40 / 20 + 1 = 3.
    return int((count - index - 1) / ImportTasksWindow::PageSize) + 1;
}

}

ImportTasksWindow::ImportTasksWindow(MainWindowState& state, ImportQueue& queue, LinkRecognition& links,
                                     std::function<void()> toggle)
    : Window({.Title = TitleFor(queue), .Size = {820, 620}, .MinSize = {660, 420}, .Owner = &state.Frame}),
      m_state(state),
      m_queue(queue),
      m_links(links),
      m_toggle(MakeFootButton("", std::move(toggle))),
      m_hide(MakeFootButton("收起", [this] { hide(); })),
      m_active(MakeFootButton("", [this] { GoTo(m_activePage); })),
      m_pager(new Pager([this](int page) { GoTo(page); })),
      m_count(WorkspaceVisuals::Note("", {.V = Center, .Visible = true})),
      m_hint(SettingsPanel::Label("")),
      m_list(new VStack(8)),
      m_viewer(new ScrollViewer(new VStack(8, {m_hint, m_list})))
{
    setObjectName(queue.Drive().Share().Provider + "Shares");
    m_active->setObjectName("running");
    m_list->setObjectName("tasks");
    m_viewer->setObjectName("page");
    m_toggle->Enable(state.May.Import);
    Button* settings = SettingsPanel::MakeButton("识别设置", [&] { m_state.SettingsWanted(SettingsTab::ShareLinks); });
    SetContent(
        new Border({.Background = Colors::White, .Padding = 20},
                   new Rows("auto,auto,*,auto", {.RowSpacing = 12},
                            {WorkspaceVisuals::Header(TitleFor(queue), "复制链接后自动加入任务，可在这里查看进度。"),
                             new HStack(8, {settings}), m_viewer, MakeFoot()})));
    queue.Changed.Add(this, [this] { Render(); });
    links.Changed.Add(this, [this] { Render(); });
    Render();
}

ImportTasksWindow::~ImportTasksWindow()
{
    // The cards were given entries of `m_passcodes`. Left to the base class, they would be deleted
    // after the members are gone.
    delete Content(); // before what is typed there
}

Element* ImportTasksWindow::MakeFoot()
{
    // The empty border fills the `*` column and so pushes the two groups to the edges.
    return new Columns(
        "auto,*,auto", {.Spacing = 8},
        {new HStack(8, {m_toggle, m_hide}), new Border({}), new HStack(8, {m_active, m_pager, m_count})});
}

void ImportTasksWindow::GoTo(int page)
{
    m_page = page;
    m_viewer->ScrollTo(0);
    Render();
}

void ImportTasksWindow::Render()
{
    const std::vector<const ImportTask*> tasks = m_queue.Mine();
    const QString newest = tasks.empty() ? QString() : tasks.back()->Id;
    // Another newest import brings the user back to the first page. Mere progress leaves the id as
    // it is, and so the page and the scroll position.
    if (std::exchange(m_newest, newest) != newest) {
        m_page = 1;
        m_viewer->ScrollTo(0);
    }
    // Must come before `RenderCards`, which uses the `m_page` that this limits.
    RenderFoot(tasks);
    RenderCards(tasks);
    m_hint->SetText(Hint(!tasks.empty()));
    m_hint->Show(!m_hint->Text().isEmpty());
}

void ImportTasksWindow::RenderFoot(const std::vector<const ImportTask*>& tasks)
{
    const int pages = Pager::CountPages(int(tasks.size()), PageSize);
    // There may be fewer imports than at the last call, for instance after another user has signed
    // in.
    m_page = std::min(m_page, pages);
    m_pager->Tell(m_page, pages, false);
    m_count->SetText(QString("共 %1 条").arg(tasks.size()));
    m_toggle->SetText(!m_queue.IsConfigured() ? "配置并开启" : m_queue.IsOn() ? "暂停自动处理" : "继续自动处理");

    int active = 0;
    for (size_t i = 0; i < tasks.size(); i++) {
        if (!tasks[i]->IsUnderWay())
            continue;
        active++;
        // The list runs from the oldest to the newest, so the page of the newest import under way
        // remains. With none, the old value does no harm, as the button is hidden.
        m_activePage = PageOf(i, tasks.size());
    }
    m_active->SetText(QString("进行中 %1").arg(active));
    m_active->Show(active > 0);
}

void ImportTasksWindow::RenderCards(const std::vector<const ImportTask*>& tasks)
{
    std::vector<const ImportTask*> page;
    std::ranges::copy(tasks | std::views::reverse | std::views::drop((m_page - 1) * PageSize) |
                          std::views::take(PageSize),
                      std::back_inserter(page));
    // Compares ids and their order, and also the number of cards. As long as they agree, the
    // widgets stay and are merely rendered again; afterwards `m_cards[i]` belongs to `page[i]` in
    // either case.
    if (!std::ranges::equal(page, m_cards, {}, &ImportTask::Id, &std::pair<QString, ImportCard*>::first)) {
        m_list->Clear();
        m_cards.clear();
        for (const ImportTask* task : page) {
            auto* card = new ImportCard(
                m_queue.Drive(), m_passcodes[task->Id],
                {.Continue = [this](const ImportTask& stopped) { return Continue(stopped); },
                 .OpenFolder = [this](const ImportTask& done) { Spawn(this, OpenFolder(done.LocalFolder)); },
                 .Successor = m_hide});
            card->setObjectName(task->Id);
            m_cards.emplace_back(task->Id, m_list->Add(card));
        }
    }
    for (size_t i = 0; i < page.size(); i++)
        m_cards[i].second->Render(*page[i], m_queue.IsOn() ? QString() : Refusal());
}

QString ImportTasksWindow::Hint(bool hasTasks) const
{
    // Asked first, so waiting links are mentioned even when there are cards. An empty hint hides
    // the label.
    if (const int waiting = m_links.CountWaiting(m_queue))
        return QString("已识别 %1 条%2分享，等待开启自动保存。").arg(waiting).arg(m_queue.Drive().Name);
    if (hasTasks)
        return "";
    if (!m_state.Settings.ShareRecognitionEnabled())
        return "自动识别已关闭，开启后复制链接即可开始。";
    return m_queue.IsOn() ? "等待复制分享链接…" : "配置保存位置后，复制链接即可自动保存。";
}

QString ImportTasksWindow::Refusal() const
{
    return "请先为当前" + QString(m_queue.Drive().Name) + "账号配置并启用分享链接识别。";
}

// Returns the refusal to the card, empty if the import goes on. An empty passcode is valid, as not
// every share needs one; 16 letters and digits pass, 17 don't. Whether the import can continue is
// checked first, so that a wrong account isn't reported as a bad passcode.
QString ImportTasksWindow::Continue(const ImportTask& task)
{
    static const QRegularExpression valid("^[A-Za-z0-9]{0,16}\\z");
    const QString passcode = m_passcodes[task.Id].Get().trimmed();
    const QString refusal = !m_queue.CanContinue(task)          ? Refusal()
                            : !valid.match(passcode).hasMatch() ? "提取码格式不正确，请检查后重试。"
                                                                : QString();
    if (refusal.isEmpty())
        m_queue.Continue(task.Id, passcode);
    else
        m_state.Notify(refusal);
    return refusal;
}

// Takes the path by value, since the coroutine may still run after the card's import has changed.
Task<> ImportTasksWindow::OpenFolder(QString path)
{
    try {
        co_await LocalShell::Open(this, path);
    } catch (const std::exception&) {
        TellSettingsFailure(m_state, std::current_exception());
    }
}

}
