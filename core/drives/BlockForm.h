#pragma once

#include "base/Http.h"

namespace Quillmere {

/// Sends a block of a file as the only file of a form, which is named `filename`.
std::unique_ptr<HttpReply> SendBlock(HttpClient& http, const QByteArray& address, const QByteArray& block,
                                     const QByteArray& filename, std::stop_token stop);

}
