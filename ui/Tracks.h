#pragma once

#include "ui/Properties.h"

#include <functional>
#include <vector>

namespace Quillmere {

/// A row or column of a grid.
struct Track
{
    enum class Kind { Fixed, Auto, Star };

    Kind Kind = Kind::Star;
    /// Pixels, or parts of what is left.
    double Value = 1;
    int Min = 0;
};

/// Reads tracks such as "auto,*,2*,44", each with a minimum if wanted: "*>=220".
std::vector<Track> ParseTracks(const QString& text);

struct TrackSpan
{
    int First = 0;
    int Count = 1;
};

struct TrackRoom
{
    int Length = Unlimited;
    int Spacing = 0;
    /// Star tracks share all that is left; else they only take what their items want.
    bool IsFilled = false;
    /// Automatic tracks that want more than there is are cut, the longest first.
    bool IsCut = false;
};

struct TrackPlaces
{
    std::vector<int> Starts;
    std::vector<int> Lengths;

    int Total() const { return Lengths.empty() ? 0 : Starts.back() + Lengths.back(); }
    int Length(TrackSpan span) const;
};

/// What the item of this index wants when it gets at most `limit`.
using ItemLength = std::function<int(int index, int limit)>;

TrackPlaces PlaceTracks(const std::vector<Track>& tracks, const TrackRoom& room, const std::vector<TrackSpan>& items,
                        const ItemLength& wanted);

}
