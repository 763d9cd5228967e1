#pragma once

#include "core/service/AccountRecords.h"
#include "sampleservice/Routes.h"

/// What a user confirms with a drive's phone app. The phone has done so when the program asks for the second time.
namespace Quillmere::Sample {

constexpr int FlowSeconds = 180;

LoginStart StartFlow(Call& call);
bool HasConfirmed(Call& call, const QString& flow);
void EndFlow(Call& call, const QString& flow);

}
