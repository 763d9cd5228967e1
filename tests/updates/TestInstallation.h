/*
 * Builds signed releases and a temporary installation for the update tests. MakeRelease packs
 * files and signs them with ReleaseKey. TestInstallation installs release 1 under Root, and Stage
 * writes a further release to a new staging folder, whose id Files.Apply then takes.
 */
#pragma once

#include "base/Clock.h"
#include "base/Files.h"
#include "tests/updates/ReleaseKey.h"
#include "tools/release/Release.h"
#include "updates/UpdateFiles.h"
#include "updates/UpdateInstallation.h"

#include <QDir>
#include <QTemporaryDir>

namespace Quillmere {

/// A release whose program is a script.
inline Release MakeRelease(qint64 sequence, const QByteArray& script = "#!/bin/sh\n",
                           const std::vector<ZipFile>& more = {}, const DateTime& issued = SystemClock.Now())
{
    std::vector<ZipFile> files{{"Quillmere", script, true}, {"THIRD-PARTY-NOTICES.txt", "notices"}};
    files.insert(files.end(), more.begin(), more.end());
    // Sequence 2 becomes version "1.2".
    return Release(files, {.Sequence = sequence, .Version = "1." + QString::number(sequence), .IssuedAt = issued},
                   ReleaseKey(), Deployment::OfBuild());
}

/// An installation in a temporary folder, which begins with release 1.
class TestInstallation
{
public:
    explicit TestInstallation(const QByteArray& script = "#!/bin/sh\n", const std::vector<ZipFile>& launcher = {})
    {
        MakeRelease(1, script).Install(launcher, Root);
    }

    /// Puts a release where downloads go. Returns its id.
    QString Stage(const Release& release) const
    {
        // Id128 gives 32 hex digits without braces or dashes.
        const QString id = QUuid::createUuid().toString(QUuid::Id128);
        const QString folder = Files.StagingDirectory(id);
        MakeFolder(folder);
        MakeFile(folder + "/package.zip", release.Package());
        MakeFile(UpdateFiles::SignedTextIn(folder), release.SignedText());
        return id;
    }

    QStringList Versions() const { return QDir(Root + "/versions").entryList(QDir::Dirs | QDir::NoDotAndDotDot); }

    // The order of these members matters: Root is derived from Folder, and Files from Root. Folder
    // deletes its content when the test ends.
    const QTemporaryDir Folder;
    // Resolves links in the temporary path, since installations refuse linked folders.
    const QString Root = QDir(Folder.path()).canonicalPath();
    UpdateInstallation Files{Root, Deployment::OfBuild()};
};

}
