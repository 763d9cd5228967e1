#pragma once

#include <optional>
#include <vector>

namespace Quillmere {

/// Where the user goes in a history.
enum class Turn { Stay, First, Previous, Next };

/// Where the user is in a history.
struct HistoryPosition
{
    int Page = 1;
    int Count = 0; // of the items shown
    bool HasPrevious = false;
    bool HasNext = false;
};

/// Pages through a history that is read by cursors, of which an empty one stands for the beginning. It moves only when
/// the page has arrived, so that one that fails can be asked for again.
template <class Cursor>
class HistoryPager
{
public:
    /// What to ask for. The turn must be possible.
    Cursor CursorFor(Turn turn) const { return Turned(turn).back(); }
    /// Goes to the page, which has arrived. `next` begins the one after it, if there is any.
    void Take(Turn turn, std::optional<Cursor> next)
    {
        m_cursors = Turned(turn);
        m_next = next == m_cursors.back() ? std::nullopt : std::move(next);
    }

    HistoryPosition Position(size_t count) const
    {
        return {int(m_cursors.size()), int(count), m_cursors.size() > 1, m_next.has_value()};
    }

private:
    std::vector<Cursor> Turned(Turn turn) const
    {
        std::vector<Cursor> cursors = m_cursors;
        if (turn == Turn::First)
            cursors.resize(1);
        if (turn == Turn::Previous)
            cursors.pop_back();
        if (turn == Turn::Next)
            cursors.push_back(*m_next);
        return cursors;
    }

    std::vector<Cursor> m_cursors{Cursor()}; // of the pages up to the present one
    std::optional<Cursor> m_next;
};

}
