/*
 * Submits local files to a sample service and checks the whole way: validation, the search for
 * duplicates, the upload in blocks and the confirmation. Faults set with FailNext break off single
 * requests, and SentParts tells how many blocks went out, which shows whether a second attempt
 * goes on or starts anew. FakePrepare replaces one answer of the service to test the upload's
 * destination. The last test covers the turns that keep work under the same key apart.
 */
#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/pipelines/submissions/SubmissionCache.h"
#include "core/pipelines/submissions/SubmittedFile.h"
#include "sampleservice/Sealing.h"
#include "tests/core/pipelines/submissions/SubmissionSample.h"

#include <QDir>

#include <thread>

namespace Quillmere {

namespace {

constexpr qint64 Block = SentFile::BlockSize;

class DocumentSubmissionsTest : public SubmissionSample
{
public:
    SubmissionRecord Submit(const SubmittedFile& file) const { return Library.SubmitFile(Session, file, {}); }

    QString RefusalOf(const SubmittedFile& file) const
    {
        return Refusal([&] { Submit(file); });
    }
    template <class Action>
    static QString Refusal(Action action)
    {
        // Hides the fixture's function of the same name and keeps just the code. A test that needs
        // more of the refusal, such as the document's id, has to call ServiceFixture::Refusal by
        // its full name.
        return ServiceFixture::Refusal(action).Code;
    }

    /// A file of two blocks.
    SubmittedFile LargeFile(const QString& seed = "标准") const
    {
        // Dividing rounds down and one is added, so the content is longer than Block by at least
        // one byte and at most one seed. Different seeds give different contents, which the
        // service takes for different documents.
        const QByteArray content = seed.toUtf8().repeated(int(Block / seed.toUtf8().size() + 1));
        return {.Path = Write(seed + ".txt", content), .RightsConfirmed = true};
    }
};

/// A service that answers "prepare" with what the test has sealed.
class FakePrepare : public HttpClient
{
public:
    FakePrepare(std::shared_ptr<HttpClient> service, std::function<SubmissionDescriptor(const QString& id)> describe)
        : m_service(std::move(service)), m_describe(std::move(describe))
    {
    }

    std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
    {
        if (!request.Url.endsWith("/prepare"))
            return m_service->Send(request, stop);
        // The id is the last part but one of the address, as in ".../<id>/prepare".
        const QString id = QString::fromLatin1(request.Url).section('/', -2, -2);
        // The client sends a public key with the request. The descriptor is sealed for that key
        // and that id, so the client can open it and goes on to check what is inside.
        const QString key = ReadJson<SubmissionPrepare>(request.Body)->PublicKey;
        const SubmissionTicket ticket{id, Sample::Seal(WriteJson(m_describe(id)), key, id)};
        return FakeHttpClient([&](const HttpRequest&) { return FakeReply{.Body = WriteJson(ticket)}; })
            .Send(request, stop);
    }

