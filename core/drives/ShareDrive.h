#pragma once

#include <QRegularExpression>
#include <QString>

namespace Quillmere {

/// What differs between the drives when files that somebody shares are saved into one and fetched from there.
struct ShareDrive
{
    QString Provider;           // as in `CloudFile`
    QRegularExpression ShareId; // fits a whole one
    QString FolderPrefix;       // of the local folder that an import fills
    QString PartialSuffix;      // of a file that is being downloaded; its checkpoint lies beside it
    QString ErrorPrefix;        // of its error codes
};

}
