#include "base/Files.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Desktop, EndsWithTheSessionAndRemembersItsWindow)
{
    const QTemporaryDir data;
    const auto file = [&](const char* name) { return data.filePath("Quillmere-sample/") + name; };
    QProcess program;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("TARVANE_SAMPLE_SERVICE", "1");
    environment.insert("XDG_DATA_HOME", data.path());
    program.setProcessEnvironment(environment);
    program.start(DESKTOP_PROGRAM, {});
    for (int i = 0; i < 2000 && !QFile::exists(file("Reporting/client-id")); i++)
        QThread::msleep(5);
    program.terminate();
    ASSERT_TRUE(program.waitForFinished());
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(program.exitCode(), 0) << program.readAllStandardError().constData();
    EXPECT_TRUE(ReadFile(file("window.json")).startsWith(R"({"Width":)"));
}

}
