#pragma once

#include <QString>

namespace Quillmere::SubmissionDisplay {

/// What users read for the service's status code of a submission.
QString Status(const QString& code);

}
