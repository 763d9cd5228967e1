#pragma once

#include "core/LibraryClient.h"
#include "core/drives/FolderTree.h"
#include "sampleservice/SampleService.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

namespace Quillmere {

/// What tests ask of both drives in the same words.
struct DriveCalls
{
    const char* Provider;
    /// Returns the status.
    QString (*Rename)(const LibraryClient& client, const CloudFile& file, const QString& name,
                      const QString& requestId);

    friend void PrintTo(const DriveCalls& calls, std::ostream* out) { *out << calls.Provider; }
};

extern const DriveCalls BaiduCalls, QuarkCalls;

/// Somebody's share link, with the code "1111".
inline const QString SharedId = "abcdef12";

/// A drive of the user whose session is "s", on the sample service. Both are bound.
class DriveFixture : public testing::Test
{
public:
    explicit DriveFixture(const DriveCalls& drive);

    /// All that the folder holds, or all below it whose name contains `text`.
    std::vector<CloudFile> List(const QString& folder = "root", const QString& text = "") const;
    /// Fails when there isn't exactly one.
    CloudFile Find(const QString& name, const QString& folder = "root") const;

    NewCloudFolder NewFolder(const QString& name) const { return {.Name = name}; }

    /// The service does what the request asks, but nobody hears of it.
    void LoseAnswer(const QByteArray& path) const { Service->FailNext({.Path = path, .After = Fault::NoAnswer}); }
    void Refuse(const QByteArray& path, int status) const
    {
        Service->FailNext({.What = Fault::Kind::Reply, .Path = path, .Status = status});
    }

    const DriveCalls& Drive;
    TestClock Time;
    const std::shared_ptr<SampleService> Service;
    const LibraryClient Client;
    const CurrentSession Session = [] { return "s"; };
    const QTemporaryDir Disk;
};

/// A `TEST_P` of this fixture, in whatever file, runs once for each drive.
class DriveTest : public DriveFixture, public testing::WithParamInterface<DriveCalls>
{
public:
    DriveTest() : DriveFixture(GetParam()) {}
};

}
