/*
 * Reads the shown folder or search of a cloud drive part by part and keeps the panel in step.
 * Navigation and searches change the drive's visit and end in `Renew`, which decides whether the
 * old rows may stay, sets up `m_next` and starts `Load`; `Load` passes each answer to `Take`, and
 * `Show` puts the result on screen. While `m_renewal` is set, parts are gathered there and replace
 * the list in one go; without it they are appended. Each `m_requests.Begin()` makes the load
 * before it obsolete, so the latest one alone may change anything.
 */
#include "desktop/views/cloud/CloudBrowser.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/local/FileNames.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudContext.h"
#include "desktop/views/cloud/CloudFilesPanel.h"
#include "ui/Window.h"

#include <QLocale>

namespace Quillmere {

namespace {

constexpr char NoticeKey[] = "cloud";

QString Number(int count)
{
    return QLocale(QLocale::Chinese).toString(count);
}

}

CloudBrowser::CloudBrowser(const CloudContext& context)
    : m_context(context), m_panel(new CloudFilesPanel(context.View.Frame, m_files))
{
    context.User.Left.Add(this, [this] { Forget(); });
    context.User.Changed.Add(this, [this] { TakeAccount(); });
    context.User.DriveUnbound.Add(this, [this](const QString& drive) {
        for (auto& [known, visit] : m_visits) {
            if (drive == known->Provider)
                visit = {}; // the next account has other folders
        }
        if (drive == m_drive->Provider)
            SearchTextChanged();
    });
    context.User.DriveChanged.Add(this, [this](const QString& drive) {
        if (drive != m_drive->Provider)
            return;
        // An empty listing differs from the current one, so `Renew` clears the rows at once
        // instead of leaving them until the answer comes.
        m_shown = {}; // nothing of the old one stays
        Refresh();
    });
    context.View.Frame.Activated.Add(this, [this] { // perhaps after the drive was authorised elsewhere
        if (m_isActive && m_phase == Phase::Refused && m_context.User.IsSignedIn())
            Renew(true); // the user may be about to click on what is offered here
    });
    m_panel->DriveWanted += [this](const CloudDrive& drive) { SelectDrive(drive); };
    m_panel->FolderWanted += [this](const QString& id) { GoOn(Here().Place.Jump(id)); };
    m_panel->BackWanted += [this] { Back(); };
    m_panel->UpWanted += [this] { Up(); };
    m_panel->RefreshWanted += [this] { Refresh(); };
    m_panel->MoreWanted += [this] { LoadMore(); };
    m_panel->ShowDrive(*m_drive);
    Clear();
}

CloudPlace CloudBrowser::Place() const
{
    const std::optional<AccountUser>& user = m_context.User.User();
    return {user ? user->Id : QString(), m_drive, Here().Place.CurrentId()};
}

// Gives the whole way only if every folder's id is known. With A's id missing in A / B, it returns
// just B, the folder itself. `back()` is in order there, as a missing id means that the path isn't
// empty.
std::vector<CloudLocation> CloudBrowser::WayForUploads() const
{
    if (!m_canUpload)
        return {{"", "Tarvane"}};
    const std::vector<CloudLocation> path = Way().Path();
    const bool isKnown = std::ranges::none_of(path, &QString::isNull, &CloudLocation::Id);
    return isKnown ? path : std::vector{path.back()};
}

void CloudBrowser::Enter(Phase phase)
{
    m_phase = phase;
    StateChanged();
}

// Ends a load under way in either direction. Nothing is read until a `Renew` follows.
void CloudBrowser::SetActive(bool isActive)
{
    m_isActive = isActive;
    m_requests.Begin();
    Enter(Phase::Idle);
}

/// Reads the folder after a sign-in, unless it is here already, and offers a sign-in when the session has ended.
/// Whoever signs in again goes on where they were.
void CloudBrowser::TakeAccount()
{
    if (m_isActive && (m_phase != Phase::Ready || !m_context.User.IsSignedIn()))
        Renew();
}

void CloudBrowser::Forget()
{
    // Visits and message go first, because `Clear` shows both the place and the message.
    for (auto& [drive, visit] : m_visits)
        visit = {};
    m_nickname.clear();
    m_message.clear();
    m_context.View.Notices.Clear(NoticeKey);
    SearchTextChanged();
    Clear();
    Enter(Phase::Idle);
}

void CloudBrowser::SelectDrive(const CloudDrive& drive)
{
    if (m_drive == &drive)
        return;
    m_drive = &drive;
    m_panel->ShowDrive(drive);
    SearchTextChanged();
    Refresh();
}

void CloudBrowser::Open(const CloudFile& folder)
{
    // The last argument tells whether the list shows a folder's own content. After a search, the
    // folder entered may lie elsewhere than in the current one.
    GoOn(Here().Place.Enter(GuidText(folder.Id), folder.Name, Here().Text.isEmpty()));
}

void CloudBrowser::Back()
{
    GoOn(Here().Place.Back());
}

void CloudBrowser::Up()
{
    GoOn(Here().Place.Up());
}

// A move ends the search, and one that led nowhere, such as back without a history, leaves the
// list and the text alone.
void CloudBrowser::GoOn(bool hasMoved)
{
    if (!hasMoved)
        return;
    Here().Text.clear();
    SearchTextChanged();
    m_panel->Shown().Focus();
    Refresh();
}

void CloudBrowser::Search(const QString& text)
{
    const QString before = std::exchange(Here().Text, text.trimmed());
    // Repeating the same search reads again but keeps the last message.
    if (before != Here().Text)
        m_message.clear();
    Renew();
}

void CloudBrowser::SearchFor(const QString& text)
{
    Search(text);
    SearchTextChanged();
}

void CloudBrowser::Refresh()
{
    m_message.clear();
    Renew();
}

void CloudBrowser::Clear()
{
    // Comes first, so that a load under way can't fill the emptied list again.
    m_requests.Begin();
    m_files.Set({});
    m_wantsMore = false;
    m_panel->ShowPlace(Here().Place);
    m_panel->ShowCount(0);
    m_panel->ShowStatus(m_message);
    m_panel->OfferMore("");
}

void CloudBrowser::Renew(bool isQuiet)
{
    // Rows stay only while user, drive, folder and search text are those of `m_shown`. A refresh
    // of folder A keeps them until the new ones are here; going from A to B empties the list right
    // away.
    if (m_files.Count() == 0 || m_shown != Listing{Place(), Here().Text} || !m_context.User.IsSignedIn())
        Clear();
    if (!m_isActive)
        return;
    if (!m_context.User.IsSignedIn()) {
        m_panel->ShowPlaceholder(SignInState());
        return Enter(Phase::Refused);
    }
    m_next = {.Folder = Here().Place.CurrentId(), .Text = AsInNames(Here().Text)};
    if (m_next.Text.size() > LongestSearch) {
        m_panel->ShowPlaceholder({"搜索词过长", "请使用 30 个字以内的关键词。"});
        return Enter(Phase::Ready);
    }
    // A quiet renewal leaves the placeholder with its button in place while it reads.
    if (m_files.Count() == 0 && !isQuiet)
        m_panel->ShowPlaceholder({QString("正在读取") + m_drive->Name + "…"});
    else if (m_files.Count() > 0 && m_message.isEmpty())
        m_panel->ShowStatus("正在加载…");
    // Must be set before `Load` starts, which chooses its phase by it. It also discards what an
    // earlier renewal had gathered.
    m_renewal.emplace(m_files);
    Spawn(this, Load());
}

void CloudBrowser::LoadMore()
{
    // During a renewal the wish is just noted, and `CountInUse` makes that renewal read further.
    // After a failed renewal, `Load` resumes at `m_next` with the parts already gathered.
    m_wantsMore |= IsLoading() || !m_renewal; // else it goes on with a renewal that has failed
    m_panel->ShowStatus("正在加载…");
    m_panel->OfferMore("加载更多", false);
    if (!IsLoading())
        Spawn(this, Load());
}

/// How many files are in use: from the first to the last that the user sees, has selected or waits for.
int CloudBrowser::CountInUse() const
{
    const std::vector<int>& selected = m_files.Selected();
    // Rows count from 0, hence the 1. With 20 files in sight and row 49 selected it gives 50; if
    // more is wanted on top of 100 files, it gives 101.
    return std::max({m_panel->CountInSight(), selected.empty() ? 0 : std::ranges::max(selected) + 1,
                     m_wantsMore ? m_files.Count() + 1 : 0});
}

Task<> CloudBrowser::Load()
{
    const StillMine mine(this, {m_context.User.Stop(), m_requests.Begin().Stop});
    // Kept for the whole load, so that a refusal is reported for the token that was used, even if
    // there is a newer one by then.
    const QString token = m_context.User.Token();
    Enter(m_renewal && m_files.Count() > 0 ? Phase::Renewing : Phase::Loading);
    std::exception_ptr failure;
    try {
        bool isEnough = false;
        while (!isEnough) {
            const CloudAnswer answer =
                co_await OnWorker(this, m_drive->Read, m_context.Client, token, m_next, mine.Stop());
            if (!mine)
                co_return;
            isEnough = Take(answer);
        }
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (failure && mine && !m_context.User.EndIfRefused(failure, token)) // else `TakeAccount` goes on
        ShowFailure(failure);
}

/// Takes in a part. Returns whether enough is here now; until then the list stays as it is.
bool CloudBrowser::Take(const CloudAnswer& answer)
{
    const CloudPage& page = answer.Page;
    LearnFrom(page);
    // Moves on only after a part has arrived, so another try after a failure asks for the part
    // that is missing.
    m_next = m_next.Following(answer);
    if (!answer.Nickname.isEmpty())
        m_nickname = answer.Nickname;
    if (m_renewal)
        m_renewal->Add(page.Items);
    // An empty part ends the renewal even if more is announced, as such parts would never cover
    // the files in use.
    const bool isEnough = !m_renewal || !page.HasMore || page.Items.IsEmpty() || m_renewal->Covers(CountInUse());
    if (isEnough)
        Show(page);
    else
        m_panel->ShowStatus("正在加载… " + Number(m_renewal->Count()) + " 项");
    return isEnough;
}

void CloudBrowser::Show(const CloudPage& page)
{
    if (m_renewal)
        Replace(m_renewal->TakeFiles());
    else
        m_files.Append({page.Items.begin(), page.Items.end()});
    m_renewal.reset();
    m_wantsMore = false;
    m_canUpload = page.CanUpload;
    m_panel->ShowPlace(Here().Place);
    m_panel->ShowPlaceholder(m_files.Count() > 0 ? ListPlaceholder::State() : Nothing());
    m_panel->ShowCount(m_files.Count());
    // A message from `Tell` stands in for the count, so the outcome of a write is still there
    // after the renewal that follows it.
    m_panel->ShowStatus(m_message.isEmpty() ? Summary(page) : m_message);
    m_panel->OfferMore(page.HasMore ? "加载更多" : "");
    Enter(Phase::Ready);
}

/// Shows these files in place of those before. Whoever comes from a folder in this one finds that selected.
void CloudBrowser::Replace(std::vector<CloudFile> files)
{
    // `Clear` leaves `m_shown` alone, so after going up from folder F it still names F, whose row
    // is then found and selected. When the same folder is renewed, it isn't among its own files
    // and nothing new is selected.
    const Listing before = std::exchange(m_shown, {Place(), Here().Text});
    m_files.Renew(std::move(files), &CloudFile::Id);
    const int row = m_files.Find(&CloudFile::Id, QUuid(before.Place.Folder));
    if (row < 0)
        return;
    m_files.Select({row});
    m_panel->Shown().BringIntoView(row);
}

/// Notes where folders lie, and what they are called.
void CloudBrowser::LearnFrom(const CloudPage& page)
{
    CloudNavigationState& place = Here().Place;
    QStringList folders;
    for (const CloudFile& file : page.Items) {
        if (!file.IsDirectory)
            continue;
        folders += GuidText(file.Id);
        place.ObserveName(folders.back(), file.Name);
    }
    if (m_drive->TellsParents)
        place.ObservePage(page.ParentId);
    // What a search finds may lie in any folder, so it says nothing about the children of this
    // one.
    if (m_next.Text.isEmpty())
        place.ObserveDirectChildren(folders);
}

void CloudBrowser::ShowFailure(const std::exception_ptr& failure)
{
    const QString reason = UserMessages::For(failure, "Load");
    if (m_drive->IsRefusal(failure)) {
        const bool isNew = LacksBaidu(failure);
        Clear();
        m_panel->ShowPlaceholder({isNew ? m_drive->SignInTitle : m_drive->RefusalTitle, isNew ? "" : reason,
                                  m_drive->RefusalAction, [this] { AuthorizationWanted(); }});
        return Enter(Phase::Refused);
    }
    if (m_files.Count() == 0) {
        m_panel->ShowPlaceholder({"暂时无法读取网盘", reason, "重试", [this] { Refresh(); }});
    } else {
        m_panel->ShowStatus(reason);
        // This button leads to `LoadMore`, which goes on where reading stopped, whereas the one in
        // the empty list starts over with `Refresh`.
        m_panel->OfferMore("重试");
    }
    Enter(Phase::Ready);
}

// The text is kept and shown again by `Clear` and `Show` until a refresh, a new search text or a
// sign-out drops it. `TellProgress` keeps nothing, so the next status replaces its text.
void CloudBrowser::Tell(const QString& text, NotificationKind kind)
{
    m_message = text;
    m_panel->ShowStatus(text);
    m_context.View.Notices.Show({.Text = text, .Kind = kind, .Key = NoticeKey});
}

void CloudBrowser::TellProgress(const QString& text)
{
    m_panel->ShowStatus(text);
}

ListPlaceholder::State CloudBrowser::SignInState() const
{
    // `Renew` asks for this only when nobody is signed in; a user who is still known then is one
    // whose session has ended.
    const bool hasExpired = m_context.User.User().has_value();
    return {hasExpired ? "请重新登录" : m_drive->SignInTitle, hasExpired ? "登录已过期，请重新登录。" : "", "扫码登录",
            [this] { m_context.User.SignInWanted(); }};
}

ListPlaceholder::State CloudBrowser::Nothing() const
{
    if (m_next.Text.isEmpty())
        return {"此文件夹为空"};
    return {"未找到文件", "试试其他关键词。"};
}

QString CloudBrowser::Summary(const CloudPage& page) const
{
    const QString count = Number(m_files.Count());
    const QString summary = page.Truncated ? "已显示 " + count + " 项，请缩小搜索范围。"
                            : page.HasMore ? "已加载 " + count + " 项"
                                           : count + " 项";
    return m_drive == &CloudDrive::Quark ? "夸克 · " + m_nickname + " · 已绑定 · " + summary : summary;
}

}
