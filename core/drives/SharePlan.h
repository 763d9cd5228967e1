#pragma once

#include "core/drives/ShareImport.h"

namespace Quillmere {

/// Where the items of a share will lie on this computer, by their index: under safe names that don't clash, with room
/// for the files beside those that are being downloaded. Always the same for the same list, unless an earlier version
/// has named the files. Throws when the list makes no sense, or the import's progress doesn't fit it.
std::vector<QString> PlanShare(const ShareDrive& drive, const ShareImport& import, const ShareJob& job);

/// Throws in the same cases, but doesn't look for the import's folder, whose disk may not answer.
void CheckShare(const ShareDrive& drive, const ShareImport& import, const ShareJob& job);

}
