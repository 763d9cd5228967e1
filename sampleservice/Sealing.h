#pragma once

#include "core/service/SubmissionRecords.h"

namespace Quillmere::Sample {

/// Seals a text so that only the owner of the public key (PEM) can read it, and only together with the context.
UploadEnvelope Seal(const QByteArray& text, const QString& publicKey, const QString& context);

}
