#pragma once

#include "core/service/SubmissionRecords.h"
#include "sampleservice/Routes.h"

/// What users submit to the library.
namespace Quillmere::Sample {

/// Where the parts of a submitted file go, and what proves that they may.
SubmissionDescriptor DescribeUpload(const Call& call, const SubmissionRecord& record);

/// Whether the request brings a part of a submission that the service waits for.
bool IsPartOfSubmission(Call& call);

}
