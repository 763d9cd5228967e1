/*
 * Gives tests a drive service whose submission requests are counted on their way, and helpers that
 * put files on the disk and in a drive and read back what the library lists. Connect wraps the
 * submissions client before Library is built on it, so what Library sends through that client
 * raises SentParts.
 */
#include "tests/core/pipelines/submissions/SubmissionSample.h"

#include "base/Files.h"

namespace Quillmere {

SubmissionSample::SubmissionSample(const DriveCalls& drive)
    : DriveFixture(drive), Library(Connect(), Deployment::OfBuild(), Time)
{
}

// Runs while the constructor is still initialising Library. The callback may use SentParts because
// that member is declared before Library and so exists already.
HttpClients SubmissionSample::Connect()
{
    HttpClients http = Service->ConnectAll();
    http.Submissions =
        std::make_shared<FakeHttpClient>([this, client = http.Submissions](const HttpRequest& request) -> FakeReply {
            SentParts++;
            const auto reply = client->Send(request, {});
            return {reply->Status, ReadAll(*reply, {}), reply->Headers};
        });
    return http;
}

QString SubmissionSample::Write(const QString& name, const QByteArray& content) const
{
    const QString path = Disk.filePath(name);
    ReplaceFile(path, content);
    return path;
}

CloudFile SubmissionSample::Upload(const DriveCalls& drive, const QString& name, const QByteArray& content) const
{
    Client.DriveOf(drive.Provider).Upload(Session, {.Path = Write("upload", content), .Name = name}, {});
    const FolderPage page = Client.DriveOf(drive.Provider).Read("s", {.Text = name}, {"INCOMPLETE", ""}, {});
    EXPECT_EQ(page.Items.size(), 1u);
    return page.Items[0];
}

QByteArray SubmissionSample::Known(size_t document) const
{
    const Sample::Content file = Service->Catalogue().File(Service->Catalogue().Documents()[document]);
    QByteArray content(file.Size, 0);
    file.Copy(0, {content.data(), size_t(content.size())});
    return content;
}

std::vector<SubmissionRecord> SubmissionSample::Submissions() const
{
    std::vector<SubmissionRecord> all;
    for (int page = 1;; page++) {
        // Pages count from 1. The total is looked at after each page, so an empty list takes one
        // request.
        const SubmissionPage found = Client.Submissions("s", page, "", {});
        all.insert(all.end(), found.Items.begin(), found.Items.end());
        if (int(all.size()) >= found.Total)
            return all;
    }
}

}
