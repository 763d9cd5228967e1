/*
 * Checks how SentFile reads a local file for an upload: block by block for several digests at
 * once, with cancellation, and with an eye on changes by others. The tests use one path in a
 * temporary folder and tell refusals apart by their ErrorKind.
 */
#include "core/drives/SentFile.h"
#include "base/Files.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include <sys/stat.h>

namespace Quillmere {

namespace {

class SentFiles : public testing::Test
{
public:
    const QTemporaryDir Folder;
    // Needs Folder, so it has to stay declared after it.
    const QString Path = Folder.filePath("a");
};

}

TEST_F(SentFiles, ShowEveryBlockToAllDigests)
{
    for (const qint64 size : {qint64(0), SentFile::BlockSize, 2 * SentFile::BlockSize + 1}) {
        const QByteArray content = QByteArray("0123456789").repeated(size / 10 + 1).first(size);
        ReplaceFile(Path, content);
        Digest sha256(Digest::Sha256), sha1(Digest::Sha1);
        std::vector<QString> blocks;
        SentFile(Path).ForEachBlock({AddTo(sha256), ListMd5(blocks), AddTo(sha1)}, {});
        EXPECT_EQ(sha256.Value(), Digest::Of(Digest::Sha256, content));
        EXPECT_EQ(sha1.Value(), Digest::Of(Digest::Sha1, content));
        // An empty file still counts as one block: the sizes give 0 + 1, 1 + 0 and 2 + 1 blocks.
        ASSERT_EQ(blocks.size(), size_t(size / SentFile::BlockSize + (size % SentFile::BlockSize || !size)));
        const QByteArray last = content.sliced(qsizetype(blocks.size() - 1) * SentFile::BlockSize);
        EXPECT_EQ(blocks.back().toLatin1(), Digest::Of(Digest::Md5, last).toHex());
    }
}

TEST_F(SentFiles, EndSoonAfterACancellation)
{
    ReplaceFile(Path, "");
    // Gives the file 1,000 blocks without writing them. A few may still be shown after the stop,
    // hence the loose bound of 20.
    QFile(Path).resize(1000 * SentFile::BlockSize);
    std::stop_source source;
    int blocks = 0;
    const auto cancel = [&](const QByteArray&) {
        blocks++;
        source.request_stop();
    };
    EXPECT_EQ(Failure([&] { SentFile(Path).ForEachBlock({cancel}, source.get_token()); }), ErrorKind::Cancelled);
    EXPECT_LT(blocks, 20);
}

TEST_F(SentFiles, NoticeWhatOthersDoToThem)
{
    ReplaceFile(Path, "content");
    const SentFile file(Path);
    ReplaceFile(Path, "another file with its name");
    // ReplaceFile puts another file in place of the name, while the open one keeps its content and
    // counts as unchanged.
    EXPECT_EQ(file.Read(0, 7, {}), "content");
    file.RequireUnchanged();

    const SentFile other(Path);
    // This changes the opened file itself. With 3 bytes left, a read of 7 can't be met either.
    QFile(Path).resize(3);
    EXPECT_EQ(Failure([&] { other.RequireUnchanged(); }), ErrorKind::Io);
    EXPECT_EQ(Failure([&] { other.Read(0, 7, {}); }), ErrorKind::Io);
}

TEST_F(SentFiles, DontWaitForPipes)
{
    // Opening a pipe for reading normally blocks until somebody writes, so a plain open would hang
    // the test instead of failing.
    ASSERT_EQ(mkfifo(QFile::encodeName(Path), 0600), 0);
    EXPECT_EQ(Failure([&] { SentFile file(Path); }), ErrorKind::Io);
    EXPECT_EQ(Failure([&] { SentFile file(Folder.path()); }), ErrorKind::Io);
    EXPECT_EQ(Failure([&] { SentFile file(Folder.filePath("none")); }), ErrorKind::NotFound);
}

}
