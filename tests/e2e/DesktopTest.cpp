/*
 * Starts the desktop program on its sample service with a data folder of the test's own, and ends
 * it by SIGTERM as a session does. One test lets it store its data, the other puts an obstacle in
 * the way and expects a message and exit code 1.
 */
#include "base/Files.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

void Start(QProcess& program, const QString& dataHome)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("TARVANE_SAMPLE_SERVICE", "1");
    environment.insert("XDG_DATA_HOME", dataHome);
    program.setProcessEnvironment(environment);
    program.start(DESKTOP_PROGRAM, {});
}

}

TEST(Desktop, EndsWithTheSessionAndRemembersItsWindow)
{
    const QTemporaryDir data;
    const auto file = [&](const char* name) { return data.filePath("Quillmere-sample/") + name; };
    QProcess program;
    Start(program, data.path());
    // This file shows that startup has come far enough; the wait gives up after 2000 × 5 ms, about
    // 10 seconds.
    for (int i = 0; i < 2000 && !QFile::exists(file("Reporting/client-id")); i++)
        QThread::msleep(5);
    program.terminate();
    ASSERT_TRUE(program.waitForFinished());
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.exitCode(), 0) << program.readAllStandardError().constData();
    EXPECT_TRUE(ReadFile(file("window.json")).startsWith(R"({"Width":)"));
}

TEST(Desktop, TellsWhenItCantKeepItsData)
{
    const QTemporaryDir data;
    // A plain file stands where the data folder should go, so no folder can be made beneath it.
    ReplaceFile(data.filePath("in the way"), "");
    QProcess program;
    Start(program, data.filePath("in the way"));
    program.setReadChannel(QProcess::StandardError);
    QByteArray told;
    while (!told.contains("无法保存程序数据") && program.waitForReadyRead())
        told += program.readAll();
    // Expected to time out, as the program stays open until it is terminated.
    program.waitForFinished(300);
    EXPECT_EQ(program.state(), QProcess::Running) << "it shows a message";
    program.terminate();
    EXPECT_TRUE(program.waitForFinished());
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.exitCode(), 1);
}

}
