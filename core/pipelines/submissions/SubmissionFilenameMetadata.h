#pragma once

#include <QString>

namespace Quillmere {

/// What the name of a standard's file tells: "GB／T 50001-2017 示例标准.pdf". What it doesn't tell is null.
struct SubmissionFilenameMetadata
{
    QString Number; // in the usual form: "GB/T 50001-2017"
    QString Title;

    /// Both are null when the name holds no number, or several.
    static SubmissionFilenameMetadata Read(const QString& filename);
};

}
