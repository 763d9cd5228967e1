/*
 * Keeps the installed versions and the record of which one starts. `Apply` checks a downloaded
 * release, puts it beside the version in use and records it as pending; `Confirm` then clears that
 * mark, or `Recover` goes back to the previous version. A version's folder is checked against its
 * signed manifest before the record changes to name it. The record is written after the files, so
 * an attempt that ends early leaves it naming the old version.
 */
#include "updates/UpdateInstallation.h"

#include "base/Json.h"
#include "base/Text.h"
#include "platform/Moves.h"
#include "updates/ReleaseTarget.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"
#include "updates/UpdateSignatures.h"

#include <QFileInfo>

namespace Quillmere {

namespace {

std::optional<InstallationState> Parse(const QByteArray& json)
{
    try {
        return ReadJson<InstallationState>(json, JsonNames::AsDeclared);
    } catch (const Exception& error) {
        throw Exception::ForUser(ErrorKind::InvalidData, "当前版本记录损坏，请重新安装完整软件包。", error.Place());
    }
}

// `Confirm` compares the prepared file byte for byte with this output, so both sides have to come
// from here.
QByteArray ToJson(const InstallationState& state)
{
    return WriteJson(state, JsonNames::AsDeclared);
}

InstallationState Confirmed(InstallationState state)
{
    state.Pending = false;
    return state;
}

}

QString UpdateInstallation::VersionDirectory(qint64 sequence) const
{
    return m_root + "/versions/r" + QString::number(sequence);
}

QString UpdateInstallation::Program(qint64 sequence) const
{
    return VersionDirectory(sequence) + '/' + ReleaseTarget::Program;
}

InstallationState UpdateInstallation::Load() const
{
    const std::optional<InstallationState> state = Parse(UpdateFiles::BoundedText(StateFile()));
    Require(state.has_value(), "无法读取当前版本记录。");
    // A missing previous version counts as 1 and passes, a stored 0 doesn't. The highest sequence
    // may exceed the current one: after 12 failed and 11 took over, it stays 12.
    Require(state->Current > 0 && state->Previous.value_or(1) > 0 && state->HighestSequence >= state->Current &&
                state->FailedSequence >= 0,
            "版本记录无效。");
    return *state;
}

void UpdateInstallation::Save(const InstallationState& state) const
{
    UpdateFiles::AtomicText(StateFile(), ToJson(state));
}

// Passes no time to the signature check, so an installed version still passes after its manifest
// has expired.
UpdateManifest UpdateInstallation::VerifyVersion(qint64 sequence)
{
    const QString folder = VersionDirectory(sequence);
    const UpdateManifest manifest = ManifestIn(folder);
    // The files of r11 copied into r12 would still match their signature; only the sequence tells
    // them apart.
    Require(manifest.Sequence == sequence, "版本目录与签名不匹配。");
    VerifyInstalled(folder, manifest);
    return manifest;
}

UpdateManifest UpdateInstallation::ManifestIn(const QString& folder) const
{
    return UpdateSignatures::Verify(UpdateFiles::BoundedText(UpdateFiles::SignedTextIn(folder)), m_deployment);
}

void UpdateInstallation::VerifyInstalled(const QString& folder, const UpdateManifest& manifest)
{
    constexpr char damaged[] = "已安装版本文件校验失败，请使用完整软件包恢复。";
    QStringList paths;
    for (const UpdateFile& file : manifest.Files) {
        paths += UpdateFiles::Child(folder, file.Path);
        const QFileInfo present(paths.last());
        // Sizes come first, so a missing or cut file fails before anything is hashed.
        Require(present.isFile() && present.size() == file.Size, damaged);
    }
    m_digests.ReadAhead(paths);
    for (size_t i = 0; i < manifest.Files.size(); i++)
        Require(m_digests.Sha256(paths[qsizetype(i)]) == manifest.Files[i].Sha256.toLower(), damaged);
    // One extra file, at any depth, fails the version even when all the named ones match.
    Require(UpdateFiles::HoldsOnly(folder, UpdateFiles::NamesOf(manifest)), "版本目录含未验证的文件。");
}

// Only makes the state; the caller has to save it. From 12 with 11 before it come current 11,
// highest 12, failed 12 and no previous, so a second step back is refused.
InstallationState UpdateInstallation::RolledBack(const InstallationState& state)
{
    Require(state.Previous.has_value(), "首次启动未完成，请重新启动完整软件包。");
    VerifyVersion(*state.Previous);
    return {.Current = *state.Previous, .HighestSequence = state.HighestSequence, .FailedSequence = state.Current};
}

InstallationState UpdateInstallation::Recover(const InstallationState& state)
{
    if (!state.Pending)
        return state;
    const InstallationState recovered = RolledBack(state);
    Save(recovered);
    return recovered;
}

InstallationState UpdateInstallation::Apply(const QString& updateId, const DateTime& now)
{
    // The id becomes part of a path below.
    Require(IsPlainGuid(updateId), "更新任务编号无效。");
    // A pending version is given up first, so that an unproven one can't become `Previous` below.
    const InstallationState state = Recover(Load());
    const QString staging = StagingDirectory(updateId.toLower());
    const QByteArray signedText = UpdateFiles::BoundedText(UpdateFiles::SignedTextIn(staging));
    const UpdateManifest manifest = UpdateSignatures::Verify(signedText, m_deployment, now);
    Require(manifest.Sequence > state.HighestSequence && manifest.Sequence != state.FailedSequence,
            "此更新已安装、已失败或低于已验证版本。");
    VerifyVersion(state.Current); // it must still work when the new one doesn't
    Install(staging, signedText, manifest);
    const InstallationState updated{.Current = manifest.Sequence,
                                    .Previous = state.Current,
                                    .HighestSequence = manifest.Sequence,
                                    .Pending = true,
                                    .FailedSequence = state.FailedSequence};
    // Has to come before the record turns pending. If it fails, `current.json` still names the old
    // version, and the next attempt finds the new folder in place.
    UpdateFiles::AtomicText(PreparedStateFile(), ToJson(Confirmed(updated)));
    Save(updated);
    return updated;
}

void UpdateInstallation::Install(const QString& staging, const QByteArray& signedText, const UpdateManifest& manifest)
{
    const QString target = VersionDirectory(manifest.Sequence);
    if (QFileInfo::exists(target)) { // an earlier attempt ended just before it was recorded
        const UpdateManifest present = VerifyVersion(manifest.Sequence);
        Require(present.Sha256 == manifest.Sha256 && present.Version == manifest.Version,
                "版本序号已被不同的软件包占用。");
        return;
    }
    // Lies beside the target, so that the version appears under its final name by a rename,
    // complete and checked.
    const QString prepared = m_root + "/versions/prepare-" + QUuid::createUuid().toString(QUuid::Id128);
    try {
        UpdateFiles::Extract(staging + "/package.zip", prepared, manifest);
        UpdateFiles::AtomicText(UpdateFiles::SignedTextIn(prepared), signedText);
        VerifyInstalled(prepared, manifest);
        MoveWithoutReplacing(prepared, target);
    } catch (const Exception&) {
        Succeeds([&] { UpdateFiles::DeleteOwnedTree(prepared); }); // it may hold the disk's last bytes
        throw;
    }
}

void UpdateInstallation::Confirm(const InstallationState& state) const
{
    const InstallationState confirmed = Confirmed(state);
    QByteArray prepared;
    Succeeds([&] { prepared = UpdateFiles::BoundedText(PreparedStateFile()); });
    // They also differ when the file is left from another release. The record is then written the
    // ordinary way.
    if (prepared != ToJson(confirmed))
        return Save(confirmed);
    UpdateFiles::Replace(StateFile(), PreparedStateFile());
}

}
