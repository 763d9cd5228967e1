#pragma once

#include <QString>

namespace Quillmere {

/// The path itself, or the nearest folder above it but "/", that a set or hash of clean paths holds; empty if it holds
/// none. That finds many paths among many others without comparing each with all.
template <class Places>
QString KnownPlace(const Places& places, const QString& path)
{
    for (QString place = path; !place.isEmpty(); place.truncate(place.lastIndexOf('/')))
        if (places.contains(place))
            return place;
    return {};
}

}
