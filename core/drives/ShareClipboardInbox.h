#pragma once

#include "core/drives/ShareLinks.h"

namespace Quillmere {

/// The share links that were seen on the clipboard and aren't handled yet, at most 128. For one thread.
class ShareClipboardInbox
{
public:
    /// `links` finds whatever can be a link of one of the drives.
    ShareClipboardInbox(std::vector<ShareLinks> drives, QRegularExpression links)
        : m_drives(std::move(drives)), m_links(std::move(links))
    {
    }

    /// Takes in the clipboard's text. Returns the links that are new, or known with another code. `sequence` tells one
    /// content of the clipboard from the next; the same one is read again only with `force`.
    std::vector<ShareDiscovery> Capture(quint32 sequence, const QString& text, bool force = false);

    const std::vector<ShareDiscovery>& Pending() const { return m_pending; }
    void Remove(const ShareDiscovery& discovery);
    /// Forgets all, and takes the clipboard's content as seen.
    void Reset(quint32 sequence);

    static bool QueryCodesConflict(const QString& link);

private:
    struct Candidate
    {
        ShareDiscovery Link;
        bool IsConflicting = false; // the text gives it several codes
    };

    std::vector<Candidate> Find(const QString& text) const;
    void Add(std::vector<Candidate>& candidates, const ShareDiscovery& link, bool isConflicting) const;
    /// Adds a new link, or changes the code of a known one. Returns whether it did either.
    bool Take(const Candidate& candidate);

    const std::vector<ShareLinks> m_drives;
    const QRegularExpression m_links;
    std::vector<ShareDiscovery> m_pending;
    std::optional<quint32> m_seen;
};

}
