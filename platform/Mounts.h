#pragma once

#include <string>
#include <vector>

namespace Quillmere {

/// A disk, or another tree of files, that is to be found in a folder.
struct Mount
{
    std::string Folder; // as bytes, without a slash at its end
    int Id = 0;         // another one for what is mounted there later
    /// A network drive: other machines change files there unnoticed, and whoever touches it can hang for good.
    bool IsRemote = false;
};

/// All mounts that the programs see. Never touches a disk.
std::vector<Mount> Mounts();

}
