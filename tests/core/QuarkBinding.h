#pragma once

#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/QuarkRequests.h"

namespace Quillmere {

/// Binds the user's Quark drive on the sample service.
inline void BindQuark(const RequestFrame& service, const QString& session)
{
    const QuarkRequests drive(service);
    const QString flow = drive.StartQuarkAuthorization(session, {}).FlowId;
    while (drive.PollQuarkAuthorization(session, flow, {}).Status != "authorized") {
    }
}

}
