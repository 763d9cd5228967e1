#pragma once

#include "tests/core/drives/DriveTest.h"

namespace Quillmere {

/// The user "s" with files on the disk and in a drive, and the library that gets them.
class SubmissionSample : public DriveFixture
{
public:
    explicit SubmissionSample(const DriveCalls& drive = BaiduCalls);

    /// Returns the path.
    QString Write(const QString& name, const QByteArray& content) const;
    /// Puts a file into one of the drives.
    CloudFile Upload(const DriveCalls& drive, const QString& name, const QByteArray& content) const;

    /// What the library has got.
    std::vector<SubmissionRecord> Submissions() const;

    std::atomic<int> SentParts = 0; // of submitted files, since the last look
    const LibraryClient Library;

private:
    HttpClients Connect();
};

}
