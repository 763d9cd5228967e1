#pragma once

#include <QString>

#include <functional>

namespace Quillmere {

class Exception;

/// Whether the drive may have a file or folder although writing it has failed.
enum class Arrival { Impossible, UnlessRefused, Possible };

/// A local file to send into a folder of one of the user's drives.
struct FileUpload
{
    QString Path;
    QString ParentId = "root"; // or a GUID
    QString Name = "";         // in the drive; without one, the file keeps its own
    /// The same when an upload is repeated, so that the drive has the file once. Without one, the upload is a new one.
    QString RequestId = "";
    QString CouponOperationId = {}; // the reservation that pays for a transfer
    QString CouponItemId = {};      // the item's id in the source drive

    // Called on the upload's thread.
    std::function<void(qint64)> Progress = {};      // how many bytes have arrived, after each part
    std::function<void(const QString&)> Stage = {}; // what happens next, in Chinese
    std::function<void(Arrival)> Expect = {};       // what a failure means from now on
};

/// Fills in the name, the request id and the callbacks that the caller has left out.
FileUpload WithDefaults(FileUpload upload);

/// Whether a drive has refused a write for good, for example because the name is taken. Another try needs another
/// request id.
bool IsRejected(const Exception& failure);

}
