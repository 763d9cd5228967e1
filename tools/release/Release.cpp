/*
 * Turns a set of program files into a zip and a signed manifest, then writes them out for a
 * service or as a first installation. The constructor does the making: it zips the files,
 * describes the zip and each file by size and hash, signs that text and verifies the result.
 * Publish and Install write out those same bytes. Publish first compares its number with the feed
 * that already lies in the folder.
 */
#include "tools/release/Release.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Json.h"
#include "tools/release/Signing.h"
#include "updates/ReleaseTarget.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"
#include "updates/UpdateInstallation.h"
#include "updates/UpdateSignatures.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>

namespace Quillmere {

namespace {

constexpr qint64 LargestProgram = 256 * 1024 * 1024; // as a build with sanitizers can be

QString HashOf(const QByteArray& content)
{
    return QString::fromLatin1(Digest::Of(Digest::Sha256, content).toHex());
}

// Starts with a slash, because it serves both as a path below a folder and as the path of the
// download address. Sequence 7 gives a name that ends in "-r7.zip".
QString PackagePath(qint64 sequence)
{
    return QString("/updates/packages/%1-r%2.zip").arg(ReleaseTarget::Platform).arg(sequence);
}

/// What the feed announces, or has announced; release 0 when it can't be read.
UpdateManifest PublishedIn(const QString& feed, const Deployment& deployment)
{
    UpdateManifest published;
    Succeeds([&] { published = UpdateSignatures::Verify(ReadFile(feed), deployment); });
    return published;
}

void Write(const std::vector<ZipFile>& files, const QString& folder)
{
    for (const ZipFile& file : files) {
        MakeFolderOf(folder + '/' + file.Name);
        MakeFile(folder + '/' + file.Name, file.Content, file.IsProgram);
    }
}

}

// Members are made in the order in which the class declares them. Describe reads the files, the
// deployment and the package, and the signature needs the manifest, so those declarations must
// keep their order.
Release::Release(const std::vector<ZipFile>& files, const ReleasePlan& plan, const QByteArray& privateKey,
                 const Deployment& deployment)
    : m_files(files),
      m_deployment(deployment),
      m_package(MakeZip(files)),
      m_manifest(Describe(plan)),
      m_signedText(SignUpdate(WriteJson(m_manifest, JsonNames::AsDeclared), privateKey))
{
    // Called for its exception alone: a release that fails here never comes to exist.
    UpdateSignatures::Verify(m_signedText, deployment, plan.IssuedAt);
}

UpdateManifest Release::Describe(const ReleasePlan& plan) const
{
    std::vector<UpdateFile> files;
    for (const ZipFile& file : m_files)
        files.push_back({file.Name, file.Content.size(), HashOf(file.Content)});
    // The origin loses its last character because the package path brings its own slash, so the
    // origin has to end in one. Null notes become an empty text.
    return {.Schema = 1,
            .Product = ReleaseTarget::Product,
            .Version = plan.Version,
            .Sequence = plan.Sequence,
            .Rid = ReleaseTarget::Platform,
            .Protocol = 1,
            .DataSchema = 1,
            .Url = m_deployment.ServiceOrigin.chopped(1) + PackagePath(plan.Sequence),
            .Size = m_package.size(),
            .Sha256 = HashOf(m_package),
            .IssuedAt = plan.IssuedAt,
            .ExpiresAt = plan.IssuedAt + std::chrono::days(31),
            .Notes = plan.Notes.isNull() ? "" : plan.Notes,
            .Files = std::move(files)};
}

void Release::CheckNumber(const QString& folder) const
{
    const UpdateManifest published = PublishedIn(folder + ReleaseTarget::Feed, m_deployment);
    const bool isOther = published.Sha256 != m_manifest.Sha256;
    // With 7 in the feed, 6 is refused and 8 passes. 7 passes only if the zip has the same hash,
    // so the same package can be published again. An unreadable feed counts as 0 and stops no
    // positive number.
    if (published.Sequence > m_manifest.Sequence || (published.Sequence == m_manifest.Sequence && isOther))
        throw Exception(
            ErrorKind::Argument,
            QString("Release %1 is published there. Only a later one reaches its users.").arg(published.Sequence));
}

void Release::Publish(const QString& folder) const
{
    // Comes before the first write, so a refused number leaves the folder as it was.
    CheckNumber(folder);
    const QString package = folder + PackagePath(m_manifest.Sequence);
    const QString feed = folder + ReleaseTarget::Feed;
    MakeFolderOf(package);
    ReplaceFile(package, m_package);
    MakeFolderOf(feed);
    ReplaceFile(feed, m_signedText); // last: it announces the package
}

void Release::Install(const std::vector<ZipFile>& launcher, const QString& root) const
{
    MakeFolder(root);
    // The root must exist by now: canonicalPath() is empty for a folder that doesn't.
    UpdateInstallation installation(QDir(root).canonicalPath(), m_deployment);
    Write(launcher, root);
    // What the programs would make themselves, if there were room on the disk.
    Write({{"launcher.lock", ""}, {"cleanup.lock", ""}}, root);
    MakeFolder(root + "/control");
    const QString version = installation.VersionDirectory(m_manifest.Sequence);
    Write(m_files, version);
    MakeFile(UpdateFiles::SignedTextIn(version), m_signedText);
    // Needs the files and the signed text in place. The state is saved only afterwards, so it
    // never names a version that failed this check.
    installation.VerifyVersion(m_manifest.Sequence);
    installation.Save({.Current = m_manifest.Sequence, .HighestSequence = m_manifest.Sequence});
}

std::vector<ZipFile> ReadProgram(const QString& path)
{
    std::vector<ZipFile> files{{QFileInfo(path).fileName(), ReadFile(path, LargestProgram), true}};
    QProcess ldd;
    ldd.start("ldd", {path}); // tells of a script only that it has none
    ldd.waitForFinished();
    static const QRegularExpression carried("(lib(?:simdjson|zip)\\.so\\S*) => (\\S+)");
    // A line such as "libzip.so.5 => /lib/libzip.so.5" gives the name and the path. The file is
    // stored under the name that the program asks for.
    for (const auto& library : carried.globalMatch(QString::fromLocal8Bit(ldd.readAllStandardOutput())))
        files.push_back({library.captured(1), ReadFile(library.captured(2))});
    return files;
}

}
