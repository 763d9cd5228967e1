#pragma once

#include "base/Digest.h"
#include "base/Files.h"
#include "tests/core/ServiceFixture.h"

#include <QDir>
#include <QTemporaryDir>

#include <deque>

namespace Quillmere {

/// A file server for tests of downloads. It has one file, in ranges too. Replies that a test has queued come first.
class FileServerFixture : public ServiceFixture
{
public:
    FakeReply Part(qsizetype start) const
    {
        const QByteArray size = QByteArray::number(Served.size());
        const QByteArray range =
            "bytes " + QByteArray::number(start) + "-" + QByteArray::number(Served.size() - 1) + "/" + size;
        return {.Status = 206, .Body = Served.sliced(start), .Headers = {{"Content-Range", range}}};
    }

    inline static const QByteArray Content = QByteArray("标准文件").repeated(20'000); // a few blocks long
    inline static const QString Sha256 = QString::fromLatin1(Digest::Of(Digest::Sha256, Content).toHex());

    QTemporaryDir Folder;
    QByteArray Served = Content;
    std::deque<FakeReply> Queued;
    std::vector<QByteArray> Asked;    // address and range of each request to the file server
    std::set<QByteArray> SentHeaders; // "Name: value", but for the ranges
    std::shared_ptr<HttpClient> FileServer = std::make_shared<FakeHttpClient>([this](const HttpRequest& request) {
        const QByteArray range = ValueOf(request.Headers, "Range");
        Asked.push_back(request.Url + " " + range);
        for (const HttpHeader& header : request.Headers) {
            if (header.Name != "Range")
                SentHeaders.insert(header.Name + ": " + header.Value);
        }
        if (!Queued.empty()) {
            const FakeReply reply = Queued.front();
            Queued.pop_front();
            return reply;
        }
        FakeReply reply = range.isEmpty() ? FakeReply{.Body = Served} : Part(range.sliced(6).chopped(1).toLongLong());
        reply.Headers.push_back({"Content-Length", QByteArray::number(reply.Body.size())});
        return reply;
    });
};

}
