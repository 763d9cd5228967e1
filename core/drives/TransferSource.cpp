#include "core/drives/TransferSource.h"

#include "base/Text.h"

namespace Quillmere {

QString TransferSourcePath(const QString& couponOperation, const QUuid& file)
{
    return "api/v1/me/coupon-operations/" + EscapeData(couponOperation) + "/source/" + GuidText(file) +
           "/download-ticket";
}

}
