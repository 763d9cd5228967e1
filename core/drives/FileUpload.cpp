#include "core/drives/FileUpload.h"

#include "base/Text.h"
#include "core/service/LibraryException.h"

#include <QFileInfo>

namespace Quillmere {

FileUpload WithDefaults(FileUpload upload)
{
    if (upload.Name.isEmpty())
        upload.Name = QFileInfo(upload.Path).fileName();
    if (upload.RequestId.isEmpty())
        upload.RequestId = GuidText(QUuid::createUuid());
    if (!upload.Progress)
        upload.Progress = [](qint64) {};
    if (!upload.Stage)
        upload.Stage = [](const QString&) {};
    if (!upload.Expect)
        upload.Expect = [](Arrival) {};
    return upload;
}

bool IsRejected(const Exception& failure)
{
    const auto* refusal = dynamic_cast<const LibraryException*>(&failure);
    return refusal && (refusal->Code == "UPLOAD_REJECTED" || refusal->Code == "QUARK_WRITE_REJECTED");
}

}
