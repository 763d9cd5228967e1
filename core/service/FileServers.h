#pragma once

#include "base/Deployment.h"
#include "base/Http.h"
#include "core/service/LibraryException.h"

namespace Quillmere {

/// Asks for a file from byte `Start` to its end.
struct FileRequest
{
    QByteArray Address;
    std::vector<HttpHeader> Headers = {};
    qint64 Start = 0;
};

std::unique_ptr<HttpReply> RequestFile(HttpClient& http, const FileRequest& request, std::stop_token stop);

/// Asks the drives' file servers for a file, and follows at most five redirects among them. An address that
/// `IsAllowedAddress` doesn't admit, also that of a redirect, is "UNTRUSTED_DOWNLOAD".
std::unique_ptr<HttpReply> RequestFromFileServers(HttpClient& http, const Deployment& deployment, FileRequest request,
                                                  std::stop_token stop);

/// Runs the download, and once more when the address has expired: it asks the service for a new one each time.
template <class Download>
auto WithFreshAddress(Download download)
{
    try {
        return download();
    } catch (const LibraryException& error) {
        if (error.Code != "DOWNLOAD_URL_EXPIRED")
            throw;
    }
    return download();
}

bool IsRedirect(const HttpReply& reply);
/// Whether the reply says that the address has expired.
bool IsExpired(const HttpReply& reply);
/// Whether the reply says that it brings what a file of `size` bytes holds from `start` on.
bool IsRest(const HttpReply& reply, qint64 start, qint64 size);
/// Whether so many bytes follow, as far as the reply says.
bool FitsLength(const HttpReply& reply, qint64 length);
/// Whether the body is of a type that servers explain errors in.
bool LooksLikeError(const HttpReply& reply);
/// Whether a part of the body is worth keeping when the rest doesn't come. Else it may be anything's beginning.
bool CountsInParts(const HttpReply& reply);

}
