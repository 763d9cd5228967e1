#pragma once

#include "platform/FileTransfers.h"

#include <QStringList>

namespace Quillmere {

class LocalLibraryStore;

/// What to do with an item whose name is taken at its new place.
enum class LocalConflictChoice { Fail, KeepBoth, Skip };

struct LocalTransferPlan
{
    std::vector<LocalTransfer> Items;
    QStringList LeftOut; // was to be pasted, too, but stays where it is
};

/// Work on many of the user's files at once. For workers; failures carry messages for the user.
namespace LocalFileTransfers {

/// Plans how the paths, as the clipboard gives them, are pasted into the folder. `LocalLibraryStore::Transfer` does it.
/// For `Fail` a taken name is `ErrorKind::AlreadyExists`: ask the user, and plan again.
LocalTransferPlan Plan(const LocalLibraryStore& store, const QStringList& paths, const QString& folder, bool move,
                       LocalConflictChoice choice);

/// What is still to be moved after so many items have arrived.
QStringList StillToMove(const LocalTransferPlan& plan, int arrived);

/// Puts the paths into the trash; `progress.Done` counts them. What is noted about them stays, for when they come back.
void Recycle(const LocalLibraryStore& store, const QStringList& paths, FileProgress& progress,
             const std::stop_token& stop);

}
}
