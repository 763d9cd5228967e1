/*
 * Clipboard changes and texts passed in by callers go through an inbox that finds share links and
 * keeps them until an import queue takes them. Read waits for the clipboard to settle, TakeIn puts
 * the text's links into the inbox, and HandOnAll moves them to the queue for their provider. A
 * link whose queue isn't ready stays in the inbox until a later HandOn, for example after the user
 * changes. Forget calls off a pending read and empties what was gathered.
 */
#include "desktop/mainwindow/imports/LinkRecognition.h"

#include "core/baidu/BaiduShareLinks.h"
#include "core/quark/QuarkShareLinks.h"
#include "core/service/TextPatterns.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportQueue.h"
#include "desktop/shell/UserMessages.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr char NoticeKey[] = "share-recognition";

ShareClipboardInbox MakeInbox(const Deployment& deployment)
{
    return {{QuarkShareLinks(deployment), BaiduShareLinks(deployment)}, AnyShareLinkPattern(deployment)};
}

}

LinkRecognition::LinkRecognition(MainWindowState& state, std::vector<ImportQueue*> queues, std::function<bool()> begin)
    : m_state(state),
      m_queues(std::move(queues)),
      m_begin(std::move(begin)),
      m_inbox(MakeInbox(state.AccountClient->Requests().Deployment()))
{
    connect(&state.Copied, &Clipboard::Changed, this, [this] { Spawn(this, Read(false)); });
    state.User.Left.Add(this, [this] {
        Forget();
        m_state.Shell.ForgetOwnLinks();
    });
    state.User.Changed.Add(this, [this] { HandOn(); });
}

void LinkRecognition::Follow()
{
    if (m_state.Settings.ShareRecognitionEnabled())
        ReadAgain();
    else
        Forget();
    Changed();
}

void LinkRecognition::Forget()
{
    // Beginning a new round makes a read that is still waiting or still fetching text give up, so
    // it can't fill the inbox again after the reset.
    m_reads.Begin();
    m_inbox.Reset(m_state.Copied.Sequence());
    m_state.Notices.Clear(NoticeKey);
    Changed();
}

/// Reads the clipboard. Programs often set it several times in a row, so this waits for the last.
Task<> LinkRecognition::Read(bool isAgain)
{
    const StillMine mine(this, {m_reads.Begin().Stop});
    // Each new read ends the one before, so changes at 0, 100 and 200 ms lead to a single reading
    // at about 450 ms.
    co_await Delay(this, 250ms, mine.Stop());
    // Asked after the wait, so that switching recognition off within that quarter of a second
    // still counts.
    if (!m_state.Settings.ShareRecognitionEnabled() || !m_begin())
        co_return;
    const QString text = m_state.Shell.ReadText();
    if (!mine) // it has changed meanwhile, and is read anew
        co_return;
    co_await TakeIn(text, isAgain);
}

Task<> LinkRecognition::TakeIn(QString text, bool isAgain)
{
    bool hasNew = false;
    for (const ShareDiscovery& link : m_inbox.Capture(m_state.Copied.Sequence(), text, isAgain)) {
        // Links that this program itself made are taken out again before anything is handed on, so
        // that copying one doesn't import the user's own share.
        if (m_state.Shell.IsOwnLink(link.ShareId))
            m_inbox.Remove(link);
        else
            hasNew = true;
    }
    // A member rather than an argument, because a hand-on that is already running makes the next
    // call return at once. The running one then picks up the new links and this flag.
    m_tellsKnown = !isAgain;
    co_await HandOnAll();
    if (hasNew)
        Offer();
}

/// Shows a notice that leads to the settings, if a link waits for imports that are off or not set up.
void LinkRecognition::Offer()
{
    // Also true when nothing is waiting, so an empty inbox shows no notice.
    if (std::ranges::all_of(m_inbox.Pending(), [this](const auto& link) { return QueueOf(link).IsOn(); }))
        return;
    m_state.Notices.Show({.Text = "已发现分享链接，请配置或开启对应网盘的自动保存。",
                          .Key = NoticeKey,
                          .Action = [this] { m_state.SettingsWanted(SettingsTab::ShareLinks); },
                          .ActionText = "去配置"});
}

ImportQueue& LinkRecognition::QueueOf(const ShareDiscovery& link) const
{
    // The result is dereferenced as it is: the queues given to the constructor must cover both
    // providers that MakeInbox looks for.
    return **std::ranges::find(m_queues, link.Provider,
                               [](const ImportQueue* queue) { return queue->Drive().Share().Provider; });
}

std::optional<ShareDiscovery> LinkRecognition::NextBesides(const std::vector<ShareDiscovery>& failed) const
{
    // Looks through the inbox afresh on each call, since links may come in while the caller waits
    // for a queue. Leaving out the failed ones is what lets the caller's loop end.
    for (const ShareDiscovery& link : m_inbox.Pending()) {
        if (QueueOf(link).IsReady() && std::ranges::find(failed, link) == failed.end())
            return link;
    }
    return {};
}

/// Hands on the waiting links whose imports are on. One whose import can't be saved stays, and holds up no other.
Task<> LinkRecognition::HandOnAll()
{
    // Two loops at once could add the same link twice, because a link stays in the inbox while its
    // Add is under way.
    if (std::exchange(m_isHandingOn, true))
        co_return;
    std::map<ImportQueue*, int> taken;
    std::vector<ShareDiscovery> failed;
    QString trouble;
    while (const std::optional<ShareDiscovery> link = NextBesides(failed)) {
        ImportQueue* const queue = &QueueOf(*link);
        try {
            const bool isNew = co_await queue->Add(*link);
            // This makes an entry for the queue even when the link was known. Two new links and a
            // known one give 2 and the message with the count; a known one alone gives 0 and at
            // most the message that it is there already.
            taken[queue] += isNew;
            // Removed after Add has succeeded, so a link whose import fails isn't lost.
            m_inbox.Remove(*link);
        } catch (const std::exception&) {
            // The list lasts for this run alone, so the next hand-on tries the link again. Of
            // several failures, the last one's message is shown.
            failed.push_back(*link);
            trouble = UserMessages::For(std::current_exception(), "LinkRecognition");
        }
    }
    // Nothing is awaited between the last look into the inbox and this line, so no link can slip
    // in unseen while the flag still turns other calls away.
    m_isHandingOn = false;
    const bool tellsKnown = std::exchange(m_tellsKnown, false);
    for (const auto& [queue, count] : taken) {
        if (count > 0)
            queue->Tell(QString("已识别 %1 个%2分享，可在“分享任务”中查看。").arg(count).arg(queue->Drive().Name));
        else if (tellsKnown)
            queue->Tell("此分享已在任务中。");
    }
    if (!trouble.isEmpty())
        m_state.NotifyFailure(trouble);
    Changed();
}

int LinkRecognition::CountWaiting(const ImportQueue& queue) const
{
    return int(std::ranges::count(m_inbox.Pending(), queue.Drive().Share().Provider, &ShareDiscovery::Provider));
}

QString LinkRecognition::Status() const
{
    if (!m_state.Settings.ShareRecognitionEnabled())
        return "自动识别已关闭";
    const int waiting = CountWaiting();
    return waiting == 0 ? "正在监听，复制分享链接即可开始。"
                        : QString("已发现 %1 条分享，开启对应网盘的自动保存后处理。").arg(waiting);
}

}
