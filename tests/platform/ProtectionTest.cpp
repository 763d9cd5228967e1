/*
 * Checks that Unprotect gives back what Protect closed, refuses altered or foreign data, and that
 * one key file comes of a simultaneous start and none of a full disk. Another machine is played by
 * pointing XDG_STATE_HOME to a folder not used before, which the fixture also does ahead of each
 * test, so that each starts without a key.
 */
#include "platform/Protection.h"
#include "tests/base/Failure.h"
#include "tests/base/FullDisk.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include <thread>

namespace Quillmere {

namespace {

class Protection : public testing::Test
{
protected:
    Protection() { BecomeAnother(); }
    ~Protection() override { qunsetenv("XDG_STATE_HOME"); }

    /// Does as if this were another machine, which has another key or none.
    void BecomeAnother() { qputenv("XDG_STATE_HOME", m_home.filePath(QString::number(++m_count)).toUtf8()); }

    static QStringList StateFiles()
    {
        return QDir(qEnvironmentVariable("XDG_STATE_HOME") + "/Quillmere").entryList(QDir::Files);
    }

    QTemporaryDir m_home;
    int m_count = 0;
};

}

TEST_F(Protection, OpensWhatItClosed)
{
    for (const QByteArray& secret : {QByteArray(""), QByteArray("token 令牌"), QByteArray(100'000, 'x')}) {
        const QByteArray data = Protect(secret);
        EXPECT_EQ(Unprotect(data), secret);
        EXPECT_NE(Protect(secret), data);
        // Every byte array contains the empty one, so the empty secret is left out.
        EXPECT_TRUE(secret.isEmpty() || !data.contains(secret));
    }
}

TEST_F(Protection, RefusesAlteredAndForeignData)
{
    const QByteArray data = Protect("token");
    for (qsizetype i = 0; i < data.size(); ++i) {
        QByteArray altered = data;
        // Flips the lowest bit of one byte at a time, so that no part of the data can change
        // unnoticed.
        altered[i] = char(altered[i] ^ 1);
        EXPECT_EQ(Failure([&] { Unprotect(altered); }), ErrorKind::Crypto) << i;
    }
    EXPECT_EQ(Failure([&] { Unprotect(data.chopped(1)); }), ErrorKind::Crypto);
    EXPECT_EQ(Failure([&] { Unprotect({}); }), ErrorKind::Crypto);

    BecomeAnother();
    // Here the new machine has no key yet. After the next Protect it has one, but a different one,
    // and the error must be the same.
    EXPECT_EQ(Failure([&] { Unprotect(data); }), ErrorKind::Crypto);
    Protect("another");
    EXPECT_EQ(Failure([&] { Unprotect(data); }), ErrorKind::Crypto);
}

TEST_F(Protection, ProcessesThatStartTogetherShareOneKey)
{
    std::vector<QByteArray> data(8);
    std::vector<std::thread> threads;
    // The vector already has its final size, so the references stay valid and each thread writes
    // only its own element.
    for (QByteArray& part : data)
        threads.emplace_back([&part] { part = Protect("token"); });
    for (std::thread& thread : threads)
        thread.join();
    for (const QByteArray& part : data)
        EXPECT_EQ(Unprotect(part), "token");
    EXPECT_EQ(StateFiles(), QStringList("protection.key"));
}

TEST_F(Protection, LeavesNoKeyThatCouldNotBeWritten)
{
    EXPECT_EQ(Failure([] {
                  // Lives only inside the lambda, so the disk is usable again when the folder is
                  // listed.
                  const FullDisk disk;
                  Protect("token");
              }),
              ErrorKind::Io);
    EXPECT_EQ(StateFiles(), QStringList());
}

}
