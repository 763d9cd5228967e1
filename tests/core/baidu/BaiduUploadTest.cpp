/*
 * Plays the service's side of a Baidu upload from scripted answers: start names the missing
 * blocks, part-ticket gives the address for a block, superfile2 takes the block and finish closes
 * the task. The constructor scripts an upload that succeeds. Each test then replaces single
 * answers and checks both the resulting code and how far the sequence of calls got.
 */
#include "core/baidu/BaiduUpload.h"
#include "tests/core/drives/ScriptedDrive.h"

namespace Quillmere {

namespace {

const QString Md5 = "9a0364b9e99bb480dd25e1f0284c8555"; // of "content"

class BaiduUploadScript : public ScriptedDrive
{
public:
    BaiduUploadScript()
    {
        // Task and Ticket are built by their own initialisers before this body runs, so they can
        // be used here.
        Answers["start"] = {Json(Task)};
        Answers["part-ticket"] = {Json(Ticket)};
        // The receipt has the sum in upper case and still counts as a match. In a ticket, an
        // upper-case sum is refused.
        Answers["superfile2"] = {Receipt("\"errno\":0,\"md5\":\"" + Md5.toUpper().toLatin1() + "\"")};
        Answers["finish"] = {Json(PersonalUploadTask{.Status = "completed"})};
    }

    static FakeReply Receipt(const QByteArray& members) { return {.Body = "{" + members + "}"}; }

    // Uploads the seven bytes of "content", which make a single block, and returns the code of the
    // refusal, or "none" when the upload goes through.
    QString Refusal()
    {
        return ServiceFixture::Refusal([&] { Client.DriveOf("baidu").Upload(Session, Upload("content"), {}); }).Code;
    }

