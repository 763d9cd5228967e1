/*
 * Looks up headers and reads the bodies of replies block by block, up to a limit.
 */
#include "base/Http.h"

#include "base/Errors.h"

#include <algorithm>
#include <array>

namespace Quillmere {

QByteArray ValueOf(const std::vector<HttpHeader>& headers, const QByteArray& name)
{
    // Names of headers are the same in either case. Of several with one name, the first counts.
    const auto found = std::ranges::find_if(
        headers, [&](const HttpHeader& header) { return header.Name.compare(name, Qt::CaseInsensitive) == 0; });
    return found == headers.end() ? QByteArray() : found->Value;
}

QByteArray ReadAll(HttpReply& reply, std::stop_token stop, qint64 limit)
{
    QByteArray body;
    std::array<char, 64 * 1024> block;
    while (const size_t size = reply.Read(block, stop)) {
        // Tested before the block is added, so `body` never grows beyond the limit.
        if (body.size() + qint64(size) > limit)
            throw Exception(ErrorKind::InvalidData, "The reply is larger than expected");
        body.append(block.data(), qsizetype(size));
    }
    return body;
}

void ReadToEnd(HttpReply& reply, std::stop_token stop)
{
    try {
        ReadAll(reply, stop, 64 * 1024);
    } catch (const Exception&) {
        // Other failures, and a body over the limit, merely end the reading; a stop must still
        // reach the caller.
        ThrowIfCancelled(stop);
    }
}

}
