#pragma once

#include <QColor>

namespace Quillmere {

/// Tells good from bad in the lists of submissions. `code` is a state in the queue or a status of the service.
QColor SubmissionColor(const QString& code);

}
