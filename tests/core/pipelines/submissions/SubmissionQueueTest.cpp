/*
 * Tests the list of files waiting to be submitted, which is kept on disk and survives a restart.
 * Opening a queue again on the same folder plays the restart; Run then works through the items
 * against the sample service, while the Changed hook lets a test watch the list or step in during
 * the run. The tests cover the file format, adding, review states, network trouble, pausing and
 * cancelling. The last one puts a hundred files through random faults and compares the list with
 * the service's records.
 */
#include "core/pipelines/submissions/SubmissionQueue.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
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
        // Goes through the member at each call, so a test can replace Changed while the queue is
        // open. Each queue opened here reads and writes the same file.
        return std::make_unique<SubmissionQueue>("u", Folder, Disk.path(), [this] { Changed(); }, Time);
    }

    std::optional<ErrorKind> Run(SubmissionQueue& queue, std::stop_token stop = {})
    {
        // Gives the error that ended the run as a whole. No value means that the run came to its
        // end, though single items may have failed.
        return Failure([&] { queue.Run(Library, {.Session = Session, .RightsConfirmed = true}, stop); });
    }

    /// Adds a file, which is the only one afterwards.
    void AddOne(SubmissionQueue& queue) const
    {
        queue.Add({Write("a.txt", "a")});
        ASSERT_EQ(queue.Items().size(), 1u);
    }

    int RunAmidFaults();

    const QString Folder = Disk.filePath("Submissions");
    // The list's file is named by the SHA-256 of the user's id, here "u".
    const QString File =
        Folder + "/" + QString::fromLatin1(Digest::Of(Digest::Sha256, QByteArray("u")).toHex()) + ".json";
    // Starts with a function that does nothing, because calling an empty std::function throws.
    std::function<void()> Changed = [] {};
};

/// Runs the queue, with a restart each time, until all but one of its items are finished. Returns how often. At first
/// connections break, answers get lost, servers hang and the user pauses.
int SubmissionQueueTest::RunAmidFaults()
{
    // The fixed seed gives the same sequence of choices each time.
    std::mt19937 random(1);
    const auto pick = [&](const auto& from) { return from[random() % std::size(from)]; };
    const char* const paths[] = {"preflight", "me/submissions",  "prepare", "superfile2",
                                 "complete",  "download-ticket", "/file/"};
    const std::optional<qint64> moments[] = {{}, Fault::NoAnswer, 1};
    const Fault::Kind kinds[] = {Fault::Kind::Disconnect, Fault::Kind::Silence};
    for (int runs = 0; runs < 50; runs++) {
        const auto queue = Open();
        // One item may stay unfinished, because the test changes a file after adding it. The first
        // run takes place in any case.
        if (std::ranges::count_if(queue->Items(), &SubmissionQueueItem::IsPending) < 2 && runs > 0)
            return runs;
        // Only the first eight runs add faults, 80 at most, so the later ones can use up the rest
        // and finish.
        for (int i = 0; i < 10 && runs < 8; i++)
            Service->FailNext({.What = pick(kinds), .Path = pick(paths), .After = pick(moments)});
        std::stop_source pause;
        // Pauses the run at a random notification. If the number is 0, the count goes below zero
        // at once and this run isn't paused.
        std::atomic<int> left = int(random() % 600);
        Changed = [&] {
            if (--left == 0)
                pause.request_stop();
        };
        Run(*queue, pause.get_token());
        // The hook refers to pause and left, which are destroyed before the queue. A late
        // notification must not reach them.
        Changed = [] {};
    }
    // Not finished after 50 runs; the caller expects more than 2 and fails.
    return 0;
}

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
    // Only a finished item is removed, so the empty list on disk shows that "done" was read, even
    // beside a server status that isn't known.
    queue->RemoveFinished();
    EXPECT_EQ(ReadFile(File), "[]");
    // Reading and writing must give back the same bytes, including the order of fields, the nulls,
    // the time offsets and the escaped characters.
    EXPECT_EQ(
        WriteJson(*ReadJson<Quillmere::List<SubmissionQueueItem>>(json, JsonNames::AsDeclared), JsonNames::AsDeclared),
        json);
}

