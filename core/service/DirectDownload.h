#pragma once

#include "base/Deployment.h"
#include "base/Http.h"
#include "core/service/DownloadProgress.h"
#include "core/service/DownloadTarget.h"
#include "core/service/DownloadTickets.h"
#include "core/service/HashedFile.h"

namespace Quillmere {

/// Fetches one file from the drives' file servers into the target's partial file. With a digest to check, it goes on
/// from where that ends. Nothing of the user's session goes there.
class DirectDownload
{
public:
    enum class Check { Digest, SizeOnly };

    DirectDownload(HttpClient& http, const Deployment& deployment, const DownloadTicket& ticket, Check check,
                   DownloadTarget& target);

    /// Returns the SHA-256 of the complete file, which only waits for its name then.
    QString Run(const DownloadProgress& progress, std::stop_token stop);

private:
    /// Returns whether the file is complete already.
    bool ReadPartial(std::stop_token stop);
    void Fetch(std::stop_token stop);
    std::unique_ptr<HttpReply> Request(std::stop_token stop);
    void CheckReply(const HttpReply& reply);
    void ReadBody(HttpReply& reply, std::stop_token stop);
    bool IsIntact() const;

    HttpClient& m_http;
    const Deployment& m_deployment;
    const DownloadTicket m_ticket;
    const Check m_check;
    HashedFile m_file;
    DownloadProgress m_progress;
};

}
