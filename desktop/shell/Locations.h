#pragma once

#include "base/Records.h"

namespace Quillmere {

/// A step of the path above a file list.
struct BreadcrumbSegment
{
    QString Label;
    QString Key; ///< where it leads; empty is a place too, absent none
    QString Tooltip;

    RECORD(BreadcrumbSegment, Label, Key, Tooltip)
};

/// A folder of a cloud drive.
struct CloudLocation
{
    QString Id;
    QString Name;

    RECORD(CloudLocation, Id, Name)
};

}
