/*
 * Runs the desktop program with --smoke-test against a service that the test supplies, and passes
 * on its exit code. One test shows both answers: 0 with the working sample service, 1 when each
 * request is answered with 503.
 */
#include "sampleservice/SampleService.h"
#include "tests/base/FakeHttpClient.h"
#include "tests/e2e/TlsServer.h"

#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// Starts the desktop program as the build's checks do. Returns its exit code.
int RunSmokeTest(const std::shared_ptr<HttpClient>& service)
{
    const TlsServer server(service, {"library.tarvane.test"});
    // Has to come before the environment is copied for the program below.
    server.SetEnvironment();
    const QTemporaryDir home;
    const QTemporaryDir temporary;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.remove("TARVANE_SAMPLE_SERVICE");
    environment.insert("XDG_DATA_HOME", home.path());
    environment.insert("XDG_RUNTIME_DIR", home.path());
    // A temporary folder apart from the home, so that the check below sees just what the program
    // leaves among its temporary files.
    environment.insert("TMPDIR", temporary.path());
    QProcess program;
    program.setProcessEnvironment(environment);
    program.start(DESKTOP_PROGRAM, {"--smoke-test"});
    EXPECT_TRUE(program.waitForFinished());
    EXPECT_EQ(program.exitStatus(), QProcess::NormalExit);
    EXPECT_TRUE(QDir(temporary.path()).isEmpty()) << "the settings stay";
    return program.exitCode();
}

TEST(SmokeTest, TellsWhetherTheServiceWorks)
{
    EXPECT_EQ(RunSmokeTest(std::make_shared<SampleService>(Deployment::OfBuild())->Connect()), 0);
    EXPECT_EQ(RunSmokeTest(std::make_shared<FakeHttpClient>(
                  [](const HttpRequest&) { return FakeReply{.Status = 503, .Headers = {{"Content-Length", "0"}}}; })),
              1);
}

}
}
