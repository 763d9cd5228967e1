/*
 * Divides the length of a grid among its rows or columns. Text is parsed into tracks, and a
 * short-lived helper then places them in a fixed order: fixed tracks first, then automatic ones,
 * then star tracks, each taking from what the earlier ones left. Items are asked through a
 * callback how much they want under a given limit. The result holds a start and a length for each
 * track, with spacing only beside tracks that are in use.
 */
#include "ui/Tracks.h"

#include <QStringList>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Quillmere {

// "2*>=220" gives a star track of value 2 with a minimum of 220, and a lone "*" keeps the default
// value of 1.
std::vector<Track> ParseTracks(const QString& text)
{
    std::vector<Track> tracks;
    for (const QString& part : text.split(',')) {
        const QStringList sizes = part.split(QStringLiteral(">="));
        const QString size = sizes[0].trimmed();
        Track track{.Min = sizes.value(1).toInt()};
        // Whatever is neither "auto" nor ends in a star is read as pixels. That track is built
        // anew, so it keeps no minimum.
        if (size == QStringLiteral("auto"))
            track.Kind = Track::Kind::Auto;
        else if (!size.endsWith('*'))
            track = {Track::Kind::Fixed, size.toDouble()};
        else if (size.size() > 1)
            track.Value = size.chopped(1).toDouble();
        tracks.push_back(track);
    }
    return tracks;
}

// Includes the spacing between the tracks. Lengths 50 and 30 with a spacing of 8 start at 0 and
// 58, so a span over both is 58 + 30 - 0 = 88. The span must cover at least one track.
int TrackPlaces::Length(TrackSpan span) const
{
    const int last = span.First + span.Count - 1;
    return Starts[last] + Lengths[last] - Starts[span.First];
}

namespace {

// Keeps references to the arguments of `PlaceTracks`, so it must not outlive that call.
class Placing
{
public:
    Placing(const std::vector<Track>& tracks, const TrackRoom& room, const std::vector<TrackSpan>& items,
            const ItemLength& wanted)
        : m_tracks(tracks), m_room(room), m_items(items), m_wanted(wanted), m_lengths(tracks.size())
    {
    }

    // The order matters: each step reads the `m_left` or the lengths that the steps before it have
    // set.
    TrackPlaces Run()
    {
        FindUsed();
        PlaceFixed();
        PlaceAuto();
        PlaceStars();
        return Result();
    }

private:
    // `enum` is needed because the member `Kind` of `Track` hides the type of the same name.
    bool Is(size_t track, enum Track::Kind kind) const { return m_tracks[track].Kind == kind; }
    bool IsUnlimited() const { return m_room.Length >= Unlimited; }

    /// An automatic track whose items are all hidden takes no spacing either.
    void FindUsed()
    {
        for (size_t i = 0; i < m_tracks.size(); i++)
            m_used.push_back(!Is(i, Track::Kind::Auto));
        for (const TrackSpan& item : m_items)
            std::fill_n(m_used.begin() + item.First, item.Count, true);
    }

    void PlaceFixed()
    {
        // Without any used track this is -1, which the next line raises to 0. Three used tracks
        // with a spacing of 8 leave 284 of 300.
        const int gaps = int(std::count(m_used.begin(), m_used.end(), true)) - 1;
        m_left = IsUnlimited() ? Unlimited : m_room.Length - m_room.Spacing * std::max(0, gaps);
        for (size_t i = 0; i < m_tracks.size(); i++) {
            if (Is(i, Track::Kind::Fixed))
                Give(i, int(m_tracks[i].Value));
        }
    }

    void Give(size_t track, int length)
    {
        // Adds instead of setting, since `GrowAuto` may give a track more after its first share.
        // Unlimited room is never used up.
        m_lengths[track] += length;
        if (!IsUnlimited())
            m_left = std::max(0, m_left - length);
    }

    // Counts only items that lie in this one track; wider ones are handled by `GrowAuto` and
    // `WantedUnitOfSpan`. The minimum holds even above the limit.
    int Wanted(size_t track, int limit) const
    {
        int length = m_tracks[track].Min;
        for (size_t i = 0; i < m_items.size(); i++) {
            if (m_items[i].Count == 1 && m_items[i].First == int(track))
                length = std::max(length, m_wanted(int(i), limit));
        }
        return length;
    }

    void PlaceAuto()
    {
        int starMinimum = 0;
        std::vector<std::pair<int, size_t>> wishes;
        for (size_t i = 0; i < m_tracks.size(); i++) {
            if (Is(i, Track::Kind::Star))
                starMinimum += m_tracks[i].Min;
            else if (Is(i, Track::Kind::Auto))
                wishes.emplace_back(Wanted(i, Limit()), i);
        }
        // Short ones first, so that a long text is cut and the button beside it is not.
        std::sort(wishes.begin(), wishes.end());
        // With 200 left, no star minimums and wishes of 40, 100 and 150, the shares are 66, 80 and
        // 80: the first gets its 40 and the others are asked again with a limit of 80. What a
        // short track doesn't need thus goes to the longer ones.
        for (size_t i = 0; i < wishes.size(); i++) {
            const auto [length, track] = wishes[i];
            const int share = std::max(0, Limit() - starMinimum) / int(wishes.size() - i);
            Give(track, length <= share ? length : Wanted(track, share));
        }
        for (size_t i = 0; i < m_items.size(); i++)
            GrowAuto(int(i));
    }

    int Limit() const { return m_room.IsCut ? m_left : Unlimited; }

