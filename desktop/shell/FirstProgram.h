#pragma once

#include "platform/FileLock.h"

#include <optional>

namespace Quillmere {

/// Several programs can run for the same user. What would go wrong if two worked on it — imports of share links,
/// transfers between the drives, submissions — belongs to the first of them until that one ends.
class FirstProgram
{
public:
    /// `dataFolder` is what the programs share.
    explicit FirstProgram(const QString& dataFolder) : m_file(dataFolder + "/first-program.lock") {}

    /// Also as soon as the one that was the first has ended.
    bool IsThis();

private:
    const QString m_file;
    std::optional<FileLock> m_lock;
};

}
