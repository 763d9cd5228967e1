/*
 * Collects share links from the clipboard's text into a list of pending ones. Capture skips
 * content it has seen, Find reduces the text to one candidate for each share, and Take merges each
 * candidate into the list and tells whether that changed anything. Provider and share id make two
 * links the same; the passcode doesn't, so a new code updates the entry instead of adding another.
 */
#include "core/drives/ShareClipboardInbox.h"

#include <algorithm>
#include <ranges>

namespace Quillmere {

namespace {

constexpr size_t MostExamined = 64, Capacity = 128;

template <class Links, class Projection = std::identity>
auto FindSame(Links& links, const ShareDiscovery& link, Projection linkOf = {})
{
    return std::ranges::find_if(links, [&](const auto& each) {
        const ShareDiscovery& known = std::invoke(linkOf, each);
        return known.Provider == link.Provider && known.ShareId == link.ShareId;
    });
}

}

std::vector<ShareDiscovery> ShareClipboardInbox::Capture(quint32 sequence, const QString& text, bool force)
{
    // The sequence is noted even when the text turns out to hold no links or to be too long.
    // Before the first call there is none, so any number counts as new.
    if (std::exchange(m_seen, sequence) == sequence && !force)
        return {};
    std::vector<ShareDiscovery> taken;
    for (const Candidate& candidate : Find(text)) {
        if (Take(candidate))
            taken.push_back(candidate.Link);
    }
    return taken;
}

std::vector<ShareClipboardInbox::Candidate> ShareClipboardInbox::Find(const QString& text) const
{
    std::vector<Candidate> candidates;
    if (text.size() > ShareLinks::LongestText)
        return candidates;
    std::vector<QRegularExpressionMatch> links;
    for (const QRegularExpressionMatch& link : m_links.globalMatch(text))
        links.push_back(link);
    const LinkScopes scopes(text, links, "\n\r");

    for (const QRegularExpressionMatch& link : links | std::views::take(MostExamined)) {
        const QString scope = scopes.Around(link);
        const bool isConflicting = QueryCodesConflict(link.captured());
        for (const ShareLinks& drive : m_drives) {
            for (const ShareDiscovery& found : drive.Parse(scope.isNull() ? link.captured() : scope))
                Add(candidates, found, isConflicting);
        }
    }
    // Cleared only after all links are read, because Add needs the codes for comparison until
    // then.
    for (Candidate& candidate : candidates) {
        if (candidate.IsConflicting)
            candidate.Link.Passcode = "";
    }
    return candidates;
}

void ShareClipboardInbox::Add(std::vector<Candidate>& candidates, const ShareDiscovery& link, bool isConflicting) const
{
    const auto known = FindSame(candidates, link, &Candidate::Link);
    if (known == candidates.end()) {
        candidates.push_back({link, isConflicting});
        return;
    }
    QString& code = known->Link.Passcode;
    // Compared before the code is overwritten below. A link without a code contradicts nothing,
    // but once two codes differ, the mark stays whatever follows.
    known->IsConflicting |= isConflicting || (!code.isEmpty() && !link.Passcode.isEmpty() && code != link.Passcode);
    if (!link.Passcode.isEmpty())
        code = link.Passcode;
}

bool ShareClipboardInbox::Take(const Candidate& candidate)
{
    const ShareDiscovery& link = candidate.Link;
    const auto known = FindSame(m_pending, link);
    if (known == m_pending.end()) {
        // A full list refuses new shares rather than dropping old ones; the codes of known shares
        // can still change.
        if (m_pending.size() == Capacity)
            return false;
        m_pending.push_back(link);
        return true;
    }
    // A link without a code leaves a known code alone. If the text gave two, such as 1111 and
    // 2222, the candidate's empty code replaces the known one, and the link is reported again.
    if (known->Passcode == link.Passcode || (link.Passcode.isEmpty() && !candidate.IsConflicting))
        return false;
    *known = link;
    return true;
}

void ShareClipboardInbox::Remove(const ShareDiscovery& discovery)
{
    const auto known = FindSame(m_pending, discovery);
    if (known != m_pending.end())
        m_pending.erase(known);
}

void ShareClipboardInbox::Reset(quint32 sequence)
{
    m_pending.clear();
    m_seen = sequence;
}

bool ShareClipboardInbox::QueryCodesConflict(const QString& link)
{
    const QStringList codes = CodesInAddress(link);
    // An empty list gives false without a call of first(), which needs an element.
    return std::ranges::any_of(codes, [&](const QString& code) { return code != codes.first(); });
}

}
