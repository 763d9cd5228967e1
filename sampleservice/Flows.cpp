/*
 * Plays a sign-in by QR code: StartFlow keeps a counter under a new token, HasConfirmed counts the
 * questions, and EndFlow removes it. Unknown and ended flows are refused alike.
 */
#include "sampleservice/Flows.h"

#include "sampleservice/Accounts.h"
#include "sampleservice/QrCode.h"

namespace Quillmere::Sample {

static Refusal Unknown()
{
    return {401, "INVALID_AUTH_FLOW", "授权流程不存在或已结束"};
}

LoginStart StartFlow(Call& call)
{
    const QString flow = QString::fromLatin1(NewToken());
    call.Memory().Flows[flow] = 0;
    const QByteArray link = call.Settings.ServiceOrigin + "sign-in/" + flow.toLatin1();
    return {.FlowId = flow,
            .QrPngBase64 = QString::fromLatin1(MakeQrPng(link).toBase64()),
            .ExpiresIn = FlowSeconds,
            .Interval = 1};
}

bool HasConfirmed(Call& call, const QString& flow)
{
    if (!call.Memory().Flows.Find(flow))
        throw Unknown();
    // The first question counts 1 and gives false, the second gives true. The check above must
    // come first, because [] would create an unknown flow.
    return ++call.Memory().Flows[flow] >= 2;
}

void EndFlow(Call& call, const QString& flow)
{
    if (!call.Memory().Flows.Remove(flow))
        throw Unknown();
}

}
