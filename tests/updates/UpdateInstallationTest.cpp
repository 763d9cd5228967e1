/*
 * Takes a real installation in a temporary folder through updating, undoing, verifying and
 * cleaning up. Each test starts with release 1 from TestInstallation. Files.Apply makes a staged
 * release current but pending; Files.Confirm then settles it, or Files.Recover returns to the
 * previous version and marks the new one as failed. The tests compare the state, the record in
 * current.json, the folders under versions and the text of refusals.
 */
#include "updates/UpdateInstallation.h"
#include "base/Digest.h"
#include "base/Json.h"
#include "platform/FileLock.h"
#include "tests/base/FullDisk.h"
#include "tests/base/ThreadShortage.h"
#include "tests/updates/Refusal.h"
#include "tests/updates/ReleaseKey.h"
#include "tests/updates/TestInstallation.h"
#include "tools/release/Signing.h"

#include <gtest/gtest.h>

#include <QFileInfo>

#include <filesystem>

namespace Quillmere {

using namespace std::chrono_literals;

namespace {

constexpr char Damaged[] = "已安装版本文件校验失败，请使用完整软件包恢复。";
constexpr char Unlisted[] = "版本目录含未验证的文件。";
constexpr char Linked[] = "更新目录不能经过链接或重定向目录。";

class Installations : public testing::Test, protected TestInstallation
{
protected:
    InstallationState Apply(const Release& release) { return Files.Apply(Stage(release), SystemClock.Now()); }
    QString RefusalOf(const Release& release)
    {
        return Refusal([&] { Apply(release); });
    }
    void Append(const QString& file, const QByteArray& text) const
    {
        ReplaceFile(Root + '/' + file, ReadFile(Root + '/' + file) + text);
    }
};

}

TEST_F(Installations, GoFromOneVersionToTheNextAndBack)
{
    const InstallationState first{.Current = 1, .HighestSequence = 1};
    EXPECT_EQ(Files.Load(), first);
    EXPECT_EQ(Files.Recover(first), first);

    const InstallationState pending = Apply(MakeRelease(5, "new", {{"bin/tool", "", true}, {"text", "t"}}));
    EXPECT_EQ(pending, (InstallationState{.Current = 5, .Previous = 1, .HighestSequence = 5, .Pending = true}));
    EXPECT_EQ(Files.Load(), pending);
    EXPECT_EQ(ReadFile(Root + "/versions/r5/Quillmere"), "new");
    for (const auto& [file, isProgram] : {std::pair("Quillmere", true), {"bin/tool", true}, {"text", false}})
        EXPECT_EQ(QFileInfo(Root + "/versions/r5/" + file).isExecutable(), isProgram) << file;

    // The highest sequence stays 5 after the return to 1, so release 5 cannot be applied again.
    const InstallationState recovered{.Current = 1, .HighestSequence = 5, .FailedSequence = 5};
    EXPECT_EQ(Files.Recover(pending), recovered);
    EXPECT_EQ(ReadFile(Root + "/current.json"),
              R"({"Current":1,"Previous":null,"HighestSequence":5,"Pending":false,"FailedSequence":5})");
    EXPECT_EQ(RefusalOf(MakeRelease(5)), "此更新已安装、已失败或低于已验证版本。");

    Apply(MakeRelease(6));
    {
        // Confirming has to succeed while FullDisk is in force; the block ends it before the next
        // steps.
        const FullDisk disk;
        Files.Confirm(Files.Load());
    }
    // No longer pending, but the previous version 1 and the failed 5 stay on record.
    const InstallationState confirmed{.Current = 6, .Previous = 1, .HighestSequence = 6, .FailedSequence = 5};
    EXPECT_EQ(Files.Load(), confirmed);
    Files.Confirm(confirmed); // nothing was prepared
    EXPECT_EQ(Files.Load(), confirmed);
}

TEST_F(Installations, RunOnlyVersionsThatAreAsTheyWereSigned)
{
    const QString version = Root + "/versions/r1";
    // Sets a copy of r1 aside, makes the change, verifies, then puts the copy back, so each case
    // starts from an intact version.
    const auto refusal = [&](auto change) {
        const QString kept = Root + "/kept";
        std::filesystem::copy(version.toStdString(), kept.toStdString(), std::filesystem::copy_options::recursive);
        change();
        const QString result = Refusal([&] { Files.VerifyVersion(1); });
        // remove_all deletes a link itself, not its target, which matters once a change has
        // replaced the folder by a link.
        std::filesystem::remove_all(version.toStdString());
        QDir().rename(kept, version);
        return result;
    };
    // Without a change the version passes, so the refusals below come from the changes.
    EXPECT_EQ(refusal([] {}), "");
    {
        const ThreadShortage shortage;
        EXPECT_EQ(refusal([&] { QDir(version).mkdir("empty"); }), "");
    }
    EXPECT_EQ(refusal([&] { ReplaceFile(version + "/Quillmere", "#!/bin/sH\n"); }), Damaged) << "as long as before";
    EXPECT_EQ(refusal([&] { Append("versions/r1/Quillmere", " "); }), Damaged);
    // Names count with their case: here the listed Quillmere is missing, while an extra quillmere
    // beside it, as in the next case, is unlisted.
    EXPECT_EQ(refusal([&] { QFile::rename(version + "/Quillmere", version + "/quillmere"); }), Damaged);
    EXPECT_EQ(refusal([&] { ReplaceFile(version + "/quillmere", ""); }), Unlisted);
    EXPECT_EQ(refusal([&] { ReplaceFile(version + "/.core", ""); }), Unlisted);
    // The link leads to the very file that was signed, but is refused all the same.
    EXPECT_EQ(refusal([&] {
                  QFile::rename(version + "/Quillmere", Root + "/elsewhere");
                  QFile::link(Root + "/elsewhere", version + "/Quillmere");
              }),
              Linked);
    EXPECT_EQ(refusal([&] { QFile::link("/", version + "/link"); }), Linked);
    EXPECT_EQ(refusal([&] {
                  QDir().rename(version, Root + "/moved");
                  QFile::link(Root + "/moved", version);
              }),
              Linked);
    // The signed text inside still speaks of sequence 1, while the folder now claims 2.
    QDir().rename(version, Root + "/versions/r2");
    EXPECT_EQ(Refusal([&] { Files.VerifyVersion(2); }), "版本目录与签名不匹配。");
}

TEST_F(Installations, TakeOnlyPackagesThatAreAsTheyWereSigned)
{
    const QString id = Stage(MakeRelease(2));
    Append("staging/" + id + "/package.zip", " ");
    EXPECT_NE(Refusal([&] { Files.Apply(id, SystemClock.Now()); }), "");
    // Well-formed, but with another script than the signed digest stands for.
    ReplaceFile(Root + "/staging/" + id + "/package.zip", MakeRelease(2, "#!/bin/sH\n").Package());
    EXPECT_EQ(Refusal([&] { Files.Apply(id, SystemClock.Now()); }), "更新包大小或摘要不匹配。");

    // A manifest may last 31 days at the longest, so one issued 32 days ago has ended.
    EXPECT_EQ(RefusalOf(MakeRelease(2, "", {}, SystemClock.Now() + (-std::chrono::days(32)))),
              "更新清单已过期或时间无效，请稍后重试并检查系统时间。");
    // Ids must have the bare form that Stage makes.
    EXPECT_EQ(Refusal([&] { Files.Apply("{" + id + "}", SystemClock.Now()); }), "更新任务编号无效。");
    EXPECT_EQ(RefusalOf(MakeRelease(1)), "此更新已安装、已失败或低于已验证版本。");
    EXPECT_EQ(Versions(), QStringList("r1")) << "nothing stays of what failed";
    EXPECT_EQ(Files.Load(), (InstallationState{.Current = 1, .HighestSequence = 1}));
}

/// Whoever makes the packages can err, too.
TEST_F(Installations, TakeOnlyPackagesThatHoldWhatIsListed)
{
    const Release release = MakeRelease(2, "new");
    const ZipFile notices{"THIRD-PARTY-NOTICES.txt", "notices"};
    // Signs the manifest again with the size and digest of the given package. These then agree, so
    // a refusal must come from the list of files or the archive's entries.
    const auto refusal = [&](const QByteArray& package) {
        const auto signedText = *ReadJson<SignedUpdate>(release.SignedText(), JsonNames::AsDeclared);
        auto manifest =
            *ReadJson<UpdateManifest>(QByteArray::fromBase64(signedText.Payload.toLatin1()), JsonNames::AsDeclared);
        manifest.Size = package.size();
        manifest.Sha256 = QString::fromLatin1(Digest::Of(Digest::Sha256, package).toHex());
        const QString id = Stage(release), folder = Files.StagingDirectory(id);
        ReplaceFile(folder + "/package.zip", package);
        ReplaceFile(UpdateFiles::SignedTextIn(folder),
                    SignUpdate(WriteJson(manifest, JsonNames::AsDeclared), ReleaseKey()));
        return Refusal([&] { Files.Apply(id, SystemClock.Now()); });
    };
    // In turn: a file too many, the notices missing, a name in other case, a longer content, and a
    // content of equal length whose digest differs.
    for (const std::vector<ZipFile>& files : {std::vector<ZipFile>{{"Quillmere", "new"}, notices, {"more", ""}},
                                              {{"Quillmere", "new"}},
                                              {{"quillmere", "new"}, notices},
                                              {{"Quillmere", "newer"}, notices},
                                              {{"Quillmere", "old"}, notices}})
        EXPECT_NE(refusal(MakeZip(files)), "") << files[0].Name.toStdString() << ' ' << files[0].Content.constData();

    QByteArray linking = MakeZip({{"Quillmere", "new"}, notices});
    constexpr int attributes = 38;
    // Patches the first entry of the ZIP central directory, whose external attributes start at
    // byte 38. Their upper half, 0xa1ff in little-endian order, is the Unix mode of a symbolic
    // link.
    linking.replace(linking.indexOf("PK\x01\x02") + attributes, 4, QByteArray::fromHex("0000ffa1"));
    EXPECT_EQ(refusal(linking), "更新包包含重复、链接或非法文件。");
    EXPECT_EQ(Versions(), QStringList("r1"));
    // The untouched package passes the same way, so the failed attempts have not used up sequence
    // 2.
    EXPECT_EQ(refusal(release.Package()), "");
}

TEST_F(Installations, GoOnWhereAnUpdateWasInterrupted)
{
    Apply(MakeRelease(2));
    Files.Save({.Current = 1, .HighestSequence = 1}); // as if the last step were missing
    // The folder r2 is still there with its first content. Other content under that number is
    // refused, while the same content is taken up again.
    EXPECT_EQ(RefusalOf(MakeRelease(2, "other")), "版本序号已被不同的软件包占用。");
    EXPECT_EQ(Apply(MakeRelease(2)).Current, 2);
}

TEST_F(Installations, RefuseRecordsThatMakeNoSense)
{
    const auto refusal = [&](const QByteArray& record) {
        ReplaceFile(Root + "/current.json", record);
        return Refusal([&] { Files.Load(); });
    };
    // Previous, Pending and FailedSequence may be left out.
    EXPECT_EQ(refusal(R"({"Current":1,"HighestSequence":1})"), "");
    EXPECT_EQ(refusal("null"), "无法读取当前版本记录。");
    EXPECT_EQ(refusal(QByteArray(256 * 1024 + 1, ' ')), "更新记录过大。");
    // Not readable as a record: no text, text after the object, a string for a number.
    for (const char* record : {"", R"({"Current":1,"HighestSequence":1}x)", R"({"Current":"1"})"})
        EXPECT_EQ(refusal(record), "当前版本记录损坏，请重新安装完整软件包。") << record;
    // Readable but invalid: no current version, a current one above the highest, a previous one of
    // 0, a negative failed one.
    for (const char* record :
         {"{}", R"({"Current":2,"HighestSequence":1})", R"({"Current":1,"HighestSequence":1,"Previous":0})",
          R"({"Current":1,"HighestSequence":1,"FailedSequence":-1})"})
        EXPECT_EQ(refusal(record), "版本记录无效。") << record;
}

TEST_F(Installations, RemoveOnlyWhatNobodyNeeds)
{
    // Each release first gets an installation of its own, and its version folder is then moved
    // here. So r2, r3, r4 and r6 join r1 without a change to the record.
    for (const int sequence : {2, 3, 4, 6})
        MakeRelease(sequence).Install({}, Root + "/of" + QString::number(sequence));
    for (const int sequence : {2, 3, 4, 6})
        QDir().rename(QString("%1/of%2/versions/r%2").arg(Root).arg(sequence), Files.VersionDirectory(sequence));
    const auto inAnHour = SystemClock.Now() + 1h, inTwoDays = SystemClock.Now() + 48h;
    // Has the form of a folder left by an interrupted preparation, unlike prepare-x, which must
    // survive.
    const QString interrupted = "prepare-" + QString(32, 'a');
    for (const char* folder : {"versions/r01", "versions/prepare-x", "staging/mine"})
        QDir(Root).mkpath(folder);
    QDir(Root).mkpath("versions/" + interrupted);
    // Release 4 is below the highest sequence 5, 6 is above it, and 1 gets a strange file that
    // protects its folder.
    const QString old = Stage(MakeRelease(4)), fresh = Stage(MakeRelease(6)), foreign = Stage(MakeRelease(1));
    ReplaceFile(Files.StagingDirectory(foreign) + "/other", "");

    const InstallationState state{.Current = 3, .Previous = 2, .HighestSequence = 5};
    // Three cases that remove nothing: the state is pending, the given 2 is not the current 3, and
    // the lock is held elsewhere.
    Files.Save({.Current = 3, .Previous = 2, .HighestSequence = 5, .Pending = true});
    EXPECT_EQ(Files.CleanupConfirmed(3, inTwoDays), 0) << "not yet confirmed";
    Files.Save(state);
    EXPECT_EQ(Files.CleanupConfirmed(2, inTwoDays), 0);
    {
        const FileLock other(Root + "/cleanup.lock");
        EXPECT_EQ(Files.CleanupConfirmed(3, inTwoDays), 0);
    }
    // A strange file protects r4, too; r2 and r3 are still in use, and r6 is above the highest
    // sequence.
    ReplaceFile(Files.VersionDirectory(4) + "/mine", "");
    EXPECT_EQ(Files.CleanupConfirmed(3, inAnHour), 2) << "r1 and the old download";
    EXPECT_EQ(Versions(), (QStringList{interrupted, "prepare-x", "r01", "r2", "r3", "r4", "r6"}));
    EXPECT_FALSE(QFileInfo::exists(Files.StagingDirectory(old)));
    // Two days on, the interrupted preparation and the fresh download are old enough to go.
    EXPECT_EQ(Files.CleanupConfirmed(3, inTwoDays), 2);
    EXPECT_EQ(Versions(), (QStringList{"prepare-x", "r01", "r2", "r3", "r4", "r6"}));
    EXPECT_EQ(QDir(Root + "/staging").entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 2) << "mine and foreign";
    EXPECT_FALSE(QFileInfo::exists(Files.StagingDirectory(fresh)));
}

}
