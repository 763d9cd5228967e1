#include "base/Http.h"

#include <algorithm>

namespace Quillmere {

QByteArray HttpReply::Header(const QByteArray& name) const
{
    const auto found = std::ranges::find_if(
        Headers, [&](const HttpHeader& header) { return header.Name.compare(name, Qt::CaseInsensitive) == 0; });
    return found == Headers.end() ? QByteArray() : found->Value;
}

}
