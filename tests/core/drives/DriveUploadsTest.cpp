/*
 * Sends files from a temporary folder to either drive and checks what the sample service holds
 * afterwards. A test writes its file to Disk, uploads it through the client with Session, then
 * looks at the drive with Find, List or Download. A fault has to be queued in Service before the
 * upload that it is to hit.
 */
#include "base/Files.h"
#include "base/Text.h"
#include "core/drives/SentFile.h"
#include "tests/core/drives/DriveTest.h"

namespace Quillmere {

namespace {

constexpr qint64 Block = SentFile::BlockSize;

/// A content that differs from those of other seeds in every block.
QByteArray Content(qint64 size, const QByteArray& seed)
{
    // The extra copy makes up for the rounded division: 5 bytes of a 7-byte seed take 5 / 7 + 1 =
    // 1 copy, cut to 5.
    return seed.repeated(size / seed.size() + 1).first(size);
}

}

TEST_P(DriveTest, UploadsFiles)
{
    for (const qint64 size : {qint64(0), qint64(5), Block, 2 * Block + 1}) {
        const QString name = QString::number(size);
        const QByteArray content = Content(size, "标准" + name.toUtf8());
        ReplaceFile(Disk.filePath(name), content);
        qint64 bytes = 0;
        Client.DriveOf(Drive.Provider)
            .Upload(Session, {.Path = Disk.filePath(name), .Progress = [&](qint64 value) { bytes = value; }}, {});
        EXPECT_EQ(bytes, size);
        Client.DriveOf(Drive.Provider).Download(Session, Find(name), Disk.filePath("back" + name), "", {}, {});
        EXPECT_TRUE(ReadFile(Disk.filePath("back" + name)) == content) << size;
    }
}

/// Any request may break off, whether its work was done or not.
TEST_P(DriveTest, HasAFileOnceHoweverOftenItIsSent)
{
    int number = 0;
    const char* const secondPart = "/2"; // in the addresses of both drives' servers
    for (const char* path : {"upload/start", "upload/part", secondPart, "upload/finish"}) {
        for (const std::optional<qint64> after : {std::optional<qint64>(), std::optional(Fault::NoAnswer), {1}}) {
            const QString name = QString::number(++number);
            const FileUpload upload{.Path = Disk.filePath(name), .RequestId = GuidText(QUuid::createUuid())};
            // The dot keeps contents apart: without it the seeds "1" and "11" would both give a
            // file of nothing but ones.
            ReplaceFile(upload.Path, Content(Block + 3, name.toUtf8() + "."));
            Service->FailNext({.Path = path, .After = after});
            // Both tries carry the same request id. How the first one ends isn't checked, but Find
            // fails unless exactly one file is there after the second.
            Failure([&] { Client.DriveOf(Drive.Provider).Upload(Session, upload, {}); });
            Client.DriveOf(Drive.Provider).Upload(Session, upload, {});
            EXPECT_EQ(Find(name).SizeBytes, Block + 3) << path;
        }
    }
}

TEST_P(DriveTest, SendsNoFileThatChangesMeanwhile)
{
    const QString path = Disk.filePath("changed");
    // Writes the same length each time, so the size can't give the change away.
    const auto write = [&](char text) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(QByteArray(2 * Block, text)) == 2 * Block);
    };
    write('a');
    QFile file(path);
    // With a time this old, the rewrite is sure to change it, even if both writes fall within one
    // tick of the file system's clock.
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) &&
                file.setFileTime(QDateTime::fromSecsSinceEpoch(1), QFileDevice::FileModificationTime));
    const FileUpload upload{.Path = path, .Progress = [&](qint64) { write('b'); }};
    EXPECT_EQ(Failure([&] { Client.DriveOf(Drive.Provider).Upload(Session, upload, {}); }), ErrorKind::Io);
    EXPECT_TRUE(List("root", "changed").empty());
}

TEST_P(DriveTest, TellsThatANameIsTaken)
{
    ReplaceFile(Disk.filePath("many"), "a");
    const LibraryException refusal = ServiceFixture::Refusal(
        [&] { Client.DriveOf(Drive.Provider).Upload(Session, {.Path = Disk.filePath("many")}, {}); });
    EXPECT_TRUE(refusal.Code.endsWith("_REJECTED")) << refusal.Code.toStdString();
}

}
