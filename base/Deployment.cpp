/*
 * Reduces an address to its origin by resolving "/" against it.
 */
#include "base/Deployment.h"

#include <QUrl>

namespace Quillmere {

QByteArray OriginOf(const QByteArray& address)
{
    return QUrl::fromEncoded(address).resolved(QUrl("/")).toEncoded();
}

}
