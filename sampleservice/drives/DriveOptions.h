#pragma once

#include "sampleservice/drives/SampleFiles.h"

namespace Quillmere::Sample {

struct SampleShare
{
    QString Id; // as in its link: https://…/s/Id
    std::vector<SampleFile> Files;
    QString Passcode = "";
    std::chrono::seconds SavingTime{0}; // that its way into a drive takes
    bool FailsToSave = false;
};

/// What the users' cloud drives hold and allow, in both drives alike.
struct DriveOptions
{
    std::vector<SampleFile> Files = {};    // besides those that every drive has from the beginning
    std::vector<SampleShare> Shares = {};  // besides the links of the library and of its users
    int PartSize = 4 * 1024 * 1024;        // of uploads to the Quark drive
    std::optional<int> FreeLinks = {};     // a day, ten times as many for members; each further one costs a coupon
    std::optional<int> FreeTransfers = {}; // between the drives, a day; each further one costs a coupon
    int LinkCallsPerMinute = 30;           // that make or follow up share links of the user's own files
};

}
