#pragma once

#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// A user who copies the folder "项目" from one of their drives into the other. Both have one from the beginning, so
/// that the copy gets another name. Transfers cost a coupon each. The session is "s".
class TransferSample
{
public:
    /// `provider` is the source's.
    explicit TransferSample(const QString& provider, const std::vector<Sample::SampleFile>& files,
                            const Clock& clock = SystemClock);

    /// Makes the transfer's folder with its journal, as the program does before the first run.
    void Begin() const;
    /// One run of a program that knows nothing but that folder.
    void Run(const LibraryClient& client, std::stop_token stop = {}) const;

    /// To what a transfer costs.
    static std::optional<CouponQuote> Agree(const CouponQuote& quote) { return quote; }

    /// The whole folder is in the target drive, once, and has cost one coupon.
    void ExpectDone() const;

    CloudFile Find(const QString& provider, const QString& name) const;
    /// Digests by path.
    std::map<QString, QString> Contents(const CloudFile& root) const;

    const QString Provider;
    const std::shared_ptr<SampleService> Service;
    const LibraryClient Client;
    const CurrentSession Session = [] { return "s"; };
    const QTemporaryDir Disk;
    const QString Folder = Disk.filePath("缓存/任务");
};

}
