/*
 * Lays one set of colours over another, so of several looks taken in turn the last valid colour
 * stays.
 */
#include "ui/Style.h"

namespace Quillmere {

void Look::Take(const Look& other)
{
    if (other.Background.isValid())
        Background = other.Background;
    if (other.Foreground.isValid())
        Foreground = other.Foreground;
    if (other.Border.isValid())
        Border = other.Border;
    if (other.FocusRing.isValid())
        FocusRing = other.FocusRing;
}

}