TEST_F(SubmissionQueueTest, TakesUpWhatAnEarlierProgramHasLeft)
{
    MakeFolder(Folder);
    // Makes 3 + 150 = 153 entries, of which the first 100 are kept. Most fields are absent and
    // must get usable values.
    ReplaceFile(File, R"([{"Path":"/a"},{"State":"running","CloudSource":{"Name":"b"}},)"
                      R"({"State":"done","SubmissionId":"3f2504e0-4f89-41d3-9a0c-0305e82c3301"})" +
                          QByteArray(R"(,{"state":"x"})").repeated(150) + "]");
    const auto items = Open()->Items();
    ASSERT_EQ(items.size(), 100u);
    EXPECT_EQ(items[0].Message, "等待提交");
    // An item can't be running when the list has just been opened, so it waits for the user to go
    // on.
    EXPECT_EQ(items[1].State, "paused");
    EXPECT_EQ(items[1].Message, "上次上传中断，点击继续后核对并恢复");
    // An entry that names no provider counts as one from this drive.
    EXPECT_EQ(items[1].CloudSource->Provider, "baidu");
    EXPECT_EQ(items[2].Message, "已提交");
    EXPECT_EQ(items[3].State, "queued");
}

TEST_F(SubmissionQueueTest, NeverWritesOverAListThatItCannotRead)
{
    MakeFolder(Folder);
    // The second round finds the name ".damaged1" taken and must choose the next number, so the
    // first damaged list is kept as well.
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
    // The state can't be recorded, so the run ends before it touches the item, which stays queued.
    EXPECT_EQ(Run(*queue), ErrorKind::Io);
    EXPECT_EQ(StateOf(*queue), "queued");
    EXPECT_FALSE(queue->IsRunning());
}

TEST_F(SubmissionQueueTest, AddsWhatCanBeSubmitted)
{
    const auto queue = Open();
    const QString file = Write("a.txt", "a");
    QFile::link(file, Disk.filePath("link.txt"));
    // Of seven paths two are taken: "a.txt" and "A.txt", which differ in case. The others are the
    // same file spelled differently, a wrong type, an empty file, a missing one and a link.
    EXPECT_EQ(queue->Add({file, Disk.path() + "/./a.txt", Write("b.exe", "b"), Write("c.txt", ""), "/missing.txt",
                          Disk.filePath("link.txt"), Write("A.txt", "A")}),
              "已添加 2 个文件；5 个重复、格式不支持、超限或不可用文件未添加");
    const CloudFile drive{.Id = QUuid::createUuid(), .Name = "d.pdf", .SizeBytes = 1, .Provider = "quark"};
    EXPECT_EQ(queue->AddCloud({drive}), "已添加 1 个网盘文件");
    EXPECT_EQ(queue->AddCloud({drive, {.Name = "e"}}),
              "已添加 0 个网盘文件；2 个文件夹、重复、超限或不支持的项目未添加");
    const SubmissionQueueItem item = queue->Items()[2];
    // The copy's place is made up of the cache, the user's digest, the drive with the file's id,
    // and the name. Files of the same name thus don't collide.
    EXPECT_EQ(item.Path, Disk.path() + "/.Tarvane投稿缓存/" + QFileInfo(File).completeBaseName() + "/quark-" +
                             drive.Id.toString(QUuid::Id128) + "/d.pdf");
    // A drive file has no local time of change yet, so the field holds the zero date.
    EXPECT_EQ(item.LastWriteUtc, "0001-01-01T00:00:00");
    EXPECT_TRUE(queue->Items()[0].LastWriteUtc.endsWith('Z'));
    queue->Cancel(item.Id);
    EXPECT_EQ(queue->AddCloud({drive}), "已添加 1 个网盘文件") << "the earlier one is finished";

    // Unlike the drive file above, a local file can't be added again while its cancelled item is
    // still in the list.
    queue->Cancel(queue->Items()[0].Id);
    EXPECT_TRUE(queue->Add({file}).endsWith("。“a.txt”已在队列中，请先清理已完成，再重新添加。"));

    QStringList many;
    for (int number = 0; number < 100; number++)
        many.push_back(Write(QString::number(number) + ".txt", "a"));
    // The list holds 100 items. Two local and two drive items are in it already, the cancelled
    // ones included, which leaves room for 96.
    EXPECT_TRUE(queue->Add(many).startsWith("已添加 96 个文件；4 个"));
    EXPECT_TRUE(queue->Add({Write("more.txt", "a")}).endsWith("。队列已满，请先清理已完成。"));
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

    // Lets time pass, so that the statuses asked for next can be later than the one from the
    // submission.
    Time.Time = Time.Time + 10s;
    const auto ids = queue->TrackedSubmissionIds();
    ASSERT_EQ(ids.size(), 1u);
    int changes = 0;
    Changed = [&] { changes++; };
    // Applies the same answer twice; the second time there is nothing new and no notification.
    for (int i = 0; i < 2; i++)
        queue->ApplyServerStatuses(Client.SubmissionStatuses("s", ids, {}).Items);
    EXPECT_EQ(queue->Items()[0].Message, "已发布");
    // The first status has the time of the submission itself and so is older than the one in the
    // list. The second belongs to no item.
    queue->ApplyServerStatuses(
        {{done.SubmissionId, "rejected", *done.ServerUpdatedAt, ""}, {"?", "moved", Time.Time, ""}});
    EXPECT_EQ(queue->Items()[0].Message, "已发布") << "an old status";
    EXPECT_EQ(changes, 1);
    // A later status does count, and a duplicate ends as "indexed" because the library has the
    // content.
    queue->ApplyServerStatuses({{done.SubmissionId, "duplicate", Time.Time + 1s, ""}});
    EXPECT_EQ(StateOf(*queue), "indexed");
}

