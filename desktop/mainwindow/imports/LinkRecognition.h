#pragma once

#include "base/RequestGate.h"
#include "core/drives/ShareClipboardInbox.h"
#include "ui/Tasks.h"

namespace Quillmere {

class ImportQueue;
struct MainWindowState;

/// Finds share links in what the user copies, and hands each to the imports into its drive. As long as those take none,
/// it waits.
class LinkRecognition : public QObject
{
public:
    /// `begin` is asked before each reading whether this program is to recognise links.
    LinkRecognition(MainWindowState& state, std::vector<ImportQueue*> queues, std::function<bool()> begin);

    /// Reads what the user copied last, also when that was read before.
    void ReadAgain() { Spawn(this, Read(true)); }
    /// Takes in the links of a text that comes from elsewhere.
    void Take(const QString& text) { Spawn(this, TakeIn(text, true)); }
    /// Hands on the waiting links whose imports are on.
    void HandOn() { Spawn(this, HandOnAll()); }
    /// Does what the settings say, after recognition was switched on or off there.
    void Follow();

    /// What to tell the user: whether it is on, and how many links wait.
    QString Status() const;
    int CountWaiting() const { return int(m_inbox.Pending().size()); }
    int CountWaiting(const ImportQueue& queue) const;

    /// The status has changed, or the number of waiting links.
    Event<> Changed;

private:
    Task<> Read(bool isAgain);
    Task<> TakeIn(QString text, bool isAgain);
    Task<> HandOnAll();
    void Forget();
    void Offer();

    ImportQueue& QueueOf(const ShareDiscovery& link) const;
    std::optional<ShareDiscovery> NextBesides(const std::vector<ShareDiscovery>& failed) const;

    MainWindowState& m_state;
    const std::vector<ImportQueue*> m_queues;
    const std::function<bool()> m_begin;
    ShareClipboardInbox m_inbox;
    RequestGate m_reads;
    bool m_isHandingOn = false;
    bool m_tellsKnown = false; // the user has just copied a link and waits for something to happen
};

}