    const PersonalUploadTask Task{.Id = "task", .Status = "uploading", .PartSize = SentFile::BlockSize, .Missing = {0}};
    const PersonalPartTicket Ticket{.UploadUrl = "https://c1" + Deployment::OfBuild().FileServerSuffixes.back() +
                                                 "/rest/2.0/pcs/superfile2?a=b",
                                    .Md5 = Md5};
};

}

TEST_F(BaiduUploadScript, SendsTheMissingBlocksOnly)
{
    QStringList stages;
    FileUpload upload = Upload("content");
    upload.Stage = [&](const QString& stage) { stages.push_back(stage); };
    Client.DriveOf("baidu").Upload(Session, upload, {});
    EXPECT_EQ(stages, (QStringList{"准备百度上传", "获取百度分片授权", "上传百度分片", "提交百度上传完成"}));
    // Sent[2] is the third call, superfile2, which goes to the file server and must not carry the
    // session's token.
    EXPECT_EQ(ValueOf(Sent[2].Headers, "Authorization"), nullptr);
    EXPECT_EQ(Asked(), "start part-ticket superfile2 finish");

    // A list that is present but empty means that the service has all blocks, so the upload goes
    // straight to finish. A list that is absent is refused as uncertain.
    Answers["start"] = {Json(PersonalUploadTask{
        .Id = "task", .Status = "uploading", .PartSize = SentFile::BlockSize, .Missing = List<int>::Empty()})};
    EXPECT_EQ(Refusal(), "none");
    EXPECT_EQ(Asked(), "start finish");
    // A task that is already completed needs no further call, not even finish.
    Answers["start"] = {Json(PersonalUploadTask{.Status = "completed"})};
    EXPECT_EQ(Refusal(), "none");
    EXPECT_EQ(Asked(), "start");
}

TEST_F(BaiduUploadScript, StopsWhereTheServiceMakesNoSense)
{
    // The file has one block, so 0 is the one valid number in Missing: {0, 0} repeats it, while
    // {1} and {-1} lie outside. The part size has to equal SentFile::BlockSize, because the blocks
    // are cut to that size.
    const struct
    {
        void (*Tamper)(PersonalUploadTask& task);
        const char* Code;
    } tasks[] = {
        {[](PersonalUploadTask& task) { task.Status = "rejected"; }, "UPLOAD_REJECTED"},
        {[](PersonalUploadTask& task) { task.Status = "running"; }, "UPLOAD_UNCERTAIN"},
        {[](PersonalUploadTask& task) { task.PartSize /= 2; }, "UPLOAD_UNCERTAIN"},
        {[](PersonalUploadTask& task) { task.Missing = {}; }, "UPLOAD_UNCERTAIN"},
        {[](PersonalUploadTask& task) { task.Missing = {0, 0}; }, "UPLOAD_UNCERTAIN"},
        {[](PersonalUploadTask& task) { task.Missing = {1}; }, "UPLOAD_UNCERTAIN"},
        {[](PersonalUploadTask& task) { task.Missing = {-1}; }, "UPLOAD_UNCERTAIN"},
    };
    for (const auto& [tamper, code] : tasks) {
        PersonalUploadTask task = Task;
        tamper(task);
        Answers["start"] = {Json(task)};
        EXPECT_EQ(Refusal(), code) << ToText(task).toStdString();
        EXPECT_EQ(Asked(), "start");
    }
}

TEST_F(BaiduUploadScript, SendsNothingToWhereATicketMayNotLead)
{
    const QString good = Ticket.UploadUrl;
    const QString suffix = Deployment::OfBuild().FileServerSuffixes.back();
    // Apart from the first, which has its sum in upper case, each ticket spoils one part of a good
    // address: scheme, port, host, user, path or fragment. The host with more text after the
    // suffix shows that the suffix must stand at the end.
    const PersonalPartTicket tickets[] = {
        {good, Md5.toUpper()},
        {QString(good).replace("https", "http"), Md5},
        {QString(good).replace(suffix, suffix + ":8443"), Md5},
        {QString(good).replace(suffix, suffix + ".evil.test"), Md5},
        {QString(good).replace("https://", "https://user@"), Md5},
        {QString(good).replace("superfile2", "superfile2/"), Md5},
        {good + "#a", Md5},
    };
    for (const PersonalPartTicket& ticket : tickets) {
        Answers["part-ticket"] = {Json(ticket)};
        EXPECT_EQ(Refusal(), "UNTRUSTED_UPLOAD") << ticket.UploadUrl.toStdString();
        // The sequence ends before superfile2, so no byte of the file has left.
        EXPECT_EQ(Asked(), "start part-ticket");
    }
}

TEST_F(BaiduUploadScript, FinishesOnlyWhenEachBlockIsConfirmed)
{
    const QByteArray md5 = "\"md5\":\"" + Md5.toLatin1() + "\"";
    const struct
    {
        FakeReply Reply;
        const char* Code;
    } replies[] = {
        {Receipt(md5), "none"},
        {{.Status = 500, .Body = "{" + md5 + "}"}, "UPLOAD_UNCERTAIN"},
        {{.Body = "<html>"}, "UPLOAD_PART_INVALID_RESPONSE"},
        {Receipt(md5 + QByteArray(70'000, ' ')), "UPLOAD_PART_INVALID_RESPONSE"},
        {{.Body = "[]"}, "UPLOAD_PART_CHECK_FAILED"},
        {Receipt("\"errno\":0"), "UPLOAD_PART_CHECK_FAILED"},
        {Receipt("\"errno\":\"0\"," + md5), "UPLOAD_PART_CHECK_FAILED"},
        {Receipt("\"error_code\":31," + md5), "UPLOAD_PART_CHECK_FAILED"},
        {Receipt("\"md5\":\"00\""), "UPLOAD_PART_CHECK_FAILED"},
    };
    // A good sum is not enough by itself: status 500, an errno that is text instead of a number,
    // or an error_code beside it spoils the receipt. The 70'000 spaces leave the JSON valid, so
    // that reply is refused for its length. An absent errno does no harm.
    for (const auto& [reply, code] : replies) {
        Answers["superfile2"] = {reply};
        EXPECT_EQ(Refusal(), code) << reply.Body.toStdString();
        // A failed block is sent once and finish is not asked for. QString makes this a comparison
        // of text, where two char pointers would compare addresses.
        EXPECT_EQ(Asked(),
                  code == QString("none") ? "start part-ticket superfile2 finish" : "start part-ticket superfile2");
    }
    Answers["superfile2"] = {Receipt(md5)};
    // At this point a rejection gives UPLOAD_UNCERTAIN, whereas the same status from start gives
    // UPLOAD_REJECTED.
    Answers["finish"] = {Json(PersonalUploadTask{.Status = "rejected"})};
    EXPECT_EQ(Refusal(), "UPLOAD_UNCERTAIN");
}

}
