#pragma once

#include "platform/FileLock.h"

#include <functional>
#include <optional>

namespace Quillmere {

/// Several programs can run for the same user. What would go wrong if two worked on it — imports of share links,
/// transfers between the drives, submissions — belongs to the first of them until that one ends.
class FirstProgram
{
public:
    /// `dataFolder` is what the programs share. `takeOver` is called when this one follows another, which may have
    /// changed that.
    explicit FirstProgram(const QString& dataFolder, std::function<void()> takeOver = {})
        : m_file(dataFolder + "/first-program.lock"), m_takeOver(std::move(takeOver))
    {
    }

    /// Whether this program is the first. When the one before has ended, this call takes over from it.
    bool IsThis();

private:
    const QString m_file;
    const std::function<void()> m_takeOver;
    bool m_isNext = false; // there is another
    std::optional<FileLock> m_lock;
};

}
