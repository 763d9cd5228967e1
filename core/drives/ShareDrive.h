#pragma once

#include <QRegularExpression>
#include <QStringList>

namespace Quillmere {

/// What differs between the drives when files that somebody shares are saved into one and fetched from there.
struct ShareDrive
{
    QString Provider;           // as in `CloudFile`
    QRegularExpression ShareId; // fits a whole one
    QString FolderPrefix;       // of the local folder that an import fills
    QString PartialSuffix;      // of a file that is being downloaded; its checkpoint lies beside it
    QString DiskSpaceCode;      // of the errors that the import can meet
    QString FileChangedCode;
    bool HasVersions = false;     // every copy names the version of its content
    bool HasEarlierNames = false; // earlier versions named some files otherwise

    /// The endings of the files that stand beside one while it is downloaded.
    QStringList Companions() const { return {PartialSuffix, PartialSuffix + ".json", PartialSuffix + ".json.tmp"}; }
};

}
