#include "core/pipelines/submissions/SubmissionQueue.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionCache.h"
#include "tests/core/pipelines/submissions/SubmissionSample.h"

#include <QDir>

#include <random>

namespace Quillmere {

namespace {

using namespace std::chrono_literals;

class SubmissionQueueTest : public SubmissionSample
{
public:
    std::unique_ptr<SubmissionQueue> Open()
    {
        return std::make_unique<SubmissionQueue>("u", Folder, Disk.path(), [this] { Changed(); }, Time);
    }

    std::optional<ErrorKind> Run(SubmissionQueue& queue, std::stop_token stop = {})
    {
        return Failure([&] { queue.Run(Library, {.Session = Session, .RightsConfirmed = true}, stop); });
    }

    /// Ends with what the only item shows.
    void AddOne(SubmissionQueue& queue) const
    {
        queue.Add({Write("a.txt", "a")});
        ASSERT_EQ(queue.Items().size(), 1u);
    }

    const QString Folder = Disk.filePath("Submissions");
    const QString File =
        Folder + "/" + QString::fromLatin1(Digest::Of(Digest::Sha256, QByteArray("u")).toHex()) + ".json";
    std::function<void()> Changed = [] {};
};

QString StateOf(const SubmissionQueue& queue, size_t item = 0)
{
    return queue.Items()[item].State;
}

}

TEST_F(SubmissionQueueTest, IsOnDiskAsOthersReadIt)
{
    const QByteArray json =
        R"([{"Id":"3f2504e0-4f89-41d3-9a0c-0305e82c3301","BatchId":"3f2504e0-4f89-41d3-9a0c-0305e82c3302",)"
        R"("Path":"/c/a.pdf","Size":1,"LastWriteUtc":"0001-01-01T00:00:00","State":"done","Message":"m","Uploaded":1,)"
        R"("Source":"","RightsConfirmed":true,"SubmissionId":null,"DocumentId":null,"ServerStatus":"moved",)"
        R"("ServerUpdatedAt":"2026-01-02T03:04:05.5+08:00","Title":"a","DocumentNo":null,"CloudSource":{)"
        R"("Id":"3f2504e0-4f89-41d3-9a0c-0305e82c3303","VersionId":"3f2504e0-4f89-41d3-9a0c-0305e82c3304",)"
        R"("Name":"a.pdf","IsDirectory":false,"SizeBytes":1,"ModifiedAt":"2026-01-02T03:04:05+00:00",)"
        R"("Provider":"quark","Kind":"PDF \u6587\u4EF6"},"PdfPrecheck":{"SizeBytes":1,"Sha256":"s",)"
        R"("FilenameNumber":null},"DisplayName":"a.pdf"}])";
    MakeFolder(Folder);
    ReplaceFile(File, json);
    const auto queue = Open();
    queue->RemoveFinished();
    EXPECT_EQ(ReadFile(File), "[]");
    EXPECT_EQ(
        WriteJson(*ReadJson<Quillmere::List<SubmissionQueueItem>>(json, JsonNames::AsDeclared), JsonNames::AsDeclared),
        json);
}

TEST_F(SubmissionQueueTest, TakesUpWhatAnEarlierProgramHasLeft)
{
    MakeFolder(Folder);
    ReplaceFile(File, R"([{"Path":"/a"},{"State":"running","CloudSource":{"Name":"b"}},)"
                      R"({"State":"done","SubmissionId":"3f2504e0-4f89-41d3-9a0c-0305e82c3301"})" +
                          QByteArray(R"(,{"state":"x"})").repeated(150) + "]");
    const auto items = Open()->Items();
    ASSERT_EQ(items.size(), 100u);
    EXPECT_EQ(items[0].Message, "等待提交");
    EXPECT_EQ(items[1].State, "paused");
    EXPECT_EQ(items[1].Message, "上次上传中断，点击继续后核对并恢复");
    EXPECT_EQ(items[1].CloudSource->Provider, "baidu");
    EXPECT_EQ(items[2].Message, "已提交");
    EXPECT_EQ(items[3].State, "queued");
}

TEST_F(SubmissionQueueTest, NeverWritesOverAListThatItCannotRead)
{
    MakeFolder(Folder);
    for (const QString& name : {"1", "2"}) {
        ReplaceFile(File, "{" + name.toUtf8());
        AddOne(*Open());
        EXPECT_EQ(ReadFile(File + ".damaged" + name), "{" + name.toUtf8());
        EXPECT_EQ(Open()->Items().size(), 1u);
    }
    QFile::remove(File);
    MakeFolder(File + "/inner"); // can't be read, nor written over
    const auto queue = Open();
    AddOne(*queue);
    EXPECT_TRUE(queue->PersistenceFailed());
    EXPECT_EQ(Run(*queue), ErrorKind::Io);
    EXPECT_EQ(StateOf(*queue), "queued");
    EXPECT_FALSE(queue->IsRunning());
}

TEST_F(SubmissionQueueTest, AddsWhatCanBeSubmitted)
{
    const auto queue = Open();
    const QString file = Write("a.txt", "a");
    QFile::link(file, Disk.filePath("link.txt"));
    EXPECT_EQ(queue->Add({file, Disk.path() + "/./a.txt", Write("b.exe", "b"), Write("c.txt", ""), "/missing.txt",
                          Disk.filePath("link.txt"), Write("A.txt", "A")}),
              "已添加 2 个文件；5 个重复、格式不支持、超限或不可用文件未添加");
    const CloudFile drive{.Id = QUuid::createUuid(), .Name = "d.pdf", .SizeBytes = 1, .Provider = "quark"};
    EXPECT_EQ(queue->AddCloud({drive}), "已添加 1 个网盘文件");
    EXPECT_EQ(queue->AddCloud({drive, {.Name = "e"}}),
              "已添加 0 个网盘文件；2 个文件夹、重复、超限或不支持的项目未添加");
    const SubmissionQueueItem item = queue->Items()[2];
    EXPECT_EQ(item.Path, Disk.path() + "/.Tarvane投稿缓存/" + QFileInfo(File).completeBaseName() + "/quark-" +
                             drive.Id.toString(QUuid::Id128) + "/d.pdf");
    EXPECT_EQ(item.LastWriteUtc, "0001-01-01T00:00:00");
    EXPECT_TRUE(queue->Items()[0].LastWriteUtc.endsWith('Z'));
    queue->Cancel(item.Id);
    EXPECT_EQ(queue->AddCloud({drive}), "已添加 1 个网盘文件") << "the earlier one is finished";

    QStringList many;
    for (int number = 0; number < 100; number++)
        many.push_back(Write(QString::number(number) + ".txt", "a"));
    EXPECT_TRUE(queue->Add(many).startsWith("已添加 96 个文件；4 个"));
    EXPECT_EQ(Open()->Items(), queue->Items());
}

TEST_F(SubmissionQueueTest, FollowsTheReview)
{
    const auto queue = Open();
    AddOne(*queue);
    EXPECT_EQ(Run(*queue), std::nullopt);
    const SubmissionQueueItem done = queue->Items()[0];
    EXPECT_EQ(done.Message, "已提交，待处理");
    EXPECT_EQ(done.Uploaded, done.Size);

    Time.Time = Time.Time + 10s;
    const auto ids = queue->TrackedSubmissionIds();
    ASSERT_EQ(ids.size(), 1u);
    int changes = 0;
    Changed = [&] { changes++; };
    for (int i = 0; i < 2; i++)
        queue->ApplyServerStatuses(Client.SubmissionStatuses("s", ids, {}).Items);
    EXPECT_EQ(queue->Items()[0].Message, "已发布");
    queue->ApplyServerStatuses(
        {{done.SubmissionId, "rejected", *done.ServerUpdatedAt, ""}, {"?", "moved", Time.Time, ""}});
    EXPECT_EQ(queue->Items()[0].Message, "已发布") << "an old status";
    EXPECT_EQ(changes, 1);
    queue->ApplyServerStatuses({{done.SubmissionId, "duplicate", Time.Time + 1s, ""}});
    EXPECT_EQ(StateOf(*queue), "indexed");
}

TEST_F(SubmissionQueueTest, TriesAgainThreeTimesInAll)
{
    const auto queue = Open();
    AddOne(*queue);
    QStringList messages;
    Changed = [&] {
        const QString message = queue->Items()[0].Message;
        if (message.contains("正在重试") && !messages.contains(message))
            messages.push_back(message);
    };
    const QString unavailable = "上传未完成，请稍后重试；任务记录已保留";
    const QString other = "文件读取或网络处理失败，请检查文件后重试";
    for (const auto& [fault, message] :
         {std::pair(Fault::Kind::Silence, unavailable), {Fault::Kind::Disconnect, other}}) {
        for (int i = 0; i < 3; i++)
            Service->FailNext({.What = fault, .Path = "preflight"});
        messages.clear();
        EXPECT_EQ(Run(*queue), std::nullopt);
        EXPECT_EQ(StateOf(*queue), "failed") << "nobody has cancelled it";
        EXPECT_EQ(queue->Items()[0].Message, message);
        EXPECT_EQ(messages, QStringList({"网络暂不可用，正在重试（1/2）", "网络暂不可用，正在重试（2/2）"}));
    }
    Service->FailNext({.Path = "preflight"});
    EXPECT_EQ(Run(*queue), std::nullopt);
    EXPECT_EQ(StateOf(*queue), "done");
}

/// Both come while the item is on its way.
TEST_F(SubmissionQueueTest, TellsCancellingFromPausing)
{
    const auto queue = Open();
    queue->Add({Write("a.txt", "a"), Write("b.txt", "b")});
    const auto at = [&](const QString& message, const std::function<void()>& action) {
        Changed = [&, message, action] {
            if (queue->Items()[0].Message == message)
                action();
        };
    };
    std::stop_source pause;
    at("正在查重", [&] { pause.request_stop(); });
    const SubmissionOrder first{.Session = Session, .RightsConfirmed = true, .Only = queue->Items()[0].Id};
    EXPECT_EQ(Failure([&] { queue->Run(Library, first, pause.get_token()); }), ErrorKind::Cancelled);
    EXPECT_EQ(queue->Items()[0].Message, "已暂停，可继续恢复");
    EXPECT_EQ(StateOf(*queue, 1), "queued");

    at("正在查重", [&] { queue->Cancel(first.Only.value()); });
    queue->Run(Library, first, {});
    EXPECT_EQ(queue->Items()[0].Message, "已取消上传；服务端已有记录仍保留");
    queue->Run(Library, first, {});
    EXPECT_EQ(StateOf(*queue), "cancelled");
    EXPECT_TRUE(Submissions().empty());
}

TEST_F(SubmissionQueueTest, EndsWhenTheUserMustSignInAgain)
{
    const auto queue = Open();
    const CloudFile files[] = {Upload(BaiduCalls, "a.txt", "a"), Upload(BaiduCalls, "b.txt", "b")};
    queue->AddCloud({files[0], files[1]});
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "prepare", .Status = 401});
    EXPECT_EQ(
        ServiceFixture::Refusal([&] { queue->Run(Library, {.Session = Session, .RightsConfirmed = true}, {}); }).Code,
        "HTTP_401");
    EXPECT_EQ(StateOf(*queue, 0), "paused");
    EXPECT_EQ(StateOf(*queue, 1), "queued");
    EXPECT_TRUE(QFile::exists(queue->Items()[0].Path)) << "the copy serves the next run";
    EXPECT_EQ(Run(*queue), std::nullopt);
    EXPECT_EQ(Submissions().size(), 2u);
}

