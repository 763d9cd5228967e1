#pragma once

#include <QString>

#include <functional>

namespace Quillmere {

class Exception;

/// Whether the drive may have the file all the same, when its upload fails.
enum class Arrival { Impossible, UnlessRefused, Possible };

/// A local file to send into a folder of one of the user's drives.
struct FileUpload
{
    QString Path;
    QString ParentId = "root"; // or a GUID
    QString Name = "";         // in the drive; without one, the file keeps its own
    /// The same when an upload is repeated, so that the drive has the file once. Without one, the upload is a new one.
    QString RequestId = "";
    QString CouponOperationId = {}; // the reservation that pays for a transfer, as the next
    QString CouponItemId = {};

    // Called on the upload's thread.
    std::function<void(qint64)> Progress = {};      // how many bytes have arrived, after each part
    std::function<void(const QString&)> Stage = {}; // what happens next, in Chinese
    std::function<void(Arrival)> Expect = {};       // what a failure means from now on
};

/// The same with everything that can be left out.
FileUpload WithDefaults(FileUpload upload);

/// Whether a drive has refused a write for good, for example because the name is taken. Who tries again makes another
/// request.
bool IsRejected(const Exception& failure);

}
