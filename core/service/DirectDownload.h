#pragma once

#include "base/Deployment.h"
#include "base/Digest.h"
#include "base/Http.h"
#include "core/service/DownloadTickets.h"
#include "platform/FileLock.h"

#include <functional>

namespace Quillmere {

/// Receives how many bytes of the file are on disk.
using DownloadProgress = std::function<void(qint64)>;

/// The file that a download makes, and the partial one beside it that it grows in. Only the owner of this object can
/// write there. The partial file survives failures and the end of the program; the next download goes on in it.
class DownloadTarget
{
public:
    /// Makes the folder. A file that exists under that name is an error for the user.
    explicit DownloadTarget(const QString& destination);
    /// Leaves nothing behind when no byte has come.
    ~DownloadTarget();
    DownloadTarget(const DownloadTarget&) = delete;

    /// Makes sure that neither the name nor the disk stands in the way of a file of this size.
    void Reserve(qint64 size);
    /// Gives the complete file its name and returns it.
    QString Finish();

    FileLock& Partial() { return m_partial; }

private:
    const QString m_path;
    FileLock m_partial;
};

bool IsSha256(const QString& text);

/// Fetches one file from the drives' file servers, from where the partial file ends. Nothing of the user's session goes
/// there.
class DirectDownload
{
public:
    enum class Check { Digest, SizeOnly };

    DirectDownload(HttpClient& http, const Deployment& deployment, const DownloadTicket& ticket, Check check);

    /// Returns the saved file's path.
    QString Run(DownloadTarget& target, const DownloadProgress& progress, std::stop_token stop);

private:
    using Reply = std::unique_ptr<HttpReply>;

    /// Returns whether the file is complete already.
    bool ReadPartial(std::stop_token stop);
    void Fetch(std::stop_token stop);
    void Restart();
    Reply Request(std::stop_token stop);
    Reply SendOnce(std::stop_token stop);
    void FollowRedirect(const HttpReply& reply);
    void CheckReply(const HttpReply& reply);
    /// Returns whether the file is as it should be.
    bool ReadBody(HttpReply& reply, std::stop_token stop);
    bool IsIntact();

    HttpClient& m_http;
    const Deployment& m_deployment;
    const DownloadTicket m_ticket;
    const Check m_check;

    FileLock* m_file = nullptr;
    DownloadProgress m_progress;
    QByteArray m_address;
    Digest m_digest{Digest::Sha256};
    qint64 m_written = 0; // bytes on disk
    std::vector<char> m_buffer = std::vector<char>(64 * 1024);
};

}