    // Leaves the wrapped client alone, which this object shares with others.
    void Dispose() override {}

private:
    const std::shared_ptr<HttpClient> m_service;
    const std::function<SubmissionDescriptor(const QString& id)> m_describe;
};

}

TEST_F(DocumentSubmissionsTest, SubmitsAFileOnce)
{
    SubmittedFile file = LargeFile();
    QStringList stages;
    std::vector<qint64> progress;
    file.Stage = [&](const QString& stage) { stages.push_back(stage); };
    file.Progress = [&](qint64 bytes) { progress.push_back(bytes); };
    const SubmissionRecord record = Submit(file);
    EXPECT_EQ(record.Status, "pending_review");
    EXPECT_EQ(record.Manifest->Filename, "标准.txt");
    // The order counts: looking for duplicates comes before the upload, so a known file costs no
    // traffic.
    EXPECT_EQ(stages, QStringList({"正在校验文件", "正在查重", "正在上传", "正在确认上传"}));
    // Progress is the sum so far, not the size of each part: first one block, then the whole file.
    EXPECT_EQ(progress, std::vector<qint64>({Block, QFileInfo(file.Path).size()}));

    EXPECT_EQ(Submit(file).Id, record.Id);
    // Both parts come from the first call; the second call found the record and sent nothing.
    EXPECT_EQ(SentParts, 2);
    EXPECT_EQ(Submissions().size(), 1u);
}

/// Python has made the keys.
TEST_F(DocumentSubmissionsTest, KeepsItsKeysFromVersionToVersion)
{
    const QUuid batch("3f2504e0-4f89-41d3-9a0c-0305e82c3301");
    SubmissionManifest manifest;
    // The path has no extension, so the type must come from Name. The spaces around Source and
    // Title are there to be trimmed.
    SubmittedFile file{.Path = Write("content", "%PDF-1.7 example"),
                       .Name = "GB／T 50001-2017 示例标准.pdf",
                       .Source = " 自有资料",
                       .RightsConfirmed = true,
                       .BatchId = batch,
                       .Title = "示例标准 ",
                       .ManifestMade = [&](const SubmissionManifest& made) { manifest = made; }};
    Submit(file);
    // Compares text, so the order of the fields counts as well as their values. The file name
    // keeps its full-width slash, while the document number read from it gets a plain one. The
    // content has 16 bytes.
    EXPECT_EQ(WriteJson(manifest, JsonNames::SnakeCase, JsonText::Utf8),
              R"({"client_key":"38a8edbd-fe0b-685b-a06b-5d85aafc9a3c","filename":"GB／T 50001-2017 示例标准.pdf",)"
              R"("title":"示例标准","source":"自有资料","description":"","document_no":"GB/T 50001-2017",)"
              R"("size_bytes":16,"sha256":"7b90830743ea12df73f6631d1437ab6d80f6f972b642bb6dc6bfda3c203fcc0f",)"
              R"("blocks":["ccb6eb5d9472eb7565b50de4a911815e"],"batch_id":"3f2504e0-4f89-41d3-9a0c-0305e82c3301",)"
              R"("rights_confirmed":true,"rights_version":"v1"})");
}

/// Any request may break off, whether its work was done or not.
TEST_F(DocumentSubmissionsTest, GoesOnWithThePartsThatTheServiceLacks)
{
    // Makes a new seed, and so new content, for each of the 5 * 3 = 15 rounds. Otherwise the
    // service would know the file from the round before.
    int number = 0;
    for (const char* path : {"preflight", "me/submissions", "prepare", "superfile2", "complete"}) {
        // The empty value breaks the request off before the service has done its work, the other
        // two afterwards.
        for (const std::optional<qint64> after : {std::optional<qint64>(), std::optional(Fault::NoAnswer), {1}}) {
            SubmittedFile file = LargeFile(QString("资料%1").arg(++number, 3, 10, QChar('0')));
            Service->FailNext({.Path = path, .After = after});
            EXPECT_TRUE(Failure([&] { Submit(file); })) << path;
            // From here on only the parts of the second attempt count.
            SentParts = 0;
            EXPECT_EQ(Submit(file).Status, "pending_review");
            // If the first "superfile2" request was carried out and just its answer got lost, the
            // service has one part and needs one more. After a failed "complete" it has both. In
            // the other cases it has none and needs two.
            const bool hasOne = path == QByteArrayView("superfile2") && after;
            EXPECT_EQ(SentParts, path == QByteArrayView("complete") ? 0 : hasOne ? 1 : 2) << path;
            // One record per file so far: the second attempt went on with the record of the first
            // and made no other.
            EXPECT_EQ(Submissions().size(), size_t(number));
        }
    }
}

TEST_F(DocumentSubmissionsTest, NamesTheDocumentThatHasTheContent)
{
    const DocumentDetail& document = Service->Catalogue().Documents()[3];
    const SubmittedFile known{.Path = Write("已有.pdf", Known(3)), .RightsConfirmed = true};
    // In the first round the service's own preflight knows the content. In the second that answer
    // is replaced by "new", so a later step has to find the document, and the refusal must look
    // the same.
    for (int i = 0; i < 2; i++) {
        const LibraryException refusal = ServiceFixture::Refusal([&] { Submit(known); });
        EXPECT_EQ(refusal.Code, "SUBMISSION_ALREADY_INDEXED");
        EXPECT_EQ(refusal.DocumentId, document.Id);
        // The next time, it comes into the library just after the first question.
        Service->FailNext(
            {.What = Fault::Kind::Reply, .Path = "preflight", .Status = 200, .Json = R"({"decision":"new"})"});
    }
    EXPECT_TRUE(Submissions().empty());
}

TEST_F(ServiceFixture, AsksForSubmissions)
{
    const SubmissionRequests requests(Frame);
    const QUuid id("3f2504e0-4f89-41d3-9a0c-0305e82c3301");
    Answer = {.Body = "{}"};
    // Page 0 is sent as page 1, the space in the status is escaped, and an id given twice is sent
    // twice.
    ExpectRequests({
        {[&] { requests.Submissions("s", 0, "a b", {}); }, "GET /api/v1/me/submissions?page=1&status=a%20b Bearer s"},
        {[&] { requests.SubmissionStatuses("s", {id, id}, {}); },
         "GET /api/v1/me/submissions/statuses?ids=3f2504e0-4f89-41d3-9a0c-0305e82c3301,"
         "3f2504e0-4f89-41d3-9a0c-0305e82c3301 Bearer s"},
        {[&] { requests.CompleteSubmission("s", GuidText(id), {}); },
         "POST /api/v1/me/submissions/3f2504e0-4f89-41d3-9a0c-0305e82c3301/complete Bearer s"},
    });
    // Counts anew, because the calls below must be refused before anything is sent.
    RequestCount = 0;
    EXPECT_EQ(Refusal([&] { requests.CompleteSubmission("s", "a", {}); }).Code, "SUBMISSION_UPLOAD_UNAVAILABLE");
    // No ids at all and 101 ids lie outside of what one request may ask for.
    for (const size_t count : {0, 101})
        EXPECT_EQ(Failure([&] { requests.SubmissionStatuses("s", std::vector(count, id), {}); }), ErrorKind::Argument);
    EXPECT_EQ(RequestCount, 0);
}

TEST_F(DocumentSubmissionsTest, RefusesWhatTheServiceWouldNotTake)
{
    const SubmittedFile valid{.Path = Write("a.txt", "a"), .RightsConfirmed = true};
    const auto refusal = [&](auto change) {
        SubmittedFile file = valid;
        change(file);
        return RefusalOf(file);
    };
    EXPECT_EQ(refusal([](SubmittedFile& file) { file.RightsConfirmed = false; }), "INVALID_SUBMISSION");
    EXPECT_EQ(refusal([](SubmittedFile& file) { file.Title = QString(301, 'a'); }), "INVALID_SUBMISSION");
    EXPECT_EQ(refusal([](SubmittedFile& file) { file.Name = "a.exe"; }), "INVALID_SUBMISSION");
    // The extension is a supported one, but the content "a" is no PDF.
    EXPECT_EQ(refusal([](SubmittedFile& file) { file.Name = "a.pdf"; }), "INVALID_SUBMISSION");
    EXPECT_EQ(refusal([this](SubmittedFile& file) { file.Path = Write("b.txt", ""); }), "INVALID_SUBMISSION_SIZE");
    // Without confirmed rights, a stated source is enough, and a document number of 200 characters
    // is still accepted.
    EXPECT_EQ(refusal([](SubmittedFile& file) {
                  file.RightsConfirmed = false;
                  file.Source = "自有资料";
                  file.DocumentNo = QString(200, '1');
              }),
              "none");
}

TEST_F(DocumentSubmissionsTest, SendsNoFileThatChangesMeanwhile)
{
    SubmittedFile file = LargeFile();
    // Runs after the first part is sent and overwrites one byte in the second block. ReadWrite
    // keeps the rest of the file, so its size stays the same and only the content can give the
    // change away.
    file.Progress = [&](qint64) {
        QFile changed(file.Path);
        ASSERT_TRUE(changed.open(QIODevice::ReadWrite) && changed.seek(Block + 1) && changed.write("x") == 1);
    };
    EXPECT_EQ(RefusalOf(file), "UPLOAD_FILE_CHANGED");
    // The second part is not sent, since its block no longer matches the one in the manifest.
    EXPECT_EQ(SentParts, 1);
}

/// Parts go nowhere else than to the drive's file servers, into the submission's own file.
TEST_F(DocumentSubmissionsTest, ChecksWhereThePartsGo)
{
    using Change = std::function<void(SubmissionDescriptor&)>;
    // Each change spoils one thing in a valid descriptor: the scheme, the server, the port or the
    // form of the address, then the path, the credentials and the list of parts. The file has a
    // single block, so {0} is the only list that makes sense; a repeated, too high, negative or
    // absent index must be refused.
    const Change changes[] = {
        [](auto& upload) { upload.Host = "http://c1.drive-files.example/"; },
        [](auto& upload) { upload.Host = "https://files.elsewhere.test/"; },
        [](auto& upload) { upload.Host.insert(upload.Host.size() - 1, ":8443"); },
        [](auto& upload) { upload.Host += "a"; },
        [](auto& upload) { upload.Host += "?a"; },
        [](auto& upload) { upload.Path = "/apps/Tarvane/" + upload.Path.section('/', -1); },
        [](auto& upload) { upload.Path.replace("v1/", "v1/../v1/"); },
        [](auto& upload) { upload.Path += "x"; },
        [](auto& upload) { upload.AccessToken = ""; },
        [](auto& upload) { upload.UploadId = ""; },
        [](auto& upload) { upload.MissingParts = {0, 0}; },
        [](auto& upload) { upload.MissingParts = {1}; },
        [](auto& upload) { upload.MissingParts = {-1}; },
        [](auto& upload) { upload.MissingParts = {}; },
    };
    // The capital letter checks that the case of a host name doesn't matter.
    const QString host = "https://C1" + Deployment::OfBuild().FileServerSuffixes.front() + "/";
    const QString path = Write("a.txt", "标准");
    const auto refusal = [&](const Change& change) {
        HttpClients http = Service->ConnectAll();
        http.Service = std::make_shared<FakePrepare>(http.Service, [&](const QString& id) {
            SubmissionDescriptor upload{host, "/apps/Tarvane/incoming/v1/" + id + ".txt", "u", "t", {0}};
            change(upload);
            return upload;
        });
        const LibraryClient client(http, Deployment::OfBuild(), Time);
        // Makes the upload itself fail, so a valid descriptor ends in the same code as a spoiled
        // one.
        Service->FailNext({.What = Fault::Kind::Reply, .Path = "superfile2", .Status = 200, .Json = R"({"errno":9})"});
        int parts = 0;
        SubmittedFile file{.Path = path, .RightsConfirmed = true};
        // As the codes are equal, the stage tells the cases apart: it is reached once with a valid
        // descriptor and not at all with a spoiled one.
        file.Stage = [&](const QString& stage) { parts += stage == "正在上传"; };
        EXPECT_EQ(Refusal([&] { client.SubmitFile(Session, file, {}); }), "SUBMISSION_UPLOAD_UNAVAILABLE");
        return parts;
    };
    EXPECT_EQ(refusal([](SubmissionDescriptor&) {}), 1) << "nothing is wrong but the server's answer";
    for (const Change& change : changes)
        EXPECT_EQ(refusal(change), 0) << &change - changes;
}

TEST(Turns, LastUntilTheirEnd)
{
    Turns turns;
    // Keeps the turn for "a" until the reset at the end.
    auto first = turns.Take("a", {});
    // Another key doesn't wait. The result is dropped at once, which ends this turn.
    turns.Take("b", {});
    std::stop_source stop;
    // The stop may come before or during the wait; both must end in Cancelled.
    std::jthread cancels([&] { stop.request_stop(); });
    EXPECT_EQ(Failure([&] { turns.Take("a", stop.get_token()); }), ErrorKind::Cancelled);
    std::atomic<bool> hasEnded = false;
    std::jthread second([&] {
        turns.Take("a", {});
        EXPECT_TRUE(hasEnded);
    });
    // Gives the second thread time to start waiting. If it comes later, the test still holds but
    // shows less.
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    // Must be set before the turn ends, or the second thread could get its turn and still read
    // false. The threads are declared last, so they are joined before the objects they use are
    // gone.
    hasEnded = true;
    first.reset();
}

}
