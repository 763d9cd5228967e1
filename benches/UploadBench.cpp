#include "benches/Figures.h"
#include "core/quark/TaskRecords.h"
#include "core/quark/UploadRecords.h"
#include "tests/e2e/TlsSample.h"

#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>

using namespace Quillmere;

namespace {

constexpr qint64 Size = 1 << 30;

/// Writes the file. Other bytes at its beginning make it one that the drive doesn't have yet.
void Write(const QString& path, const QByteArray& beginning)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadWrite) || !file.resize(Size) || file.write(beginning) != beginning.size())
        throw Exception(ErrorKind::Io, file.errorString());
}

/// Permission to send a whole file as one part.
QuarkPartTicket TicketForAll(const RequestFrame& service)
{
    const QuarkUploadStart start{.RequestId = "1",
                                 .ParentId = "root",
                                 .Name = "curl",
                                 .Size = Size,
                                 .Sha256 = QString(64, '0'),
                                 .Sha1 = QString(40, '0'),
                                 .Md5 = QString(32, '0')};
    const auto task = service.QuarkPost<QuarkTask>("s", "upload/start", start, {});
    const QuarkUploadPart part{.TaskId = task.Id, .Number = 1, .Size = task.PartSize};
    auto ticket = service.QuarkPost<QuarkPartTicket>("s", "upload/parts", part, {});
    ticket.UploadUrl.replace("size=" + QString::number(part.Size), "size=" + QString::number(Size));
    return ticket;
}

void SendWithCurl(const QString& path, const QuarkPartTicket& ticket)
{
    const QString script = R"(for digest in sha256 sha1 md5; do openssl dgst -$digest "$1" & done >/dev/null; wait
        curl -fsS --cacert "$SSL_CERT_FILE" -H Expect: -H "authorization: $3" -T "$1" "$2")";
    if (QProcess::execute("sh", {"-c", script, "sh", path, ticket.UploadUrl, ticket.Headers.at("authorization")}) != 0)
        throw Exception(ErrorKind::System, "curl failed");
}

}

/// 1 GiB over TLS on loopback: an upload to the Quark drive against three `openssl dgst` side by side followed by
/// `curl -T`, through the same server and proxy. That one has seen the content before, so it writes nothing.
int main()
{
    TlsSample sample;
    const LibraryClient& client = sample.Client;
    BindQuark(client.Requests(), "s");

    const QTemporaryDir folder(QDir::currentPath() + "/upload-bench-XXXXXX");
    const QString ours = folder.filePath("ours"), theirs = folder.filePath("theirs");
    const QuarkPartTicket ticket = TicketForAll(client.Requests());
    Write(theirs, "");
    SendWithCurl(theirs, ticket);
    std::vector<double> ourSeconds, theirSeconds;
    for (int i = 0; i < 5; i++) {
        const QString name = QString::number(i);
        Write(ours, name.toUtf8());
        ourSeconds.push_back(
            Seconds([&] { client.QuarkUpload([] { return "s"; }, {.Path = ours, .Name = name}, {}); }));
        theirSeconds.push_back(Seconds([&] { SendWithCurl(theirs, ticket); }));
    }
    std::printf("quark_upload_1gib %.2f s\n", Median(ourSeconds));
    std::printf("quark_upload_1gib_openssl_and_curl %.2f s\n", Median(theirSeconds));
    std::printf("quark_upload_against_openssl_and_curl %.2f times\n", Median(ourSeconds) / Median(theirSeconds));
}