/// Whatever happens on the way, in the end the list says what the service has.
TEST_F(SubmissionQueueTest, SubmitsAHundredFilesOnce)
{
    auto queue = Open();
    std::vector<CloudFile> driveFiles;
    for (int number = 0; number < 20; number++) {
        const DriveCalls& drive = number % 2 ? QuarkCalls : BaiduCalls;
        const QString name = "网盘" + QString::number(number) + ".txt";
        driveFiles.push_back(Upload(drive, name, name.toUtf8()));
    }
    queue->AddCloud(driveFiles);
    QStringList files;
    for (int number = 0; number < 80; number++)
        files.push_back(Write(QString::number(number) + ".txt", "内容" + QByteArray::number(number)));
    queue->Add(files);
    Write("79.txt", "changed");

    std::mt19937 random(1);
    const auto pick = [&](const auto& from) { return from[random() % std::size(from)]; };
    const char* const paths[] = {"preflight", "me/submissions",  "prepare", "superfile2",
                                 "complete",  "download-ticket", "/file/"};
    const std::optional<qint64> moments[] = {{}, Fault::NoAnswer, 1};
    const Fault::Kind kinds[] = {Fault::Kind::Disconnect, Fault::Kind::Silence};
    int runs = 0;
    const auto isPending = [](const SubmissionQueueItem& item) {
        return item.IsPending() && item.DisplayName() != "79.txt";
    };
    for (; std::ranges::any_of(queue->Items(), isPending) && runs < 50; runs++) {
        for (int i = 0; i < 10 && runs < 8; i++)
            Service->FailNext({.What = pick(kinds), .Path = pick(paths), .After = pick(moments)});
        std::stop_source pause;
        std::atomic<int> left = int(random() % 600);
        Changed = [&] {
            if (--left == 0)
                pause.request_stop();
        };
        Run(*queue, pause.get_token());
        if (runs % 2)
            queue = Open(); // after a restart
    }
    EXPECT_GT(runs, 2);
    while (Failure([&] { Submissions(); })) {
        // Some faults are left.
    }

    std::map<QString, SubmissionRecord> records;
    for (const SubmissionRecord& record : Submissions())
        EXPECT_TRUE(records.emplace(record.Id, record).second);
    EXPECT_EQ(records.size(), 99u);
    for (const SubmissionQueueItem& item : queue->Items()) {
        if (item.DisplayName() == "79.txt") {
            EXPECT_EQ(item.Message, "文件已移动或修改，请取消该项后重新添加");
            continue;
        }
        EXPECT_EQ(item.State, "done") << item.DisplayName().toStdString() << item.Message.toStdString();
        EXPECT_EQ(records[item.SubmissionId].Manifest->Filename, item.DisplayName());
        EXPECT_NE(records[item.SubmissionId].Status, "uploading");
    }
}

}
