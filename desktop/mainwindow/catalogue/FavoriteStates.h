#pragma once

#include <QHash>
#include <QUuid>

#include <algorithm>
#include <climits>
#include <optional>

namespace Quillmere {

/// Which documents are the user's favourites, as far as the service has told. What was read counts only if nothing was
/// written to the document since the reading began.
class FavoriteStates
{
public:
    /// Whether the document is a favourite. Nothing when the service hasn't told.
    std::optional<bool> Find(const QUuid& id) const { return m_entries.value(id).IsFavorite; }

    /// Begins a change of the document's state; false while another one runs.
    bool Begin(const QUuid& id) { return !std::exchange(m_entries[id].IsBusy, true); }
    void End(const QUuid& id)
    {
        Entry& entry = m_entries[id];
        entry.IsBusy = false;
        if (entry.WrittenAt == Never) // it failed, but may have taken effect
            entry.WrittenAt = ++m_now;
    }
    bool IsBusy(const QUuid& id) const { return m_entries.value(id).IsBusy; }
    bool IsAnyBusy() const { return std::ranges::any_of(m_entries, &Entry::IsBusy); }

    void BeginWrite(const QUuid& id) { m_entries[id].WrittenAt = Never; }
    /// Ends a write with the state that the service then tells.
    void EndWrite(const QUuid& id, bool isFavorite)
    {
        Entry& entry = m_entries[id];
        entry.WrittenAt = ++m_now;
        entry.IsFavorite = isFavorite;
    }

    /// Counts the writes, to tell what came first.
    int Now() const { return m_now; }
    /// Notes that a list of favourites holds the document. `begunAt` is the moment when the list was asked for.
    void TakeListed(const QUuid& id, int begunAt)
    {
        if (IsUnchangedSince(id, begunAt))
            m_entries[id].IsFavorite = true;
    }
    bool IsUnchangedSince(const QUuid& id, int moment) const { return m_entries.value(id).WrittenAt <= moment; }

    /// Forgets everything: another user has other favourites.
    void Clear() { m_entries.clear(); }

private:
    static constexpr int Never = INT_MAX; // as long as a write runs

    struct Entry
    {
        std::optional<bool> IsFavorite = {};
        bool IsBusy = false;
        int WrittenAt = 0;
    };

    QHash<QUuid, Entry> m_entries;
    int m_now = 0;
};

}
