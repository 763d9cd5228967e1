#pragma once

#include "base/Files.h"
#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/baidu/PersonalUploadRecords.h"
#include "core/pipelines/CloudTransferJournal.h"
#include "sampleservice/SampleService.h"
#include "tests/core/QuarkBinding.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// A user who copies the folder "项目" from one of their drives into the other. Both have one from the beginning, so
/// that the copy gets another name. Transfers cost a coupon each, unless some are free. The session is "s".
class TransferSample
{
public:
    /// `provider` is the source's.
    explicit TransferSample(const QString& provider, const std::vector<Sample::SampleFile>& files,
                            const Clock& clock = SystemClock, int freeTransfers = 0);

    /// Makes the transfer's folder with its journal, as the program does before the first run.
    void Begin() const;
    /// One run of a program that knows nothing but that folder. Ends at the first failure, unless it is patient.
    void Run(const LibraryClient& client, Patience patience = Patience(SystemClock, {})) const;

    /// Deletes a file or folder from the Baidu drive.
    void Delete(const CloudFile& file) const;

    /// Agrees to what a transfer costs.
    static std::optional<CouponQuote> Agree(const CouponQuote& quote) { return quote; }

    /// The whole folder is in the target drive, once, and has cost one coupon.
    void ExpectDone() const;
    void ExpectCopied() const;

    CloudFile Find(const QString& provider, const QString& name) const;
    /// The same where the program's windows write to first: in the Baidu drive that is a folder of its own. Nothing
    /// when there is none.
    std::optional<CloudFile> FindSent(const QString& provider, const QString& name) const;
    /// The files' digests by path. Those of folders are empty.
    std::map<QString, QString> Contents(const CloudFile& root) const;

    const QString Provider;
    const std::shared_ptr<SampleService> Service;
    const LibraryClient Client;
    const CurrentSession Session = [] { return "s"; };
    const QTemporaryDir Disk;
    const QString Folder = Disk.filePath("缓存/任务");
};

inline TransferSample::TransferSample(const QString& provider, const std::vector<Sample::SampleFile>& files,
                                      const Clock& clock, int freeTransfers)
    : Provider(provider),
      Service(std::make_shared<SampleService>(
          Deployment::OfBuild(),
          SampleOptions{.Catalogue = {.DocumentCount = 1},
                        .Drives = {.Files = files, .PartSize = 1'000'000, .FreeTransfers = freeTransfers},
                        .Session = "s"},
          clock)),
      Client(Service->ConnectAll(), Deployment::OfBuild(), clock)
{
    BindQuark(Client.Requests(), "s");
}

inline void TransferSample::Begin() const
{
    const CloudFile source = Find(Provider, "项目");
    CloudTransferJournal journal{.Target = "root", .Plan = Client.PlanCloudTransfer(Session, source, {})};
    MakeFolder(Folder);
    journal.Save(Folder);
}

inline void TransferSample::Run(const LibraryClient& client, Patience patience) const
{
    CloudTransferJournal journal = CloudTransferJournal::Load(Folder);
    client.TransferCloud(Session, journal, Folder, {.Confirm = Agree, .Patience = patience}, {});
}

inline void TransferSample::Delete(const CloudFile& file) const
{
    const QString id = GuidText(file.Id);
    Client.ManageBaidu("s", {.RequestId = "delete " + id, .DocumentId = id, .Operation = "delete"}, {});
}

inline void TransferSample::ExpectCopied() const
{
    const QString target = Provider == "baidu" ? "quark" : "baidu";
    EXPECT_EQ(Contents(Find(target, "项目 (1)")), Contents(Find(Provider, "项目")));
    EXPECT_EQ(Find(target, "项目 (2)"), CloudFile());
}

inline void TransferSample::ExpectDone() const
{
    ExpectCopied();
    EXPECT_FALSE(QFile::exists(Folder));
    const CouponAccount wallet = Client.Coupons("s", {});
    EXPECT_EQ(wallet.Balance, 11);
    EXPECT_EQ(wallet.AvailableBalance, 11);
}

inline CloudFile TransferSample::Find(const QString& provider, const QString& name) const
{
    const auto read = ReaderOf(Client.DriveOf(provider), Session, {"", ""}, {});
    for (const CloudFile& file : read("root", 1, "").Items) {
        if (file.Name == name)
            return file;
    }
    return {};
}

inline std::optional<CloudFile> TransferSample::FindSent(const QString& provider, const QString& name) const
{
    const auto read = ReaderOf(Client.DriveOf(provider), Session, {"", ""}, {});
    const QString folder = provider == "quark" ? "root" : Client.PrepareBaiduUploadRoot("s", {});
    for (const CloudFile& file : read(folder, 1, "").Items) {
        if (file.Name == name)
            return file;
    }
    return {};
}

inline std::map<QString, QString> TransferSample::Contents(const CloudFile& root) const
{
    std::map<QString, QString> contents;
    const QString path = Disk.filePath("content");
    std::vector<QString> paths;
    for (const CloudTransferItem& item : Client.PlanCloudTransfer(Session, root, {}).Items) {
        paths.push_back(item.Parent < 0 ? "" : paths[size_t(item.Parent)] + "/" + item.File->Name);
        contents[paths.back()] =
            item.File->IsDirectory
                ? ""
                : Client.DriveOf(item.File->Provider).Download(Session, *item.File, path, "", {}, {});
        QFile::remove(path);
    }
    return contents;
}

}
