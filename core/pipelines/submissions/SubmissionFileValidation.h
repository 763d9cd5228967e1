#pragma once

#include "core/drives/SentFile.h"
#include "core/service/LibraryException.h"

namespace Quillmere::SubmissionFileValidation {

/// Throws `Invalid` unless the file holds what the extension of `name` says. Looks at the first 8 KiB, and at the names
/// within Office documents, of which those with macros are refused.
void Validate(const SentFile& file, const QString& name, std::stop_token stop);

LibraryException Invalid(std::source_location place = std::source_location::current());

}
