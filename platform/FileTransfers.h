#pragma once

#include <QString>

#include <algorithm>
#include <atomic>
#include <stop_token>
#include <vector>

namespace Quillmere {

/// A file or folder on its way to a path that should be free.
struct LocalTransfer
{
    QString Source;
    QString Target;
    bool Move = false;
};

/// How far long work on files has come. It can be read at any time, to be shown.
struct FileProgress
{
    std::atomic<int> Arrived = 0;           // items, in their order, that lie under their new names
    std::atomic<int> Done = 0;              // items that can be relied on; those that move have left their old places
    std::atomic<bool> IsFlushing = false;   // nothing more comes: the disk writes what is there
    std::atomic<bool> IsLeftBehind = false; // set by a caller that no longer waits for the end: nothing is deleted then

    // The work that is done, and all that there is, in no unit: a file counts for more than its bytes.
    std::atomic<qint64> Work = 0;
    std::atomic<qint64> AllWork = 0; // grows at first

    /// The part of the work that is done, from 0 to 1.
    double Share() const { return std::min(1.0, double(Work) / double(std::max<qint64>(AllWork, 1))); }
};

/// Copies and moves the items into one folder, one after the other, and never replaces anything: a taken target is
/// `ErrorKind::AlreadyExists`. An item gets its name when it is whole; until then it grows beside it, under one that
/// ends with ".part". A failure or stop removes what is half, keeps what has arrived, and leaves out the rest.
///
/// What is copied to another disk than the program's own can be relied on when that disk has written it. Only then is
/// the source of a move deleted, as far as it is still as it was copied. The rest stays, which is an error.
void TransferFiles(const std::vector<LocalTransfer>& items, FileProgress& progress, const std::stop_token& stop);

}
