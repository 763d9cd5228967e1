#pragma once

#include "sampleservice/Routes.h"
#include "sampleservice/drives/Drive.h"

namespace Quillmere::Sample {

using PerformWrite = std::function<void(DriveTask& task)>;

/// The task of a write. `perform` runs only for the first request with an id; whoever repeats that one gets the same
/// task, and whoever takes the id for another write is refused. Its task is completed unless it says otherwise.
DriveTask& WriteOnce(Call& call, const Drive& drive, const QString& kind, const QString& requestId,
                     const QByteArray& request, const PerformWrite& perform);

template <class Command>
DriveTask& WriteOnce(Call& call, const Drive& drive, const QString& kind, const Command& command,
                     const PerformWrite& perform)
{
    return WriteOnce(call, drive, kind, command.RequestId, WriteJson(command), perform);
}

/// Null when there is none.
DriveTask* FindTask(Call& call, const Drive& drive, const QString& id);
DriveTask* FindTaskByRequest(Call& call, const Drive& drive, const QString& requestId);

// Each of these rejects the task when the name is taken.

void MakeFolder(Drive& drive, const QUuid& parent, const QString& name, const DateTime& now, DriveTask& task);
/// Puts a file or folder, new or changed, into the folder that it names.
void Place(Drive& drive, const DriveFile& file, DriveTask& task);
/// Completes an upload.
void AddUpload(Drive& drive, const QUuid& parent, const QString& name, qint64 size, const QString& content,
               const DateTime& now, DriveTask& task);

}
