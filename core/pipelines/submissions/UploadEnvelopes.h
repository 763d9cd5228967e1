#pragma once

#include "core/service/SubmissionRecords.h"

#include <memory>

struct evp_pkey_st;

namespace Quillmere {

/// An RSA key pair that is made for one upload. Its private half never leaves the memory.
using UploadKey = std::unique_ptr<evp_pkey_st, void (*)(evp_pkey_st*)>;

UploadKey MakeUploadKey();
/// The public half as PEM.
QString PublicText(const UploadKey& key);

/// Opens what the service has sealed for the owner of the key. Whatever is wrong with it is an `UploadError`.
SubmissionDescriptor OpenUploadEnvelope(const SubmissionTicket& ticket, const UploadKey& key);

}
