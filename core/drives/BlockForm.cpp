#include "core/drives/BlockForm.h"

#include "base/Text.h"

namespace Quillmere {

std::unique_ptr<HttpReply> SendBlock(HttpClient& http, const QByteArray& address, const QByteArray& block,
                                     const QByteArray& filename, std::stop_token stop)
{
    const QByteArray boundary = GuidText(QUuid::createUuid()).toLatin1();
    const QByteArray head =
        "--" + boundary + "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" + filename + "\"\r\n\r\n";
    return http.Send({.Method = "POST",
                      .Url = address,
                      .Headers = {{"Content-Type", "multipart/form-data; boundary=\"" + boundary + "\""}},
                      .Body = head + block + "\r\n--" + boundary + "--\r\n",
                      .IfRepeated = Repeat::Harmless},
                     stop);
}

}