    /// An item over several tracks widens the last automatic one, unless a star track takes the rest anyway.
    void GrowAuto(int item)
    {
        const TrackSpan span = m_items[item];
        if (span.Count == 1)
            return;
        int have = m_room.Spacing * (span.Count - 1);
        int last = -1;
        for (int i = span.First; i < span.First + span.Count; i++) {
            if (Is(i, Track::Kind::Star))
                return;
            have += m_lengths[i];
            last = Is(i, Track::Kind::Auto) ? i : last;
        }
        // If tracks of 40 and 30 with a spacing of 8 hold an item that wants 100, they have 78 and
        // the last automatic one grows by 22. A negative difference changes nothing.
        if (last >= 0)
            Give(last, std::clamp(m_wanted(item, Limit() + have) - have, 0, Limit()));
    }

    void PlaceStars()
    {
        double parts = 0;
        for (size_t i = 0; i < m_tracks.size(); i++)
            parts += Is(i, Track::Kind::Star) ? m_tracks[i].Value : 0;
        if (parts == 0)
            return;
        double unit = IsUnlimited() ? Unlimited : UnitWithMinimums(parts);
        // Where the room needn't be filled, star tracks shrink to what their items want, but never
        // grow beyond their share.
        if (!m_room.IsFilled || IsUnlimited())
            unit = std::min(unit, WantedUnit(unit));
        // Rounded edge by edge: the sum stays exact.
        double edge = 0;
        int used = 0;
        for (size_t i = 0; i < m_tracks.size(); i++) {
            if (!Is(i, Track::Kind::Star))
                continue;
            // `UnitWithMinimums` has already taken tracks at their minimum out of the sum, so they
            // don't move the edge. Three equal tracks in 100 have edges at 33.3, 66.7 and 100 and
            // become 33, 34 and 33.
            const double share = m_tracks[i].Value * unit;
            if (share < m_tracks[i].Min) {
                m_lengths[i] = m_tracks[i].Min;
                continue;
            }
            edge += share;
            m_lengths[i] = int(std::lround(edge)) - used;
            used += m_lengths[i];
        }
    }

    /// Length of one part when tracks whose share is below their minimum get that minimum.
    double UnitWithMinimums(double parts) const
    {
        // Raising one track to its minimum leaves less for the others and can push a further one
        // below its own, so this repeats until a pass changes nothing. For "*>=200,*,*" in 300,
        // the first share of 100 is too small; it takes 200, and the other two get 50 each.
        double left = m_left;
        std::vector<bool> isAtMinimum(m_tracks.size());
        for (bool isSettled = false; !isSettled && parts > 0;) {
            isSettled = true;
            for (size_t i = 0; i < m_tracks.size(); i++) {
                const Track& track = m_tracks[i];
                if (!Is(i, Track::Kind::Star) || isAtMinimum[i] || track.Value * left / parts >= track.Min)
                    continue;
                isAtMinimum[i] = true;
                isSettled = false;
                left = std::max(0.0, left - track.Min);
                parts -= track.Value;
            }
        }
        return parts > 0 ? left / parts : 0;
    }

    /// Length of one part with which every item gets what it wants.
    double WantedUnit(double most) const
    {
        double unit = 0;
        for (size_t i = 0; i < m_tracks.size(); i++) {
            if (!Is(i, Track::Kind::Star) || m_tracks[i].Value == 0)
                continue;
            // Items are asked with the length their track would have at most, as a text's wish can
            // depend on it. A "2*" track that wants 90 needs a unit of 45.
            const double limit = std::min<double>(Unlimited, most * m_tracks[i].Value);
            unit = std::max(unit, Wanted(i, int(std::ceil(limit))) / m_tracks[i].Value);
        }
        for (size_t i = 0; i < m_items.size(); i++)
            unit = std::max(unit, WantedUnitOfSpan(int(i)));
        return unit;
    }

    double WantedUnitOfSpan(int item) const
    {
        // Star tracks still have length 0 here, so `have` holds the spacing and the other tracks.
        // An item over 44 pixels and a "2*" track, with a spacing of 8, that wants 152 needs (152
        // - 52) / 2 = 50.
        const TrackSpan span = m_items[item];
        double parts = 0;
        int have = m_room.Spacing * (span.Count - 1);
        for (int i = span.First; i < span.First + span.Count; i++) {
            parts += Is(i, Track::Kind::Star) ? m_tracks[i].Value : 0;
            have += m_lengths[i];
        }
        if (span.Count == 1 || parts == 0)
            return 0;
        return (m_wanted(item, IsUnlimited() ? Unlimited : m_left + have) - have) / parts;
    }

    // Without the correction at the end, a track of 44 followed by an unused one would, at a
    // spacing of 8, make `Total` 52 instead of 44. The first track always stays at 0.
    TrackPlaces Result() const
    {
        TrackPlaces places{{}, m_lengths};
        int start = 0;
        for (size_t i = 0; i < m_tracks.size(); i++) {
            places.Starts.push_back(start);
            start += m_lengths[i] + (m_used[i] ? m_room.Spacing : 0);
        }
        // Unused tracks at the end stand where the last used one ended.
        for (size_t i = m_tracks.size(); i-- > 1 && !m_used[i];)
            places.Starts[i] = std::max(0, start - m_room.Spacing);
        return places;
    }

    const std::vector<Track>& m_tracks;
    const TrackRoom& m_room;
    const std::vector<TrackSpan>& m_items;
    const ItemLength& m_wanted;
    std::vector<int> m_lengths;
    std::vector<bool> m_used;
    int m_left = 0;
};

}

// Each span must lie within the tracks. `wanted` can be called several times for the same item
// with different limits.
TrackPlaces PlaceTracks(const std::vector<Track>& tracks, const TrackRoom& room, const std::vector<TrackSpan>& items,
                        const ItemLength& wanted)
{
    return Placing(tracks, room, items, wanted).Run();
}

}
