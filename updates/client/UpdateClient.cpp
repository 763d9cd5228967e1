/*
 * Asks the feed for a release and brings its package into a staging folder of the installation.
 * `Check` returns the verified manifest along with the signed text, which the caller hands to
 * `Download`. That verifies it again, compares it with the installation's record, fetches the
 * package and returns the id that `UpdateInstallation::Apply` takes. The record itself is only
 * read here.
 */
#include "updates/client/UpdateClient.h"

#include "base/Clock.h"
#include "base/Digest.h"
#include "base/Files.h"
#include "platform/FileLock.h"
#include "updates/ReleaseTarget.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"
#include "updates/UpdateInstallation.h"
#include "updates/UpdateSignatures.h"
#include "updates/client/Within.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr size_t BlockSize = 64 * 1024;

void RequireNew(const UpdateManifest& manifest, const UpdateInstallation& installation)
{
    const InstallationState state = installation.Load();
    // After a rollback from 12 to 11 the highest sequence is still 12, so 12 isn't downloaded
    // again, but 13 is.
    Require(!state.Pending && manifest.Sequence > state.HighestSequence, "此更新已处理或当前版本尚未确认。");
}

/// Returns how many bytes came.
qint64 Copy(HttpReply& from, FileLock& to, Digest& digest, qint64 limit,
            const std::function<void(int percent)>& progress, const std::stop_token& stop)
{
    std::vector<char> block(BlockSize);
    qint64 total = 0;
    while (const size_t size = from.Read(block, stop)) {
        total += qint64(size);
        // Checked before the block is written, so the file never grows beyond the limit, whatever
        // the server sends.
        Require(total <= limit, "更新下载超过允许大小。");
        to.Write({block.data(), size});
        digest.Add({block.data(), size});
        if (progress)
            progress(int(total * 100 / limit));
    }
    return total;
}

}

UpdateClient::Offer UpdateClient::Check(std::stop_token stop) const
{
    // The last character of the origin is dropped unseen, so it has to be one that may go, such as
    // a closing slash.
    const QByteArray feed = m_deployment.ServiceOrigin.chopped(1) + ReleaseTarget::Feed;
    // The limit covers the request and the reading of the body together.
    const QByteArray text = Within(20s, stop, [&](const std::stop_token& inTime) {
        return ReadAll(*Get(feed, inTime), inTime, UpdateSignatures::MostBytes);
    });
    return {UpdateSignatures::Verify(text, m_deployment, SystemClock.Now()), text};
}

QString UpdateClient::Download(const QByteArray& signedText, const QString& root,
                               const std::function<void(int percent)>& progress, std::stop_token stop) const
{
    // Time may have passed since `Check`, so the expiry is tested anew.
    const UpdateManifest manifest = UpdateSignatures::Verify(signedText, m_deployment, SystemClock.Now());
    const UpdateInstallation installation(root, m_deployment);
    RequireNew(manifest, installation);
    const QString id = QUuid::createUuid().toString(QUuid::Id128);
    const QString staging = installation.StagingDirectory(id);
    // Stays outside the `try`: when a link is found, nothing has been made yet and nothing is
    // deleted.
    UpdateFiles::NoLinks(staging);
    MakeFolder(staging);
    try {
        Within(10min, stop, [&](const std::stop_token& inTime) { Fetch(manifest, staging, progress, inTime); });
        UpdateFiles::AtomicText(UpdateFiles::SignedTextIn(staging), signedText); // last: it makes the download complete
        return id;
    } catch (...) {
        Succeeds([&] { UpdateFiles::DeleteOwnedTree(staging); });
        throw;
    }
}

std::unique_ptr<HttpReply> UpdateClient::Get(const QByteArray& address, const std::stop_token& stop) const
{
    std::unique_ptr<HttpReply> reply = m_http->Send({.Url = address}, stop);
    if (reply->Status != 200)
        throw Exception::ForUser(ErrorKind::Network, "更新服务暂时不可用，请稍后重试。");
    return reply;
}

void UpdateClient::Fetch(const UpdateManifest& manifest, const QString& staging,
                         const std::function<void(int percent)>& progress, const std::stop_token& stop) const
{
    const auto reply = Get(manifest.Url.toLatin1(), stop);
    const QByteArray length = reply->Header("Content-Length");
    // The header may be missing, as `Copy` counts the bytes anyway. One that isn't a number reads
    // as 0 and is refused, since a verified size is above 0.
    Require(length.isNull() || length.toLongLong() == manifest.Size, "更新包大小不匹配。");
    FileLock file(staging + "/package.part");
    file.Reserve(manifest.Size);
    Digest digest(Digest::Sha256);
    Require(Copy(*reply, file, digest, manifest.Size, progress, stop) == manifest.Size, "更新包下载不完整。");
    Require(digest.Value().toHex() == manifest.Sha256.toLower(), "更新包校验失败。");
    // The final name, which `Install` looks for, is given only after size and digest have matched
    // and the data is flushed.
    file.Flush();
    file.Rename(staging + "/package.zip");
}

}
