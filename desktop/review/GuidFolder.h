#pragma once

#include <QString>

namespace Quillmere {

/// A folder in the temporary folder for this user alone, "<prefix>-<guid>". It goes with this object: no later run
/// would find it, to remove it.
class GuidFolder
{
public:
    explicit GuidFolder(const QString& prefix);
    ~GuidFolder();
    GuidFolder(const GuidFolder&) = delete;

    const QString Path;
};

}
