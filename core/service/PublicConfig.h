/*
 * Plain records of the service's configuration, in which each feature is off by default.
 */
#pragma once

#include "base/Records.h"

namespace Quillmere {

/// What the service offers at the moment.
struct PublicFeatures
{
    bool Search = false;
    bool Download = false;
    bool BaiduAuth = false;
    bool Submissions = false;
    bool AdminReview = false;

    RECORD(PublicFeatures, Search, Download, BaiduAuth, Submissions, AdminReview)
};

struct PublicConfig
{
    QString Version;
    QString Mode;
    // Absent differs from present with everything off, so callers must test it before reading a
    // feature.
    std::optional<PublicFeatures> Features;

    RECORD(PublicConfig, Version, Mode, Features)
};

}
