#pragma once

#include "core/pipelines/submissions/SubmissionQueueItem.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Window;

/// Tells what has become of a submission. Answers whether the user wants to see the document in the library.
Task<bool> ShowSubmission(Window* owner, SubmissionRecord record);

/// Tells what this computer has found out about a PDF, and lets the user open it, unless it lies in a drive.
Task<> ShowPdfPrecheck(Window* owner, SubmissionQueueItem item);

}