TEST_F(SubmissionQueueTest, WaitsForTheNetworkButNotForEver)
{
    const auto queue = Open();
    AddOne(*queue);
    bool isTold = false;
    // Remembers the message, since a later one replaces it before the run ends.
    Changed = [&] { isTold |= queue->Items()[0].Message == "网络暂不可用，正在重试…"; };
    for (int i = 0; i < 2; i++) {
        Service->FailNext({.Path = "preflight"});
        Service->FailNext({.What = Fault::Kind::Silence, .Path = "superfile2"});
    }
    EXPECT_EQ(Run(*queue), std::nullopt);
    EXPECT_TRUE(isTold);
    EXPECT_EQ(StateOf(*queue), "done");

    queue->Add({Write("b.txt", "b")});
    // More faults than the queue will put up with, so it has to give up at some point.
    for (int i = 0; i < 50; i++)
        Service->FailNext({.Path = "preflight"});
    const DateTime start = Time.Time;
    // The lost network is the failure of the item and not of the run, which therefore reports no
    // error.
    EXPECT_EQ(Run(*queue), std::nullopt);
    EXPECT_EQ(StateOf(*queue, 1), "failed") << "nobody has cancelled it";
    // Measured on the test's clock, which moves on by at least ten minutes while the queue keeps
    // trying.
    EXPECT_GE(Time.Time - start, 10min);
}

TEST_F(SubmissionQueueTest, TakesDriveFilesAlongToAnotherCache)
{
    auto queue = Open();
    queue->AddCloud({Upload(QuarkCalls, "a.txt", "a")});
    const QString before = queue->Items()[0].Path;
    // Plays a copy that an earlier run has left in the old cache.
    MakeFolderOf(before);
    ReplaceFile(before, "a");
    // Opens the same list with another cache folder. The new queue is built before the old one is
    // destroyed, so both exist for a moment. The item's path and its copy must move to the new
    // place.
    queue = std::make_unique<SubmissionQueue>("u", Folder, Disk.filePath("new"), [] {}, Time);
    EXPECT_FALSE(QFile::exists(before));
    EXPECT_TRUE(queue->Items()[0].Path.startsWith(Disk.filePath("new/")));
    EXPECT_EQ(Run(*queue), std::nullopt);
    EXPECT_EQ(StateOf(*queue), "done");
}

