#pragma once

#include "platform/FileLock.h"

namespace Quillmere {

/// The file that a download makes, and the partial one beside it that it grows in. Only the owner of this object can
/// write there. The partial file survives failures and the end of the program; the next download goes on in it.
class DownloadTarget
{
public:
    /// Makes the folder. A file that exists under that name is an error for the user. `suffix` is the partial file's.
    explicit DownloadTarget(const QString& destination, const QString& suffix = ".part");
    /// Removes an empty partial file, unless it is the complete file.
    ~DownloadTarget();
    DownloadTarget(const DownloadTarget&) = delete;

    /// Makes sure that neither the name nor the disk stands in the way of a file of this size.
    void Reserve(qint64 size);
    /// Gives the complete file its name and returns it.
    QString Finish();

    /// Leaves the complete file under its partial name.
    void Keep() { m_isKept = true; }

    FileLock& Partial() { return m_partial; }

private:
    const QString m_path;
    FileLock m_partial;
    bool m_isKept = false;
};

}
