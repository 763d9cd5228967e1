#pragma once

#include "base/Files.h"
#include "core/LibraryClient.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>
#include <QUrl>

#include <deque>

namespace Quillmere {

/// Does what no honest drive does: a request gets the next of the answers that the test has written for the last name
/// of its path. The last of them stays.
class ScriptedDrive : public testing::Test
{
public:
    template <class Record>
    static FakeReply Json(const Record& record)
    {
        return {.Body = WriteJson(record)};
    }

    /// A file to send, which is new each time.
    FileUpload Upload(const QByteArray& content) const
    {
        const QString path = Disk.filePath("文件.pdf");
        ReplaceFile(path, content);
        return {.Path = path};
    }

    /// The last names of the paths that were asked for, and forgets them.
    QByteArray Asked()
    {
        QByteArrayList names;
        for (const HttpRequest& request : std::exchange(Sent, {}))
            names.push_back(NameOf(request));
        return names.join(' ');
    }

    std::map<QByteArray, std::deque<FakeReply>> Answers;
    std::vector<HttpRequest> Sent;
    TestClock Time;
    const QTemporaryDir Disk;
    const std::shared_ptr<HttpClient> Http =
        std::make_shared<FakeHttpClient>([this](const HttpRequest& request) { return Next(request); });
    const LibraryClient Client{{Http, Http, Http, Http}, Deployment::OfBuild(), Time};
    const CurrentSession Session = [] { return "s"; };

private:
    static QByteArray NameOf(const HttpRequest& request) { return QUrl(request.Url).fileName().toUtf8(); }

    FakeReply Next(const HttpRequest& request)
    {
        Sent.push_back(request);
        std::deque<FakeReply>& answers = Answers[NameOf(request)];
        if (answers.empty())
            throw Exception(ErrorKind::Network, "Not in the script: " + request.Url);
        const FakeReply answer = answers.front();
        if (answers.size() > 1)
            answers.pop_front();
        return answer;
    }
};

}
