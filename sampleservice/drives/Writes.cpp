#include "sampleservice/drives/Writes.h"

#include "base/Text.h"

namespace Quillmere::Sample {

namespace {

QString TaskId(const Drive& drive, const QString& requestId)
{
    static const QUuid tasks("0c5f2c07-52f4-4f0c-8a5b-5ff0a1d3c9a4");
    return GuidText(QUuid::createUuidV5(tasks, drive.Key() + "/" + requestId));
}

constexpr qsizetype LongestName = 255;

void CheckName(const QString& name)
{
    if (IsBlank(name) || name == "." || name == ".." || name.contains('/') || name.contains('\\') ||
        HasControlCharacter(name) || name.size() > LongestName)
        throw Refusal{422, "INVALID_ARGUMENT", "名称无效"};
}

}

DriveTask& WriteOnce(Call& call, const Drive& drive, const QString& kind, const QString& requestId,
                     const QByteArray& request, const PerformWrite& perform)
{
    if (requestId.isEmpty())
        throw Refusal{422, "INVALID_ARGUMENT", "缺少请求编号"};
    const QString text = QString::fromUtf8(request);
    if (DriveTask* known = FindTaskByRequest(call, drive, requestId))
        return known->Request == text ? *known : throw Refusal{409, "REQUEST_MISMATCH", "请求编号已用于其他操作"};
    const QString id = TaskId(drive, requestId);
    DriveTask& task = call.Memory().Tasks[drive.Key() + "/" + id];
    task = {.Id = id, .Kind = kind, .Request = text, .StartedAt = call.Now};
    perform(task);
    return task;
}

DriveTask* FindTask(Call& call, const Drive& drive, const QString& id)
{
    const QString key = drive.Key() + "/" + id;
    return call.Memory().Tasks.Find(key) ? &call.Memory().Tasks[key] : nullptr;
}

DriveTask* FindTaskByRequest(Call& call, const Drive& drive, const QString& requestId)
{
    return FindTask(call, drive, TaskId(drive, requestId));
}

void MakeFolder(Drive& drive, const QUuid& parent, const QString& name, const DateTime& now, DriveTask& task)
{
    Place(drive, {.Id = QUuid::createUuid(), .Folder = parent, .Name = name, .IsDirectory = true, .ModifiedAt = now},
          task);
}

void Place(Drive& drive, const DriveFile& file, DriveTask& task)
{
    CheckName(file.Name);
    const DriveFile* other = drive.Find(file.Folder, file.Name);
    if (other && other->Id != file.Id) {
        task.Status = "rejected";
        return;
    }
    drive.Put(file);
    task.DocumentId = GuidText(file.Id);
}

void AddUpload(Drive& drive, const QUuid& parent, const QString& name, qint64 size, const QString& content,
               const DateTime& now, DriveTask& task)
{
    task.Status = "completed";
    Place(drive,
          {.Id = QUuid::createUuid(),
           .Folder = parent,
           .Name = name,
           .SizeBytes = size,
           .ModifiedAt = now,
           .Content = content},
          task);
}

}
