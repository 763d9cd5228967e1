#pragma once

#include <QUuid>

namespace Quillmere {

/// Where the service gives the ticket for a file that is on its way to another drive, paid for by a coupon operation.
QString TransferSourcePath(const QString& couponOperation, const QUuid& file);

}
