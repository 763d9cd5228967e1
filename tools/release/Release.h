#pragma once

#include "base/Deployment.h"
#include "base/Zip.h"
#include "updates/UpdateManifest.h"

namespace Quillmere {

/// What the publisher decides about a release.
struct ReleasePlan
{
    qint64 Sequence = 1; // higher than that of every earlier release
    QString Version;     // two to four numbers, for people
    QString Notes;
    DateTime IssuedAt;
};

/// A release that the programs of a build accept.
class Release
{
public:
    /// `privateKey` is in PEM. What the programs would refuse is `ErrorKind::InvalidData`.
    Release(const std::vector<ZipFile>& files, const ReleasePlan& plan, const QByteArray& privateKey,
            const Deployment& deployment);

    const QByteArray& Package() const { return m_package; }
    const QByteArray& SignedText() const { return m_signedText; }

    /// Throws `ErrorKind::Argument` for a number that can't be published there: users have a later one, or other
    /// programs under the same.
    void CheckNumber(const QString& folder) const;

    /// Checks the number, then puts package and feed into `updates/` of the folder that the service shows to the world.
    void Publish(const QString& folder) const;

    /// Lays down a complete first installation, with this release as its only version.
    void Install(const std::vector<ZipFile>& launcher, const QString& root) const;

private:
    UpdateManifest Describe(const ReleasePlan& plan) const;

    const std::vector<ZipFile> m_files;
    const Deployment m_deployment;
    const QByteArray m_package;
    UpdateManifest m_manifest;
    QByteArray m_signedText;
};

/// A program of a build, together with the libraries that it must bring along: a newer system has them under other
/// names.
std::vector<ZipFile> ReadProgram(const QString& path);

}