/// Both come while the item is on its way.
TEST_F(SubmissionQueueTest, TellsCancellingFromPausing)
{
    const auto queue = Open();
    queue->Add({Write("a.txt", "a"), Write("b.txt", "b")});
    const auto at = [&](const QString& message, const std::function<void()>& action) {
        // Copies message and action, because the parameters are gone when the hook runs. The
        // action calls into the queue during a notification, so the queue must not hold a lock
        // then that these calls need.
        Changed = [&, message, action] {
            if (queue->Items()[0].Message == message)
                action();
        };
    };
    std::stop_source pause;
    at("正在查重", [&] { pause.request_stop(); });
    // Only limits the run to the first item; the second must stay queued.
    const SubmissionOrder first{.Session = Session, .RightsConfirmed = true, .Only = queue->Items()[0].Id};
    // A pause ends the whole run with Cancelled and leaves the item ready to go on. Cancelling the
    // item, further down, lets the run end normally.
    EXPECT_EQ(Failure([&] { queue->Run(Library, first, pause.get_token()); }), ErrorKind::Cancelled);
    EXPECT_EQ(queue->Items()[0].Message, "已暂停，可继续恢复");
    EXPECT_EQ(StateOf(*queue, 1), "queued");

    at("正在查重", [&] { queue->Cancel(first.Only.value()); });
    queue->Run(Library, first, {});
    EXPECT_EQ(queue->Items()[0].Message, "已取消上传；服务端已有记录仍保留");
    // One more run must not bring the cancelled item back.
    queue->Run(Library, first, {});
    EXPECT_EQ(StateOf(*queue), "cancelled");
    EXPECT_TRUE(Submissions().empty());
}

TEST_F(SubmissionQueueTest, EndsWhenTheUserMustSignInAgain)
{
    const auto queue = Open();
    const CloudFile files[] = {Upload(BaiduCalls, "a.txt", "a"), Upload(BaiduCalls, "b.txt", "b")};
    queue->AddCloud({files[0], files[1]});
    // By the time of "prepare" the drive file has been downloaded, so there is a copy to keep.
    Service->FailNext({.What = Fault::Kind::Reply, .Path = "prepare", .Status = 401});
    // No other item could succeed without a valid session, so the refusal ends the run: the
    // current item is paused instead of failed, and the next isn't begun.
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
    // The content of each drive file is its own name, which lets the digest be computed below
    // without a local copy.
    std::vector<CloudFile> driveFiles;
    for (int number = 0; number < 12; number++) {
        const QString name = "网盘" + QString::number(number) + ".txt";
        driveFiles.push_back(Upload(number % 2 ? QuarkCalls : BaiduCalls, name, name.toUtf8()));
    }
    QStringList files;
    // Takes the library's documents 21 to 44 and 46 to 69, leaving out 45. As the library has them
    // all, these 48 items must end as "indexed".
    for (int number = 0; number < 48; number++)
        files.push_back(Write(QString::number(number) + ".pdf", Known(size_t(number) + (number < 24 ? 21 : 22))));
    for (int number = 0; number < 40; number++) // in pairs with the same content
        files.push_back(Write(QString::number(number) + ".txt", "内容" + QByteArray::number(number / 2)));
    const auto queue = Open();
    queue->AddCloud(driveFiles);
    queue->Add(files);
    // The last file is no longer what was added and must fail. Its twin, 38.txt, still has the old
    // content, so the service gets all 20 contents of the pairs.
    ReplaceFile(files.back(), "changed");
    EXPECT_GT(RunAmidFaults(), 2);
    while (Failure([&] { Submissions(); })) {
        // Some faults are left.
    }

    std::map<QString, QString> submitted; // digests by id
    std::set<QString> contents;
    for (const SubmissionRecord& record : Submissions()) {
        submitted[record.Id] = record.Manifest->Sha256;
        // Inserting fails if the digest is there already, so this finds content that was submitted
        // twice.
        EXPECT_TRUE(contents.insert(record.Manifest->Sha256).second) << "twice";
        EXPECT_NE(record.Status, "uploading");
    }
    // 12 drive files and 20 contents from the 40 text files; the 48 known documents leave no
    // record.
    EXPECT_EQ(submitted.size(), 12u + 20);
    std::map<QString, int> states;
    for (const SubmissionQueueItem& item : Open()->Items()) {
        states[item.State]++;
        const QByteArray content = item.CloudSource ? item.DisplayName().toUtf8() : ReadFile(item.Path);
        // Both files of a pair may name the same record, so what is compared is the content behind
        // the id.
        if (item.State == "done")
            EXPECT_EQ(submitted[item.SubmissionId].toLatin1(), Digest::Of(Digest::Sha256, content).toHex());
        if (item.State == "failed")
            EXPECT_EQ(item.Message, "文件已移动或修改，请取消该项后重新添加");
    }
    // 12 drive files and 39 of the 40 text files are done, the changed one has failed and 48 are
    // known: 100 in all.
    EXPECT_EQ(states, (std::map<QString, int>{{"done", 51}, {"failed", 1}, {"indexed", 48}}));
}

}
